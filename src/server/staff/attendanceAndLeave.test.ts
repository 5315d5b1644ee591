/*
 * Drives the attendance and leave routes through a test server under a clock that the tests set.
 * Every test starts with a fresh business whose owner joined on 14 December 2026 and whose member
 * Asha, holding only the voucher right, joined a week later. Sundays are off and three days of
 * leave are allowed a year; the expected numbers below follow from these dates.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { LeaveRequest, StaffAttendance } from "#shared/records/staff.ts";
import { listenAs } from "#testing/listening.ts";
import { startTestServer, type TestClient, type TestServer, type TestUser } from "#testing/server.ts";
import type { Row } from "../frame/database.ts";

let server: TestServer;
let owner: TestUser;
let asha: TestUser;

/**
 * Times are given in India's offset, so that shortly after midnight the local day differs from the
 * UTC one: 00:10 on the 21st is still 18:40 on the 20th there.
 */
const at = (time: string) => vi.setSystemTime(`${time}+05:30`);

beforeEach(async () => {
  // Only Date is faked; real timers keep running, which the server and its connections may need.
  vi.useFakeTimers({ toFake: ["Date"] });
  at("2026-12-14T09:00:00");
  server = await startTestServer();
  owner = server.owner;
  const businessData = [
    { key: "allowed_leaves", value: "3" },
    { key: "week_off", value: ["Sunday"], is_json: true },
  ];
  await owner.call("PUT update-business-setting", { businessData });
  at("2026-12-21T00:10:00");
  asha = await server.addUser(["voucher"]);
});
afterEach(async () => {
  await server.close();
  vi.useRealTimers();
});

const read = async <Data = Row[]>(client: TestClient, path: string) =>
  (await client.call<{ data: Data }>(`GET tenant-users/${path}`)).data;
/**
 * Only the first space is replaced, so "GET x" becomes "GET tenant-users/x".
 */
const statusOf = async (client: TestClient, address: string, body?: Row) =>
  (await client.request(address.replace(" ", " tenant-users/"), body)).status;
/**
 * `fields` comes last so that a test can overrule a derived value, such as the duration code of a
 * half day.
 */
const days = (leave_from: string, leave_to: string, leave_days: number, fields?: Row) => ({
  leave_from,
  leave_to,
  leave_days: String(leave_days),
  duration_code: leave_days === 0.5 ? "0.5_morning" : "1",
  ...fields,
});
const decide = (client: TestClient, id: number, is_approval: string) =>
  statusOf(client, `PUT approve-leave-request/${id}`, { is_approval });

/**
 * A decision is made by the owner and has to succeed, so a test that expects a refusal calls
 * `decide` itself.
 */
async function ask(client: TestClient, leave: Row, decision?: string): Promise<number> {
  const { data } = await client.call<{ data: LeaveRequest }>("POST tenant-users/create-leave-request", leave);
  if (decision) expect(await decide(owner, data.id, decision)).toBe(200);
  return data.id;
}

/**
 * Moves the clock and leaves it there, so whatever follows in the test happens at that time or
 * later.
 */
function check(client: TestClient, type: string, time: string) {
  at(time);
  return statusOf(client, "POST staff-attendance", { type, location: "Mylapore" });
}

test("sessions belong to the local day of their check-in, in the day, the tiles and the summary alike", async () => {
  await owner.call("POST holiday", { name: "Christmas", date: "2026-12-25" });
  await ask(asha, days("2026-12-22", "2026-12-23", 2), "approve");
  // The calls run one after another and build on each other. The first fails because nothing is
  // open, the third because a session is, and the last because exactly 16 hours have passed.
  expect([
    await check(asha, "Check Out", "2026-12-21T00:10:00"),
    await check(asha, "Check In", "2026-12-21T00:15:00"),
    await check(asha, "Check In", "2026-12-21T00:20:00"),
    await check(asha, "Check Out", "2026-12-21T07:20:30"),
    // After midnight, from a day of leave.
    await check(asha, "Check In", "2026-12-22T14:00:00"),
    await check(asha, "Check Out", "2026-12-23T00:15:00"),
    // A week-off gives hours, but no day.
    await check(asha, "Check In", "2026-12-27T10:00:00"),
    await check(asha, "Check Out", "2026-12-27T11:00:00"),
    // Too late.
    await check(asha, "Check In", "2026-12-27T17:00:00"),
    await check(asha, "Check Out", "2026-12-28T09:00:00"),
  ]).toEqual([422, 200, 422, 200, 200, 200, 200, 200, 200, 422]);

  // From 00:15:00 to 07:20:30 are 25,530 seconds; the total shows whole minutes.
  expect(await owner.call("GET tenant-users/get-all-staff-attendance-details?date=2026-12-21")).toMatchObject({
    total_duration: "7h 5m",
    attendance: [{ staff_id: asha.user.id, time_in: "12:15 AM", time_out: "07:20 AM", total_elapsed_seconds: 25_530 }],
  });
  // Asha left after midnight, yet she counts for the 22nd, when she came.
  expect(await read(owner, "staff-attendance-summary?date=2026-12-22")).toEqual({
    total_staff: 2,
    present: 1,
    absent: 1,
  });

  const period = "start_date=2026-12-01%2000:00:00&end_date=2026-12-31%2023:59:59";
  // Days count up to today, the 28th, without Sundays and Christmas: 12 for the owner since the
  // 14th, 6 for Asha since the 21st. She came on the 21st and the 22nd, which leaves only the 23rd
  // as leave. Her hours are 7:05:30, 10:15:00 and 1:00:00; the forgotten check-out adds none.
  expect((await read<Row>(owner, `get-staff-attendance-summary-reports?${period}`)).staff_summaries).toMatchObject([
    { total_days: 12, absent_days: 12, attendance_percent: 0, total_hours: "00:00:00" },
    {
      total_days: 6,
      present_days: 2,
      leave_days: 1,
      absent_days: 3,
      attendance_percent: 33.33,
      total_hours: "18:20:30",
    },
  ]);
});

test("nobody counts as absent while they are put out of the business", async () => {
  const setActive = (is_active: number) =>
    owner.call("PUT tenant-users/2", { role_id: 3, name: "Asha", reports_to: null, is_active });
  at("2026-12-28T10:00:00");
  await setActive(0);
  at("2027-01-02T10:00:00");
  await setActive(1);
  at("2027-01-04T10:00:00");
  const period = "start_date=2026-12-28&end_date=2027-01-04";
  // The period has seven working days, as 3 January is a Sunday. Asha is charged with 28 December
  // and 2 January, the days on which she was put out and let in again, and with the 4th.
  expect((await read<Row>(owner, `get-staff-attendance-summary-reports?${period}`)).staff_summaries).toMatchObject([
    { absent_days: 7 },
    { total_days: 3, absent_days: 3 },
  ]);
});

test("notes are edited on entries that exist", async () => {
  await check(asha, "Check In", "2026-12-21T09:00:00");
  const edit = (type: string) =>
    statusOf(owner, "PUT staff-update-attendance", { attendance_id: 1, type, notes: "Late bus" });
  // The session is still open, so it has a check-in to edit but no check-out yet.
  expect([await edit("Check In"), await edit("Check Out")]).toEqual([200, 404]);
  const day = await asha.call<{ attendance: StaffAttendance[] }>(
    "GET tenant-users/get-staff-attendance-details?date=2026-12-21",
  );
  expect(day.attendance).toMatchObject([{ time_out: null, entries: [{ location: "Mylapore", notes: "Late bus" }] }]);
});

test("without a right, a member sees only their own attendance and leave", async () => {
  await check(owner, "Check In", "2026-12-21T09:00:00");
  const ownersLeave = await ask(owner, days("2026-12-22", "2026-12-22", 1));
  await ask(asha, days("2026-12-22", "2026-12-22", 1));
  const ownerId = owner.user.id;

  expect(await read(asha, "all-leave-requests")).toMatchObject([{ staff_id: asha.user.id }]);
  expect(await read(asha, "get-leave-balance-summary")).toMatchObject([{ name: asha.user.name }]);
  // The list for all staff is not refused but narrowed to Asha, who has no session; the owner's
  // check-in above is what must not show up.
  expect((await asha.call("GET tenant-users/get-all-staff-attendance-details?date=2026-12-21")).attendance).toEqual([]);
  const auditor = await server.addUser(["reports"]);
  // Asking for someone else by id is refused outright, while the reports right is enough to read
  // it.
  for (const path of [
    `all-leave-requests?userId=${ownerId}`,
    `get-leave-request/${ownersLeave}`,
    `get-leave-balance-summary?zentrova_id=${ownerId}`,
    `get-staff-attendance-details?date=2026-12-21&staff_id=${ownerId}`,
  ]) {
    expect([await statusOf(asha, `GET ${path}`), await statusOf(auditor, `GET ${path}`)], path).toEqual([403, 200]);
  }
});

test("forged, reversed, miscounted and overlapping requests and second decisions change nothing", async () => {
  const admin = await server.addUser(["setting"], "admin");
  const stranger = (await server.createBusiness({}, "9111111111")).owner;
  const pending = await ask(asha, days("2027-01-11", "2027-01-12", 2));
  const declined = await ask(asha, days("2027-01-21", "2027-01-22", 2), "decline");
  const adminsOwn = await ask(admin, days("2027-01-11", "2027-01-11", 0.5));
  // Taken before the attempts and compared after them, since a refusal alone would not prove that
  // nothing was written.
  const before = await read(owner, "all-leave-requests");
  const create = (leave: Row) => statusOf(asha, "POST create-leave-request", leave);

  // Each request breaks one rule. The one from 10 January ends in Asha's pending leave, and the
  // one from 22 January begins on a day that was declined. The stranger gets 404 because the id
  // means nothing in another business.
  expect({
    staffId: await create(days("2027-02-01", "2027-02-01", 1, { staff_id: admin.user.id })),
    approved: await create(days("2027-02-01", "2027-02-01", 1, { is_approval: "approve" })),
    reversed: await create(days("2027-02-03", "2027-02-01", 3)),
    miscounted: await create(days("2027-02-01", "2027-02-03", 1)),
    halfAsWhole: await create(days("2027-02-01", "2027-02-01", 0.5, { duration_code: "1" })),
    intoPending: await create(days("2027-01-10", "2027-01-11", 2)),
    fromDeclined: await create(days("2027-01-22", "2027-01-23", 2)),
    secondDecision: await decide(owner, declined, "approve"),
    ownDecision: await decide(admin, adminsOwn, "approve"),
    otherBusiness: await decide(stranger, pending, "approve"),
    othersDeletion: await statusOf(owner, `DELETE delete-leave-request/${pending}`),
  }).toEqual({
    staffId: 403,
    approved: 422,
    reversed: 422,
    miscounted: 422,
    halfAsWhole: 422,
    intoPending: 422,
    fromDeclined: 422,
    secondDecision: 409,
    ownDecision: 403,
    otherBusiness: 404,
    othersDeletion: 403,
  });
  expect(await read(owner, "all-leave-requests")).toEqual(before);

  // Leave may run into declined days, here the 21st, as long as it does not begin on one.
  await ask(asha, days("2027-01-20", "2027-01-21", 2));
  // The owner may approve their own leave, unlike the admin above, and may be away on a day that
  // others have asked for.
  await ask(owner, days("2027-01-11", "2027-01-11", 1), "approve");
});

test("approved leave can be withdrawn until it begins", async () => {
  const begun = await ask(asha, days("2026-12-21", "2026-12-22", 2), "approve");
  const coming = await ask(asha, days("2026-12-23", "2026-12-23", 1), "approve");
  const remove = (id: number) => statusOf(asha, `DELETE delete-leave-request/${id}`);
  // Today is the 21st, so the first leave has already begun.
  expect([await remove(begun), await remove(coming)]).toEqual([422, 200]);
});

test("leave counts by its days in the period, against the allowance of each year", async () => {
  await ask(asha, days("2026-12-21", "2026-12-21", 0.5));
  await ask(asha, days("2026-12-22", "2026-12-23", 2), "decline");
  const covers = async (leave: Row) => (await asha.request("POST tenant-users/check-leave-count", leave)).body;
  // The pending half day is set against the allowance of 3, the declined days are not: 2 + 0.5
  // fits, 3 + 0.5 does not.
  expect([await covers({ leave_days: "2" }), await covers({ leave_days: "3" })]).toMatchObject([
    { success: true },
    { message: "Insufficient leave balance" },
  ]);
  // Two of the five days fall in 2026 and three in 2027, so each year's allowance covers its part.
  expect(await covers(days("2026-12-30", "2027-01-03", 5))).toEqual({ success: true });

  // Asking for more than the balance is possible; the surplus shows up as `lop` below.
  await ask(asha, days("2026-12-27", "2027-01-02", 7), "approve");
  const balance = async (period: string) => (await read(asha, `get-leave-balance-summary?${period}`))[0];
  // Five of the seven days lie in 2026, two more than allowed, and the balance stops at 0. The
  // requested total is 5 taken, 2 declined and 0.5 pending. The 365 days less 52 Sundays make 313.
  expect(await balance("start_date=2026-01-01&end_date=2026-12-31")).toMatchObject({
    allowed_leave: 3,
    taken_leave: 5,
    declined_leave: 2,
    pending_leave: 0.5,
    total_requested: 7.5,
    leave_balance: 0,
    lop: 2,
    total_working_days: 313,
  });
  expect(await balance("start_date=2027-01-01&end_date=2027-01-31")).toMatchObject({
    taken_leave: 2,
    leave_balance: 1,
    lop: 0,
  });
  // Without a period the surplus is still reckoned year by year: 2 from 2026 and 0 from 2027, not
  // 7 - 3 = 4.
  expect(await balance("")).toMatchObject({ taken_leave: 7, lop: 2 });
  const report = await read<Row>(owner, "get-staff-leave-summary-reports?start_date=2026-12-28&end_date=2027-01-01");
  // The leave from 27 December to 2 January is cut to the period asked for.
  expect(report.staff_summaries).toMatchObject([
    { leave_days: 0, leave_dates: "" },
    { leave_days: 5, leave_dates: "28 Dec 2026 to 01 Jan 2027" },
  ]);
});

test("a request is announced to the others who may decide it, and the decision to the requester", async () => {
  const [admin, asking] = [await server.addUser(["setting"], "admin"), await server.addUser(["setting"], "admin")];
  // Listening starts before the request is made, so that no announcement is missed.
  const listeners = await Promise.all([owner, admin, asha, asking].map(listenAs));
  const id = await ask(asking, days("2026-12-22", "2026-12-23", 2), "decline");

  const about = { id, details: { leave_from: "2026-12-22", leave_to: "2026-12-23" } };
  const request = { ...about, type: "leave.requested", title: `New leave request by ${asking.user.name}` };
  // In the order of the listeners: owner and admin hear of the request, Asha has no right to
  // decide and hears nothing, and the requester hears only the decision, although she could decide
  // on others' leave.
  expect(await Promise.all(listeners.map((heard) => heard()))).toMatchObject([
    [request],
    [request],
    [],
    [{ ...about, type: "leave.rejected" }],
  ]);
});

/*
 * Runs the attendance routes against a real server and terminal with the clock held at one moment.
 * Each test calls openDoors for a fresh club with its memberships, records visits as the owner,
 * and then checks statuses, lists or reports. The order of the visits matters, since an entry
 * without a direction closes an open visit or else starts one.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { AttendanceDays, AttendanceSummary, MemberAttendance } from "#shared/records/index.ts";
import { openClub, saleOf, sell } from "#testing/club.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";

afterEach(() => {
  // openDoors sets the clock, which would otherwise carry over to the next test.
  vi.useRealTimers();
});

/** Ravi and Uma share an active membership. Ravi has a second, one that is not paid, and one that starts tomorrow. */
async function openDoors() {
  // Visits in March 2026 are well past, and 2027-04-03 is two days ahead, one more than the route
  // allows.
  vi.setSystemTime("2027-04-01T10:00:00+05:30");
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const club = await openClub(terminal);
  const { ravi, uma } = club;
  const group = await sell(
    terminal,
    saleOf(club, { member_id: null, group_members: [ravi.id, uma.id], paid_amount: 1180 }),
  );
  const own = await sell(terminal, saleOf(club, { paid_amount: 1180 }));
  const pending = await sell(terminal, saleOf(club));
  const coming = await sell(terminal, saleOf(club, { start_date: "2027-04-02", paid_amount: 1180 }));
  // The visits go straight to the server, so the terminal's sales have to be there first.
  await terminal.reconcile();

  // Splits a moment such as "2026-03-01 06:00:00" into date and time. The membership is the
  // group's unless more, which is spread last, names another.
  function record(member: { id: number }, moment: string, more: object = {}) {
    const [attendance_date, time] = moment.split(" ");
    const entry = { member_id: member.id, subscription_id: group.id, attendance_date, time, time_out: null, ...more };
    return server.owner.request<{ attendance: MemberAttendance }>("POST subscriptions/attendance", entry);
  }
  return { read: server.owner.call, record, ravi, uma, group, own, pending, coming };
}

test("members of a group come and go each by themselves, and the reports count them on the day that they came", async () => {
  const { read, record, ravi, uma, group } = await openDoors();
  expect((await record(ravi, "2026-03-01 06:00:00")).body.attendance).toMatchObject({ time_out: null, hours: null });
  await record(uma, "2026-03-01 23:30:00");
  // No direction is sent, so Ravi's second entry closes his visit: 06:00 to 07:30 is 90, as hours
  // holds minutes.
  expect((await record(ravi, "2026-03-01 07:30:00")).body.attendance).toMatchObject({
    hours: 90,
    member: { member_name: "Ravi" },
  });
  // Closed after midnight, the visit keeps the day of arrival. Its 45 minutes and 30 seconds are
  // rounded down to 45.
  expect((await record(uma, "2026-03-02 00:15:30")).body.attendance).toMatchObject({
    attendance_date: "2026-03-01",
    hours: 45,
  });
  // With both times given, the visit is stored closed at once.
  await record(ravi, "2026-03-01 18:00:00", { time_out: "19:00:00" });
  await record(ravi, "2026-04-01 06:00:00");

  // Ravi's two visits and Uma's one make three attendances but two members present.
  expect(await read<AttendanceDays>("GET subscriptions/get-attendance-reports-by-month?month=2026-03")).toMatchObject({
    data: [{ date: "2026-03-01", member_present_count: 2, attendances: { length: 3 } }],
    active_members: 2,
  });
  expect(await read("GET subscriptions/get-attendance-reports-by-month?month=2026-03&light=1")).toEqual({
    data: [{ date: "2026-03-01", member_present_count: 2, attendances: [] }],
    active_members: 2,
  });
  const days = await read<AttendanceDays>("GET subscriptions/get-attendance-reports-by-date?start_date=&end_date=");
  expect(days.data.map(({ date }) => date)).toEqual(["2026-03-01", "2026-04-01"]);

  const march = "start_date=2026-03-01 00:00:00&end_date=2026-03-31";
  const { data } = await read<{ data: AttendanceSummary }>(`GET subscriptions/get-attendance-summary-reports?${march}`);
  // Ravi's 1.5 and 1 hours and Uma's 00:45:30 add up to 11,730 seconds, which is 3.26 hours or
  // 03:15:30. The April visit is outside the range.
  expect(data).toMatchObject({
    total_summary: { total_members_present: 2, total_hours_logged: 3.26, total_duration_logged: "03:15:30" },
    member_summaries: [{ member: { member_id: "M-Ravi" }, total_hours: 2.5 }, { total_duration: "00:45:30" }],
  });
  expect(await read(`GET subscriptions/member-attendance/${uma.id}`)).toMatchObject({ data: { length: 1 } });
  expect(await read(`GET subscriptions/attendance/${group.id}`)).toMatchObject({ data: { length: 4 } });
});

test("a visit needs an active membership that holds the member, and a time outside their other visits", async () => {
  const { read, record, ravi, uma, own, pending, coming } = await openDoors();
  // A time out before the time in means the next day, so this visit lasts two hours.
  await record(ravi, "2026-03-01 23:00:00", { time_out: "01:00:00" });
  await record(uma, "2026-03-01 10:00:00");
  // Uma is already in, and Ravi's last visit is already closed.
  const repeated = [
    await record(uma, "2026-03-01 10:05:00", { direction: "in" }),
    await record(ravi, "2026-03-02 09:00:00", { direction: "out" }),
  ];
  expect(repeated.map(({ status }) => status)).toEqual([409, 409]);
  // In order: inside Ravi's night visit, though on another membership; before Uma's open arrival;
  // not paid; not started; not a holder; no such hour; too far ahead. The last begins at the very
  // second the night visit ends, which is allowed.
  const answers = [
    await record(ravi, "2026-03-02 00:30:00", { subscription_id: own.id }),
    await record(uma, "2026-03-01 09:00:00"),
    await record(ravi, "2026-03-03 09:00:00", { subscription_id: pending.id }),
    await record(ravi, "2026-03-03 09:00:00", { subscription_id: coming.id }),
    await record(uma, "2026-03-03 09:00:00", { subscription_id: own.id }),
    await record(ravi, "2026-03-03 25:00:00"),
    await record(ravi, "2027-04-03 09:00:00"),
    await record(ravi, "2026-03-02 01:00:00"),
  ];
  expect(answers.map(({ status }) => status)).toEqual([409, 409, 422, 422, 404, 422, 422, 200]);
  expect(await read(`GET subscriptions/member-attendance/${ravi.id}`)).toMatchObject({ data: { length: 2 } });
});

test("a forgotten visit that is closed days later counts to the end of its first day", async () => {
  const { record, ravi } = await openDoors();
  await record(ravi, "2026-03-01 18:00:00");
  // From 18:00 to midnight is six hours; the days after it do not count.
  expect((await record(ravi, "2026-03-04 07:00:00")).body.attendance).toMatchObject({ hours: 6 * 60 });
  // 23:00 falls within those six hours and is refused. On 4 March the old visit no longer bars
  // anything, so a new one opens.
  const arrivals = [await record(ravi, "2026-03-01 23:00:00"), await record(ravi, "2026-03-04 07:00:00")];
  expect(arrivals.map(({ status }) => status)).toEqual([409, 200]);
});

test("a visit that nobody closed bars no check-in on a later day, and the next check-out is the later one's", async () => {
  const { read, record, ravi } = await openDoors();
  const steps = [
    ["2026-03-01 18:00:00", "in", 200],
    ["2026-03-01 18:05:00", "in", 409],
    ["2026-03-02 18:00:00", "in", 200],
    ["2026-03-02 19:00:00", "out", 200],
    ["2026-03-02 19:05:00", "out", 409],
  ] as const;
  // Soft checks let the later steps run after a failure, and the moment tells which step it was.
  for (const [moment, direction, status] of steps)
    expect.soft((await record(ravi, moment, { direction })).status, moment).toBe(status);
  const { data } = await read<{ data: MemberAttendance[] }>(`GET subscriptions/member-attendance/${ravi.id}`);
  // The forgotten visit of 1 March is still open, so it has no hours; the check-out closed that of
  // 2 March.
  expect(data.map(({ hours }) => hours)).toEqual([null, 60]);
});

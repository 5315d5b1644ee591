/*
 * Runs the expense routes against a started business: filters and pages, the monthly summary,
 * entry and edits by version, and who sees whose expenses. The first test stores its rows through
 * the data directory, while the others enter theirs over the API, as variations of one sample
 * expense. Many times lie right at the edge of a day or month, so that a wrong zone changes the
 * rows or sums that are expected.
 */
import { expect, test, vi } from "vitest";
import type { Expense, ExpenseListAnswer } from "#shared/records/index.ts";
import { storeExpenses } from "#testing/expenses.ts";
import type { TestClient } from "#testing/server.ts";
import { startBusiness } from "#testing/terminal.ts";

test("expenses are filtered by the days of a time zone, paged, and totalled over all pages", async () => {
  const { owner, tenantId, dataDir } = await startBusiness();
  // Midnight in Kolkata is 18:30 UTC, so "Before" and "After" each miss the week of 6 to 12
  // December there by a hair: one ends a millisecond too early, the other starts on the 13th.
  storeExpenses(dataDir, tenantId, [
    { purpose: "Before", paise: 100, spent_at: "2026-12-05T18:29:59.999Z" },
    { purpose: "First", paise: 1010, spent_at: "2026-12-05T18:30:00.000Z", category_id: 2 ** 52 + 1 },
    { purpose: "Last", paise: 2020, spent_at: "2026-12-12T18:29:59.999Z", recipient_user_id: 1 },
    { purpose: "After", paise: 40000, spent_at: "2026-12-12T18:30:00.000Z", payment_mode: "upi" },
  ]);
  const list = (query: string) => owner.call<ExpenseListAnswer>(`GET expenses?${query}`);

  const week = "start_date=2026-12-06&end_date=2026-12-12";
  // The sum covers all that the filter matches, not just the page: page 2 holds only "Before", yet
  // its sum is 1.00 + 10.10 + 20.20 + 400.00 = 431.30. Without a match there is still one page.
  const cases: [query: string, purposes: string[], total: number, lastPage: number, sum: string][] = [
    [`${week}&timezone=Asia/Kolkata`, ["Last", "First"], 2, 1, "30.30"],
    [`${week}&timezone=UTC`, ["After", "Last"], 2, 1, "420.20"],
    ["start_date=&end_date=&per_page=3&page=2", ["Before"], 4, 2, "431.30"],
    ["payment_mode=upi", ["After"], 1, 1, "400.00"],
    [`category_id=${2 ** 52 + 1}`, ["First"], 1, 1, "10.10"],
    ["category_id=5", [], 0, 1, "0.00"],
  ];
  for (const [query, ...expected] of cases) {
    const { data, pagination, filtered_total } = await list(query);
    expect([data.map(({ purpose }) => purpose), pagination.total, pagination.last_page, filtered_total]).toEqual(
      expected,
    );
  }
  // Without a zone the week gives "Last" first, as it does for Kolkata; in UTC "After" would come
  // before it.
  expect((await list(week)).data[0]).toMatchObject({ amount: "20.20", recipient_name: owner.user.name });

  for (const query of ["timezone=Mars/Base", "start_date=06-12-2026", "per_page=0"]) {
    expect((await owner.request(`GET expenses?${query}`)).status).toBe(422);
  }
});

const tea = { purpose: "Tea", amount: 20, spent_at: "2026-01-06T04:00:00.000Z", payment_mode: "cash" };

const add = async (client: TestClient, fields = {}) =>
  (await client.call<{ data: Expense }>("POST expenses", { ...tea, ...fields })).data;

const listed = async (client: TestClient) => (await client.call<ExpenseListAnswer>("GET expenses")).data;

test("the summary is of the zone's month and the one before it", async () => {
  // At this instant it is already 1 March in Kolkata but still 28 February in Lima. Only `Date` is
  // faked, so real timers go on running for the server.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-03-01T00:10:00+05:30") });
  const { owner } = await startBusiness();
  await add(owner, { spent_at: "2026-02-28T18:30:00Z" });
  await add(owner, { spent_at: "2026-02-01T00:00:00+05:30", amount: "0.1", payment_mode: "upi" });
  // The values are compared in the order in which `summariseMonth` returns them: current total,
  // current count, previous total.
  const summary = async (query: string) =>
    Object.values((await owner.call(`GET expenses/summary?${query}`)).data ?? {});
  expect(await summary("timezone=Asia/Kolkata")).toEqual(["20.00", 1, "0.10"]);
  // In Lima the two expenses fall on 28 February and 31 January. The January one was paid by UPI,
  // so the cash filter leaves 0.00 for the month before.
  expect(await summary("timezone=America/Lima&payment_mode=cash")).toEqual(["20.00", 1, "0.00"]);
  expect(await summary("payment_mode=upi")).toEqual(["0.00", 0, "0.10"]);
});

test("an expense is entered once, edited by version, and its history names category and payee", async () => {
  const server = await startBusiness();
  const { owner } = server;
  // Somebody else's sign-up comes between, so the clerk's user id is not their record's.
  await server.createBusiness({}, "9111111111");
  const clerk = await server.addUser([]);
  // The expense names this category before it exists. It is created only further down, and the
  // history must still show its name.
  const category_id = 77;
  const { id } = await add(owner, { request_id: "a", category_id, payee_name: " Ravi " });
  // A request id that comes again with another amount must not pass for a success, or the member
  // would believe that 99 was saved.
  const corrected = await owner.request("POST expenses", { ...tea, request_id: "a", category_id, amount: 99 });
  expect(corrected).toMatchObject({ status: 409, body: { message: "The first save went through" } });
  await owner.call("POST category", { id: category_id, name: "Pantry", type: "expense" });

  // Each fault is sent with version 1. Since a refused edit leaves the version alone, the valid
  // edit after them can still use 1 and becomes version 2.
  const edit = (fields: object) => owner.request(`PATCH expenses/${id}`, { ...tea, expected_version: 1, ...fields });
  const faults = [
    { amount: 0.004 },
    { purpose: " " },
    { payment_mode: "cheque" },
    { spent_at: "2999-01-01T00:00:00Z" },
    { spent_at: "0001-01-01T00:00:00Z" },
    { recipient_user_id: clerk.user.id },
  ];
  for (const fault of faults) expect((await edit(fault)).status).toBe(422);
  // A recipient takes the place of a typed payee, so `payee_name` becomes null though both are
  // sent. The 2 is accepted where the clerk's user id was refused above.
  expect((await edit({ amount: 25.5, recipient_user_id: 2, payee_name: "Ravi" })).body.data).toMatchObject({
    version: 2,
    payee_name: null,
  });
  expect(await edit({})).toMatchObject({ status: 409, body: { message: expect.stringContaining("Refresh") } });
  expect((await owner.request(`DELETE expenses/${id}`, { expected_version: 1 })).status).toBe(409);

  const { data } = await owner.call<{ data: Record<"old_data" | "new_data", string>[] }>(`GET expenses/${id}/history`);
  const form = { ...tea, reference: "", notes: "" };
  // One entry, for the one edit that went through. Its old payee has lost the blanks around it,
  // and its new category is null because the edit sent none.
  expect(data.flatMap((entry) => [JSON.parse(entry.old_data), JSON.parse(entry.new_data)])).toEqual([
    { ...form, category: "Pantry", payee: "Ravi" },
    { ...form, amount: 25.5, category: null, payee: (await listed(owner))[0]?.recipient_name },
  ]);
  await owner.call(`DELETE expenses/${id}`, { expected_version: 2 });
  expect(await listed(owner)).toEqual([]);
});

test("without the right to reports or settings, a member has only their own expenses", async () => {
  const { owner, addUser } = await startBusiness();
  const [clerk, accountant] = [await addUser(["voucher"], "admin"), await addUser(["reports"])];
  // Two members may use the same request id without getting in each other's way.
  const owners = await add(owner, { request_id: "same" });
  const own = await add(clerk, { request_id: "same" });

  expect(await listed(clerk)).toEqual([own]);
  // Both were spent at the same instant, so the higher id, the clerk's, comes first.
  expect(await listed(accountant)).toEqual([own, owners]);
  const body = { ...tea, expected_version: 1 };
  const answers = [
    await clerk.request(`GET expenses/${owners.id}/history`),
    await clerk.request(`PATCH expenses/${owners.id}`, body),
    await clerk.request(`DELETE expenses/${owners.id}`, body),
    await clerk.request(`DELETE expenses/${own.id}`, body),
  ];
  // To the clerk, the owner's expense answers as if it did not exist, rather than as forbidden.
  expect(answers.map(({ status }) => status)).toEqual([404, 404, 404, 200]);
});

import { expect, test } from "vitest";
import type { ExpenseListAnswer } from "#shared/records/index.ts";
import { storeExpenses } from "#testing/expenses.ts";
import { startTestServer } from "#testing/server.ts";

test("expenses are filtered by the days of a time zone, paged, and totalled over all pages", async () => {
  const { owner, tenantId, dataDir, addUser } = await startTestServer();
  storeExpenses(dataDir, tenantId, [
    { purpose: "Before", paise: 100, spent_at: "2026-12-05T18:29:59.999Z" },
    { purpose: "First", paise: 1010, spent_at: "2026-12-05T18:30:00.000Z", category_id: 2 ** 52 + 1 },
    { purpose: "Last", paise: 2020, spent_at: "2026-12-12T18:29:59.999Z", recipient_user_id: owner.user.id },
    { purpose: "After", paise: 40000, spent_at: "2026-12-12T18:30:00.000Z", payment_mode: "upi" },
  ]);
  const list = (query: string) => owner.call<ExpenseListAnswer>(`GET expenses?${query}`);

  const week = "start_date=2026-12-06&end_date=2026-12-12";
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
  expect((await list(week)).data[0]).toMatchObject({ amount: "20.20", recipient_name: owner.user.name });

  for (const query of ["timezone=Mars/Base", "start_date=06-12-2026", "per_page=0"]) {
    expect((await owner.request(`GET expenses?${query}`)).status).toBe(422);
  }
  expect((await (await addUser(["voucher"])).request("GET expenses")).status).toBe(403);
});

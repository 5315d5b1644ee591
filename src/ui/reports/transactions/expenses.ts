/*
 * Reads a period's expenses from the server, either as the full list or as one total. Both go
 * through fetchExpensePage, which rejects a malformed answer, so a caller gets complete data or an
 * error. The two slices at the end put these reads in the store.
 */
import { boundedDays, type PeriodBounds } from "#shared/periods.ts";
import type { Expense, ExpenseListAnswer } from "#shared/records/index.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

type Server = Pick<ServerClient, "get">;

async function fetchExpensePage(server: Server, bounds: PeriodBounds, page: number): Promise<ExpenseListAnswer> {
  const days = boundedDays(bounds);
  const params = { start_date: days?.firstDay, end_date: days?.lastDay, timezone: "Asia/Kolkata", per_page: 100, page };
  const answer = await server.get<ExpenseListAnswer>("expenses", { params });
  // A reply can arrive and still report failure, so both the flag and the array are checked before
  // use.
  if (answer.success === true && Array.isArray(answer.data)) return answer;
  throw new Error(answer.message || "Expense report data is incomplete.");
}

/**
 * Reads pages one after another and returns nothing until the last is in. With 250 expenses at 100
 * a page, it makes three requests.
 */
export async function fetchAllExpenses(bounds: PeriodBounds, { server }: { server: Server }): Promise<Expense[]> {
  const expenses: Expense[] = [];
  for (let page = 1; ; page++) {
    const { data, pagination } = await fetchExpensePage(server, bounds, page);
    const lastPage = Number(pagination?.last_page);
    // A missing last_page becomes NaN and fails here, as does one below the current page, such as
    // 2 while reading page 3. Without this the loop might never end.
    if (!Number.isInteger(lastPage) || lastPage < page) throw new Error("Expense report pagination is incomplete.");
    expenses.push(...data);
    if (page === lastPage) return expenses;
  }
}

export async function fetchExpenseTotal(bounds: PeriodBounds, { server }: { server: Server }): Promise<number> {
  // Number(null) is 0, so a missing total is turned into NaN first and fails below instead of
  // passing as no expenses.
  const total = Number((await fetchExpensePage(server, bounds, 1)).filtered_total ?? Number.NaN);
  if (!Number.isFinite(total)) throw new Error("Expense report returned an invalid total.");
  return total;
}

const options = { logAs: "Unable to load expenses for this report.", watches: [] };

export const expenseRows = querySlice("expenseReportRows", "expenseReport/fetchRows", fetchAllExpenses, options);
export const expenseTotal = querySlice("expenseReportTotal", "expenseReport/fetchTotal", fetchExpenseTotal, options);

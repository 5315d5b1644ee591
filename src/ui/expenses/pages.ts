import type { Expense, ExpenseListAnswer } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";

type Server = Pick<ServerClient, "get">;

export interface ExpenseFilter {
  /** A server may ignore it. */
  id?: number;
  days: DayRange | null;
  timezone: string;
  payment_mode?: string;
}

const USUAL_PAGE = 100;
const LARGE_PAGE = 4000;

async function fetchPage(server: Server, { days, ...filter }: ExpenseFilter, page: number, per_page: number) {
  const params = { ...filter, start_date: days?.firstDay, end_date: days?.lastDay, per_page, page };
  const answer = await server.get<ExpenseListAnswer>("expenses", { params });
  if (answer.success === true && Array.isArray(answer.data)) return answer;
  throw new Error(answer.message || "Expense report data is incomplete.");
}

async function fetchRows(server: Server, filter: ExpenseFilter, page: number, size: number) {
  const { data, pagination } = await fetchPage(server, filter, page, size);
  const lastPage = Number(pagination?.last_page);
  if (!Number.isInteger(lastPage) || lastPage < page) throw new Error("Expense report pagination is incomplete.");
  return { data, lastPage };
}

async function fetchPages(server: Server, filter: ExpenseFilter, size: number): Promise<Expense[]> {
  // An expense that is entered meanwhile pushes another from one page onto the next.
  const expenses = new Map<number, Expense>();
  for (let page = 1; ; page++) {
    const { data, lastPage } = await fetchRows(server, filter, page, size);
    for (const expense of data) expenses.set(expense.id, expense);
    if (page === lastPage) return [...expenses.values()];
  }
}

/** Reads on to the last page. A list of many pages is read anew in large ones, or as large as the server makes them. */
export async function fetchAllExpenses(server: Server, filter: ExpenseFilter): Promise<Expense[]> {
  const first = await fetchRows(server, filter, 1, USUAL_PAGE);
  if (first.lastPage === 1) return first.data;
  // Another server may refuse a large page.
  return fetchPages(server, filter, LARGE_PAGE).catch(() => fetchPages(server, filter, USUAL_PAGE));
}

export async function fetchExpenseTotal(server: Server, filter: ExpenseFilter) {
  const { filtered_total, pagination } = await fetchPage(server, filter, 1, 1);
  const total = Number(filtered_total ?? Number.NaN);
  if (!Number.isFinite(total)) throw new Error("Expense report returned an invalid total.");
  return { total, count: pagination?.total ?? 0 };
}

/*
 * Loads expenses into the store and sends changes to them back to the server. The page's slices
 * turn an ExpenseChoice into a server filter, while the two report slices take period bounds and a
 * fixed time zone. Lists and totals go through the paged readers, which check their answers
 * themselves; the other requests go through resultOf. An update first reads the stored expense
 * again, so that it can merge the user's edit with changes made elsewhere.
 */
import type { Expense, ExpenseSummary } from "#shared/records/index.ts";
import { localTimeZone } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, type PeriodBounds } from "#shared/time/periods.ts";
import { changedFields, storedIn } from "#ui/core/kit/fields/edits.ts";
import type { EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { type ExpensePayload, expenseValues, toExpensePayload } from "./expenseForm.ts";
import { fetchAllExpenses, fetchExpenseTotal } from "./pages.ts";
import { type ExpensePeriodKey, expenseComparisonRange } from "./periods.ts";

interface Answer<Data> {
  success?: boolean;
  message?: string;
  data: Data;
}

/** A server may also report a failure inside an answer that it calls good. */
async function resultOf<Data>(request: Promise<Answer<Data>>, { failure }: { failure: string }): Promise<Data> {
  const { success, message, data } = await request;
  // Only an explicit false is a failure; an answer that leaves `success` out passes.
  if (success === false) throw new Error(message || failure);
  return data;
}

/** What the page shows. */
export interface ExpenseChoice {
  period: ExpensePeriodKey;
  /**
   * Null sets no date limits.
   */
  days: DayRange | null;
  mode?: string;
}

/**
 * Renames `mode` to the server's `payment_mode` and adds the user's zone, so the list and the
 * summary are filtered alike.
 */
const filterOf = ({ days, mode }: ExpenseChoice) => ({ days, payment_mode: mode, timezone: localTimeZone() });

export const expenseList = querySlice(
  "expenses",
  "expenses/fetchExpenses",
  (choice: ExpenseChoice, { server }) => fetchAllExpenses(server, filterOf(choice)),
  { logAs: "Unable to load expenses.", watches: ["category"] },
);

async function fetchSummary(server: ServerClient, choice: ExpenseChoice): Promise<ExpenseSummary> {
  const { days, ...params } = filterOf(choice);
  // The summary endpoint is used for the current month alone and is sent no days. Every other
  // period is put together from two totals below.
  if (choice.period === "current-month") {
    return resultOf(server.get("expenses/summary", { params }), { failure: "Unable to load expense summary." });
  }
  const current = await fetchExpenseTotal(server, { ...params, days });
  // Without days there is no earlier range to ask for, and the previous total becomes 0.
  const previous =
    days && (await fetchExpenseTotal(server, { ...params, days: expenseComparisonRange(choice.period, days) }));
  return { current_total: current.total, current_count: current.count, previous_total: previous?.total ?? 0 };
}

export const expenseSummary = querySlice(
  "expenseSummary",
  "expenses/fetchSummary",
  (choice: ExpenseChoice, { server }) => fetchSummary(server, choice),
  { watches: [] },
);

export const expenseHistory = querySlice(
  "expenseHistory",
  "expenses/fetchHistory",
  async (id: number, { server }) =>
    (await resultOf<EditHistoryEntry[] | undefined>(server.get(`expenses/${id}/history`), {
      failure: "Unable to load expense history.",
    })) ?? [],
  { watches: [] },
);

export const createExpense = asyncAction("expenses/createExpense", (payload: ExpensePayload, { server }) =>
  resultOf(server.create<Answer<Expense>>("expenses", payload), { failure: "Unable to save expense." }),
);

export const updateExpense = asyncAction(
  "expenses/updateExpense",
  async ({ expense, payload }: { expense: Expense; payload: ExpensePayload }, { server }) => {
    const { id } = expense;
    // The server may ignore the id and answer with other expenses too, so the wanted one is still
    // picked out by id here.
    const stored = storedIn(await fetchAllExpenses(server, { id, days: null, timezone: localTimeZone() }), id);
    // Both records take the same way through the form as the user's payload did, so differences in
    // format, such as "20.50" against 20.5, do not count as edits. Passing the record as its own
    // original keeps the seconds of its time.
    const fieldsOf = (each: Expense) => toExpensePayload(expenseValues(each), each);
    const openedWith = fieldsOf(expense);
    // The payee fields are named together because they depend on each other: choosing a user sets
    // the id and clears the name.
    const changesBetween = (before: ExpensePayload, after: ExpensePayload) =>
      changedFields(before, after, ["recipient_user_id", "payee_name"]);
    const current = fieldsOf(stored);
    // Lays only the user's own changes over the current record. If the amount was raised from 20
    // to 25 while somebody else rewrote the notes, the result has 25 and the new notes.
    const edited = { ...current, ...changesBetween(openedWith, payload) };
    // The server refuses an edit that names an older version. This one does only if it changes a field that was changed
    // elsewhere too. After a lost answer, the first try has stored all of it, and nothing is left to change.
    const changes = changesBetween(current, edited);
    // Compares what changed elsewhere since the form was opened with what this edit would still
    // change. Two people entering the same value do not clash, since nothing is then left to
    // change in that field.
    const isContested = Object.keys(changesBetween(openedWith, current)).some((field) => field in changes);
    // A contested edit names the version the form was opened with, which the server refuses if it
    // is out of date; any other names the version just read.
    const expected_version = (isContested ? expense : stored).version;
    // The order matters: the edit overrides the stored fields, and fields the form does not know
    // go back as they were stored.
    const body = { ...stored, ...edited, expected_version };
    return resultOf(server.patch<Answer<Expense>>(`expenses/${id}`, body), {
      failure: "Unable to update expense.",
    });
  },
);

/**
 * Names the version of the expense it was handed and, unlike an update, does not read the stored
 * one first.
 */
export const deleteExpense = asyncAction("expenses/deleteExpense", ({ id, version }: Expense, { server }) =>
  resultOf(server.delete<Answer<unknown>>(`expenses/${id}`, { expected_version: version }), {
    failure: "Unable to delete expense.",
  }),
);

/**
 * Reports count days in this zone wherever the user is, while the page's own filter uses the local
 * one.
 */
const forReport = (bounds: PeriodBounds) => ({ days: boundedDays(bounds), timezone: "Asia/Kolkata" });
const reportOptions = { logAs: "Unable to load expenses for this report.", watches: [] };

export const expenseRows = querySlice(
  "expenseReportRows",
  "expenseReport/fetchRows",
  (bounds: PeriodBounds, { server }) => fetchAllExpenses(server, forReport(bounds)),
  reportOptions,
);

/**
 * Keeps the total alone and drops the count that comes with it.
 */
export const expenseTotal = querySlice(
  "expenseReportTotal",
  "expenseReport/fetchTotal",
  async (bounds: PeriodBounds, { server }) => (await fetchExpenseTotal(server, forReport(bounds))).total,
  reportOptions,
);

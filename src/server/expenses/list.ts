/*
 * Reads expenses back as filtered pages and as monthly totals. The page, its count and its sum
 * share one condition, so they cannot disagree on which rows match, and that condition also keeps
 * members to the expenses they may see. Money stays in whole paise until it is written out with
 * two decimals, and names are added only to the rows of the page.
 */
import dayjs from "dayjs";
import { z } from "zod";
import type { Expense, ExpenseListAnswer, ExpenseSummary } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { fromPaise } from "#shared/values/money.ts";
import { nameFinder } from "../frame/books/records.ts";
import { idField, orNull } from "../frame/fields.ts";
import { instantsOf, nowIn, periodQuery } from "../frame/period.ts";
import type { BusinessCall } from "../frame/route.ts";
import { payeeNames } from "./payees.ts";

export type StoredExpense = Omit<Expense, "amount" | "category_name" | "recipient_name"> & { paise: number };

export const listQuery = periodQuery.extend({
  id: orNull(idField),
  page: z.coerce.number().int().min(1).max(1_000_000).default(1),
  per_page: z.coerce.number().int().min(1).max(5000).default(100),
  payment_mode: orNull(z.string()),
  category_id: orNull(idField),
});

type ListQuery = z.output<typeof listQuery>;

/** Tests the `author` that `authorSeen` gives. */
export const IS_SEEN = "(:author IS NULL OR created_by = :author)";

/** Whoever reads the reports or keeps the settings has all expenses; any other member only their own. */
export function authorSeen({ member, user }: BusinessCall): number | null {
  // Null lifts the restriction in `IS_SEEN`, so it must stand only for those who may see
  // everything.
  return member.permissions.some((right) => right === "reports" || right === "setting") ? null : user.id;
}

/**
 * `before` is excluded, so periods that follow each other share no expense. A filter that is null
 * lets every row through.
 */
const MATCHING = `expenses WHERE spent_at >= :from AND spent_at < :before AND ${IS_SEEN}
  AND (:payment_mode IS NULL OR payment_mode = :payment_mode) AND (:category_id IS NULL OR category_id = :category_id)
  AND (:id IS NULL OR id = :id)`;

/**
 * `author` comes last, so that nothing in the query can replace it.
 */
const filterValues = (call: BusinessCall, query: ListQuery) => ({
  ...query,
  ...instantsOf(query),
  author: authorSeen(call),
});

/** Names are found as they are read: a category may arrive after its first expense, and both may be renamed. */
export function expensePresenter(call: BusinessCall): (stored: StoredExpense) => Expense {
  const payees = payeeNames(call);
  const categoryName = nameFinder(call.db, "category");
  return ({ paise, ...expense }) => ({
    ...expense,
    amount: fromPaise(paise).toFixed(2),
    category_name: categoryName(expense.category_id),
    recipient_name: payees.get(expense.recipient_user_id) ?? null,
  });
}

function totals(call: BusinessCall, query: ListQuery) {
  // SQLite's `total` gives 0 where no row matches, while `sum` would give null.
  const { count, paise } = call.db.one<{ count: number; paise: number }>(
    `SELECT count(*) AS count, total(paise) AS paise FROM ${MATCHING}`,
    filterValues(call, query),
  );
  return { count, sum: fromPaise(paise).toFixed(2) };
}

export function listExpenses(call: BusinessCall, query: ListQuery): ExpenseListAnswer {
  const { count, sum } = totals(call, query);
  // The id settles the order of expenses with the same instant; without it, one could show up on
  // two pages or on none.
  const expenses = call.db.all<StoredExpense>(
    `SELECT * FROM ${MATCHING} ORDER BY spent_at DESC, id DESC LIMIT :per_page OFFSET :skipped`,
    { ...filterValues(call, query), skipped: (query.page - 1) * query.per_page },
  );
  return {
    success: true,
    data: expenses.map(expensePresenter(call)),
    pagination: { total: count, last_page: Math.max(1, Math.ceil(count / query.per_page)) },
    filtered_total: sum,
  };
}

/** This month of the given zone, beside the whole of the last. */
export function summariseMonth(call: BusinessCall, query: ListQuery): ExpenseSummary {
  // Only the calendar date is taken from the zone's clock; the months are then counted from that
  // plain date.
  const firstDay = dayjs(nowIn(query.timezone).format("YYYY-MM-01"));
  function totalsOf(monthsAgo: number) {
    const month = firstDay.subtract(monthsAgo, "month");
    const [start_date, end_date] = [localDay(month.toDate()), localDay(month.endOf("month").toDate())];
    // These days replace any in the query, while its zone and other filters stay. In March,
    // `totalsOf(1)` covers 1 February to the last day of that month.
    return totals(call, { ...query, start_date, end_date });
  }
  const current = totalsOf(0);
  return { current_total: current.sum, current_count: current.count, previous_total: totalsOf(1).sum };
}

import dayjs from "dayjs";
import timezone from "dayjs/plugin/timezone.js";
import utc from "dayjs/plugin/utc.js";
import { z } from "zod";
import { addDays } from "#shared/dates.ts";
import { fromPaise } from "#shared/money.ts";
import type { Expense, ExpenseListAnswer } from "#shared/records/index.ts";
import type { Area } from "../frame/area.ts";
import { idField } from "../frame/fields.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { findRecord } from "../sync/records.ts";

dayjs.extend(utc);
dayjs.extend(timezone);

function isTimeZone(timeZone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat("en", { timeZone }));
  } catch {
    return false;
  }
}

/** A filter that is left out or sent empty lets everything through. */
const filter = <Value>(schema: z.ZodType<Value>) => z.preprocess((value) => value || null, schema.nullable());

const listQuery = z.object({
  page: z.coerce.number().int().min(1).max(1_000_000).default(1),
  per_page: z.coerce.number().int().min(1).max(100).default(100),
  timezone: z.string().refine(isTimeZone, "Unknown time zone").default("Asia/Kolkata"),
  start_date: filter(z.iso.date()).default(null),
  end_date: filter(z.iso.date()).default(null),
  payment_mode: filter(z.string()).default(null),
  category_id: filter(idField).default(null),
});

type StoredExpense = Omit<Expense, "amount" | "category_name" | "recipient_name"> & { paise: number };

const matching = `expenses
  WHERE (:from IS NULL OR spent_at >= :from) AND (:before IS NULL OR spent_at < :before)
    AND (:payment_mode IS NULL OR payment_mode = :payment_mode) AND (:category_id IS NULL OR category_id = :category_id)`;

function present({ db, accounts }: BusinessCall, { paise, ...expense }: StoredExpense): Expense {
  const category = findRecord(db, "category", expense.category_id);
  const recipient = accounts.get<{ name: string }>("SELECT name FROM users WHERE id = ?", expense.recipient_user_id);
  return {
    ...expense,
    amount: fromPaise(paise).toFixed(2),
    category_name: category ? String(category.data.name) : null,
    recipient_name: recipient?.name ?? null,
  };
}

function listExpenses(call: BusinessCall & { query: z.output<typeof listQuery> }): ExpenseListAnswer {
  const { page, per_page, timezone, start_date, end_date, ...filters } = call.query;
  const startOf = (day: string) => dayjs.tz(day, timezone).toISOString();
  const values = {
    ...filters,
    from: start_date && startOf(start_date),
    before: end_date && startOf(addDays(end_date, 1)),
  };
  const { total, paise } = call.db.one<{ total: number; paise: number }>(
    `SELECT count(*) AS total, total(paise) AS paise FROM ${matching}`,
    values,
  );
  const expenses = call.db.all<StoredExpense>(
    `SELECT * FROM ${matching} ORDER BY spent_at DESC, id DESC LIMIT :per_page OFFSET :skipped`,
    { ...values, per_page, skipped: (page - 1) * per_page },
  );
  return {
    success: true,
    data: expenses.map((expense) => present(call, expense)),
    pagination: { total, last_page: Math.max(1, Math.ceil(total / per_page)) },
    filtered_total: fromPaise(paise).toFixed(2),
  };
}

export const expensesArea: Area = {
  name: "expenses",
  migrations: [
    // `spent_at` is an ISO instant in UTC with milliseconds, so that it compares as text.
    `CREATE TABLE expenses (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       purpose TEXT NOT NULL,
       paise INTEGER NOT NULL CHECK (paise > 0),
       spent_at TEXT NOT NULL,
       payment_mode TEXT NOT NULL,
       category_id INTEGER,
       recipient_user_id INTEGER,
       payee_name TEXT,
       reference TEXT NOT NULL DEFAULT '',
       notes TEXT NOT NULL DEFAULT '',
       version INTEGER NOT NULL DEFAULT 1
     );
     CREATE INDEX expenses_spent_at ON expenses (spent_at)`,
  ],
  // The settings ask whether a category is still in use.
  routes: [businessRoute("GET expenses", { needs: ["reports", "setting"], query: listQuery }, listExpenses)],
};

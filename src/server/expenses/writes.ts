/*
 * Checks what an expense form sends and writes it to the business's expenses table. The Zod bodies
 * settle each field's shape; columnsOf then applies the rules that need the clock or other
 * records, and throws before anything is written. Changing and deleting both load the row through
 * requireVersion, so the caller must be able to see the expense and name its current version. The
 * edit history follows the write, through logEdit or forgetEdits.
 */
import { z } from "zod";
import { EXPENSE_PAYMENT_MODES, type Expense } from "#shared/records/expenses.ts";
import { toPaise } from "#shared/values/money.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Row } from "../frame/database.ts";
import { idField, numberField, optionalText, orNull } from "../frame/fields.ts";
import { invalid, notFound, Refusal } from "../frame/refusal.ts";
import type { BusinessCall } from "../frame/route.ts";
import { forgetEdits, logEdit } from "../history/history.ts";
import { authorSeen, expensePresenter, IS_SEEN, type StoredExpense } from "./list.ts";
import { payeeNames } from "./payees.ts";

/** The form goes by its terminal's clock. The server's may be behind it by this much, and expenses are still taken. */
const CLOCK_SLACK_MS = 2 * 24 * 60 * 60_000;

/**
 * Times with an offset are brought to one UTC form: 2024-01-01T02:00:00+05:30 becomes
 * 2023-12-31T20:30:00.000Z.
 */
export const expenseBody = z.object({
  purpose: z.string().trim().min(1).max(255),
  amount: numberField.pipe(z.number().min(0.01).max(1e11)),
  spent_at: z.iso.datetime({ offset: true }).transform((time) => new Date(time).toISOString()),
  payment_mode: z.enum(EXPENSE_PAYMENT_MODES),
  category_id: orNull(idField),
  recipient_user_id: orNull(idField),
  payee_name: optionalText,
  reference: optionalText,
  notes: optionalText,
});

export const versionBody = z.object({ expected_version: idField });
export const updateBody = expenseBody.extend(versionBody.shape);

/** The columns of what the form sent. A category that is not known here may only be still on its way. */
function columnsOf(call: BusinessCall, { amount, ...form }: z.output<typeof expenseBody>) {
  // A plain text comparison, which relies on that UTC form: midnight of 1 January 2000 at +05:30
  // is 1999-12-31T18:30:00.000Z and is refused.
  if (form.spent_at < "2000") throw invalid("Enter a valid spent date and time.");
  if (Date.parse(form.spent_at) > Date.now() + CLOCK_SLACK_MS) {
    throw invalid("The expense date cannot be in the future.");
  }
  if (form.recipient_user_id && !payeeNames(call).has(form.recipient_user_id)) {
    throw invalid("The selected payee was not found.");
  }
  // A category without a type passes like an unknown one, since both read as "expense" here. Only
  // one with another type is refused.
  if ((findRecord(call.db, "category", form.category_id)?.data.type ?? "expense") !== "expense") {
    throw invalid("Select an expense category.");
  }
  // A chosen user wins over a typed name, so a row never gets both, and an empty name becomes
  // null. payee_name must stay after the spread of form, which would otherwise put the typed one
  // back.
  return { ...form, paise: toPaise(amount), payee_name: (!form.recipient_user_id && form.payee_name) || null };
}

/** The expense that the address names, if the caller may see it. */
export function requireExpense(call: BusinessCall): StoredExpense {
  const expense = call.db.get<StoredExpense>(`SELECT * FROM expenses WHERE id = :id AND ${IS_SEEN}`, {
    id: call.pathId(),
    author: authorSeen(call),
  });
  // A hidden expense gets the same answer as a missing one.
  if (!expense) throw notFound("Expense");
  return expense;
}

function requireVersion(call: BusinessCall, version: number): StoredExpense {
  const expense = requireExpense(call);
  // If two forms are opened at version 3, the first to be saved makes it 4 and the second is
  // refused here.
  if (expense.version === version) return expense;
  throw new Refusal(409, "expense.stale", "This expense was changed elsewhere. Refresh the list and try again.");
}

export function createExpense(call: BusinessCall, body: z.output<typeof expenseBody>): Expense {
  const { db, user } = call;
  const expense = db.one<StoredExpense>(
    `INSERT INTO expenses (purpose, paise, spent_at, payment_mode, category_id, recipient_user_id, payee_name,
       reference, notes, created_by)
     VALUES (:purpose, :paise, :spent_at, :payment_mode, :category_id, :recipient_user_id, :payee_name,
       :reference, :notes, :userId) RETURNING *`,
    { ...columnsOf(call, body), userId: user.id },
  );
  return expensePresenter(call)(expense);
}

/** The form's fields as its user reads them. */
function snapshot({ purpose, amount, spent_at, payment_mode, reference, notes, ...names }: Expense): Row {
  const payee = names.recipient_name ?? names.payee_name;
  return {
    purpose,
    amount: Number(amount),
    spent_at,
    payment_mode,
    category: names.category_name,
    payee,
    reference,
    notes,
  };
}

export function updateExpense(call: BusinessCall, body: z.output<typeof updateBody>): Expense {
  const present = expensePresenter(call);
  // The UPDATE below matches on the id alone, so this check has to come first, with nothing
  // awaited in between.
  const before = present(requireVersion(call, body.expected_version));
  // An edited sample expense stops counting as sample data.
  const after = present(
    call.db.one<StoredExpense>(
      `UPDATE expenses SET purpose = :purpose, paise = :paise, spent_at = :spent_at, payment_mode = :payment_mode,
         category_id = :category_id, recipient_user_id = :recipient_user_id, payee_name = :payee_name,
         reference = :reference, notes = :notes, is_sample_data = 0, version = version + 1
       WHERE id = :id RETURNING *`,
      { ...columnsOf(call, body), id: before.id },
    ),
  );
  // Snapshots hold the names of category and payee instead of their ids.
  logEdit(call, "expense", before.id, snapshot(before), snapshot(after));
  return after;
}

export function deleteExpense(call: BusinessCall, version: number): number {
  const { id } = requireVersion(call, version);
  call.db.run("DELETE FROM expenses WHERE id = ?", id);
  forgetEdits(call.db, "expense", id);
  return id;
}

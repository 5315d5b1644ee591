import type { Expense } from "#shared/records/index.ts";
import { localTimeZone } from "#shared/time/dates.ts";
import { type Moment, momentOf } from "#ui/core/kit/fields/moment.ts";
import { translate } from "#ui/i18n/index.ts";

/** The entry of the payee select for somebody who is no user of the business. */
export const OTHER_PAYEE = "__other__";

export interface ExpenseValues {
  purpose: string;
  amount: number | string;
  /** Null until it is chosen. */
  spent_at: Moment | null;
  payment_mode: string;
  category_id: number | null;
  /** A user's record id, `OTHER_PAYEE`, or empty for nobody. */
  payee: string;
  payee_name: string;
  reference: string;
  notes: string;
}

/** Not a number while either field is empty. */
function timeOf(moment: Moment | null): number {
  if (!moment) return Date.now();
  const { day, time } = moment;
  return day && time ? new Date(`${day}T${time}`).getTime() : Number.NaN;
}

/** The form of an expense, or of a new one. */
export function expenseValues(expense?: Expense): ExpenseValues {
  return {
    purpose: expense?.purpose ?? "",
    amount: expense ? Number(expense.amount) : "",
    spent_at: expense ? momentOf(expense.spent_at) : null,
    payment_mode: expense ? expense.payment_mode : "cash",
    category_id: expense?.category_id ?? null,
    payee: String(expense?.recipient_user_id ?? (expense?.payee_name ? OTHER_PAYEE : "")),
    payee_name: expense?.payee_name ?? "",
    reference: expense?.reference ?? "",
    notes: expense?.notes ?? "",
  };
}

/** The message of each field that fails. */
export function validateExpense({ purpose, amount, spent_at, payment_mode, payee, payee_name }: ExpenseValues) {
  const spent = timeOf(spent_at);
  const futureFault = spent > Date.now() ? translate("The expense date cannot be in the future.") : null;
  return {
    purpose: purpose.trim() ? null : translate("Enter purpose."),
    amount: Number(amount) > 0 ? null : translate("Enter an amount greater than zero."),
    spent_at: Number.isNaN(spent) ? translate("Enter a valid spent date and time.") : futureFault,
    payment_mode: payment_mode ? null : translate("Select a payment mode."),
    payee_name: payee === OTHER_PAYEE && !payee_name.trim() ? translate("Enter payee name.") : null,
  };
}

export function toExpensePayload({ payee, ...values }: ExpenseValues, edited?: Expense) {
  // The fields know no seconds, and dropping them is no edit.
  const isSameTime = edited && timeOf(values.spent_at) === timeOf(momentOf(edited.spent_at));
  return {
    ...values,
    amount: Number(values.amount),
    spent_at: isSameTime ? edited.spent_at : new Date(timeOf(values.spent_at)).toISOString(),
    timezone: localTimeZone(),
    recipient_user_id: Number(payee) || null,
    payee_name: payee === OTHER_PAYEE ? values.payee_name.trim() : null,
  };
}

export type ExpensePayload = ReturnType<typeof toExpensePayload>;

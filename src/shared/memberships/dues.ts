import { localDay, type StoredDate, today } from "../time/dates.ts";
import { type Amount, toPaise } from "../values/money.ts";

export interface DueBill {
  grand_total: Amount;
  paid_amount: Amount;
  voucher_date: string | null;
  due_date: string | null;
  created_at: string | null;
}

const hasBalance = (bill: DueBill) => toPaise(bill.paid_amount) < toPaise(bill.grand_total);

function inOrderOf<Bill>(bills: readonly Bill[], dateOf: (bill: Bill) => string | null): Bill[] {
  const textOf = (bill: Bill) => dateOf(bill) ?? "";
  return bills.toSorted((a, b) => Number(textOf(a) > textOf(b)) - Number(textOf(a) < textOf(b)));
}

/** The bill that speaks for a membership: the first that still has a balance, else the latest. */
export function getFirstBill<Bill extends DueBill>(bills: readonly Bill[]): Bill | undefined {
  const oldestFirst = inOrderOf(bills, (bill) => bill.voucher_date);
  return oldestFirst.find(hasBalance) ?? oldestFirst.at(-1);
}

/** Whether one of the days by which a membership is to be paid has passed: its bill's due date, or that of the next bill. */
export const isOverdue = (...days: StoredDate[]) => days.some((day) => day && localDay(day) < today());

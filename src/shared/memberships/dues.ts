import { type Amount, toPaise } from "../money.ts";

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

/** What a membership adds to a month's collection, and the date that decides the month. */
export interface Collection {
  counted_on: string | null;
  counted_total: Amount;
  counted_paid: Amount;
}

/** Counts the newest bill with a balance, else the newest. An open first bill counts when raised, any other when due. */
export function collectionOf(bills: readonly DueBill[], startDate: string | null): Collection {
  const oldestFirst = inOrderOf(bills, (bill) => bill.due_date || bill.voucher_date || bill.created_at);
  const bill = oldestFirst.findLast(hasBalance) ?? oldestFirst.at(-1);
  if (!bill) return { counted_on: null, counted_total: 0, counted_paid: 0 };
  const raised = bill.voucher_date || startDate || bill.created_at;
  const isOpenFirst = hasBalance(bill) && bill === oldestFirst[0];
  return {
    counted_on: isOpenFirst ? raised || bill.due_date : bill.due_date || raised,
    counted_total: bill.grand_total,
    counted_paid: bill.paid_amount,
  };
}

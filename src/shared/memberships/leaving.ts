// What a cancellation takes back, and what stays owed.
import type { SubscriptionRow, SubscriptionWithBills } from "../records/index.ts";
import { terminalOfResourceId } from "../sync/resourceIds.ts";
import { SERVER_TERMINAL } from "../sync/terminals.ts";
import { localDay, today } from "../time/dates.ts";
import { parseRecord } from "../values/json.ts";
import { type Amount, subtractMoney, sumMoney, toNumber } from "../values/money.ts";

/** Whoever has paid a part of the first bill trains from the start date on, though the membership is not active yet. */
export const hasTrained = ({ start_date }: Pick<SubscriptionRow, "start_date">, paid: Amount) =>
  toNumber(paid) > 0 && localDay(start_date) <= today();

type Sale = Pick<SubscriptionRow, "created_at" | "activated_at">;

/** Whether a membership was sold today, and has no payment any more. */
export function isUndoneSale({ created_at, activated_at }: Sale, billCount: number, total: Amount, paid: Amount) {
  // Whoever was let in without a payment owes it.
  const isNew = localDay(created_at) === today() && billCount === 1 && !activated_at;
  return isNew && toNumber(total) > 0 && toNumber(paid) === 0;
}

/** What will be owed of a membership that is cancelled today. The server decides it alike, from what only it knows. */
export function owedAfterLeaving(membership: SubscriptionWithBills, mayUndoSale: boolean): number {
  const { id, status, bill_queue: cycle, subscription_voucher: bills } = membership;
  // One that was imported has run in the club's old books.
  const isImported = terminalOfResourceId(id) === SERVER_TERMINAL;
  const hasRunOut = status === "inactive" && !cycle?.next_bill_date;
  const staying = bills.filter(({ grand_total, paid_amount: paid, metadata }, index) => {
    if (index > 0) return toNumber(paid) > 0 || String(parseRecord(metadata)?.cycle_start ?? "") < today();
    if (mayUndoSale && isUndoneSale(membership, bills.length, grand_total, paid)) return false;
    const neverWasActive = !isImported && (status === "pending" || (hasRunOut && toNumber(paid) === 0));
    return !neverWasActive || hasTrained(membership, paid);
  });
  return sumMoney(staying.map((bill) => Math.max(subtractMoney(bill.grand_total, bill.paid_amount), 0)));
}

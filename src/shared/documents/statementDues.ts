import { subtractMoney } from "../values/money.ts";
import { isVoucherType, voucherRules } from "./voucherTypes.ts";

export interface StatementAmounts {
  type: string;
  total: number;
  paid_amount: number;
  /** Of a payment: the part that settles no voucher. */
  unallocated?: number;
}

/** What the party still owes on a line, negative when it is owed to the party. Offers and orders have none. */
export function dueOn({ type, total, paid_amount, unallocated }: StatementAmounts): number | null {
  if (type === "opening_balance") return total;
  if (!isVoucherType(type)) return unallocated ? (type === "payment_in" ? -unallocated : unallocated) : null;
  const sign = voucherRules[type].balance;
  return sign === 0 ? null : sign * subtractMoney(total, paid_amount);
}

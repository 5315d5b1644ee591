import { subtractMoney, sumMoney } from "#shared/money.ts";
import { isVoucherType, voucherRules } from "#shared/voucherTypes.ts";

export interface StatementLine {
  type: string;
  invoiceNumber: string;
  invoiceDate: string;
  status: string;
  total: number;
  paid_amount: number;
  /** Of a payment: the part that settles no voucher. */
  unallocated?: number;
}

export interface Statement {
  /** Each is a name, followed by the lines of its address. */
  business: string[];
  party: string[];
  start: string;
  end: string;
  lines: StatementLine[];
  colour: string;
}

/** "sales_invoice" reads "Sales Invoice". */
export function typeLabel(type: string): string {
  return type.replaceAll("_", " ").replace(/\b\w/g, (letter) => letter.toUpperCase());
}

/** What the party still owes on a line, negative when it is owed to the party. Offers and orders have none. */
export function dueOn({ type, total, paid_amount, unallocated }: StatementLine): number | null {
  if (type === "opening_balance") return total;
  if (!isVoucherType(type)) return unallocated ? (type === "payment_in" ? -unallocated : unallocated) : null;
  const sign = voucherRules[type].balance;
  return sign === 0 ? null : sign * subtractMoney(total, paid_amount);
}

/** A total for each type, and the balance. The vouchers' paid amounts hold the allocated parts of the payments. */
export function statementTotals(lines: StatementLine[]) {
  const byType = [...Map.groupBy(lines, (line) => line.type)].map(([type, ofType]) => ({
    label: `${typeLabel(type)} (${ofType.length})`,
    amount: sumMoney(ofType.map((line) => line.total)),
  }));
  const due = sumMoney(lines.map(dueOn));
  return { byType, balance: { label: due < 0 ? "Balance in your favour" : "Balance due", amount: Math.abs(due) } };
}

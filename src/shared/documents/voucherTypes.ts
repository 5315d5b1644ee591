import { type Amount, toPaise } from "../values/money.ts";

export type PaymentType = "payment_in" | "payment_out";

interface VoucherRule {
  /** Whose books the voucher belongs to: a customer's or a supplier's. */
  side: "sales" | "purchase";
  /** 1 when the party owes the total, -1 when it is owed to the party, 0 for offers and orders. */
  balance: 1 | -1 | 0;
  /** How the voucher counts in the turnover of its side: returns and notes take away. */
  turnover: 1 | -1 | 0;
  settledBy: PaymentType;
}

export const voucherRules = {
  sales_invoice: { side: "sales", balance: 1, turnover: 1, settledBy: "payment_in" },
  sales_return: { side: "sales", balance: -1, turnover: -1, settledBy: "payment_out" },
  credit_note: { side: "sales", balance: -1, turnover: -1, settledBy: "payment_out" },
  quote: { side: "sales", balance: 0, turnover: 0, settledBy: "payment_in" },
  proforma_invoice: { side: "sales", balance: 0, turnover: 0, settledBy: "payment_in" },
  purchase_invoice: { side: "purchase", balance: -1, turnover: 1, settledBy: "payment_out" },
  purchase_return: { side: "purchase", balance: 1, turnover: -1, settledBy: "payment_in" },
  debit_note: { side: "purchase", balance: 1, turnover: -1, settledBy: "payment_in" },
  purchase_order: { side: "purchase", balance: 0, turnover: 0, settledBy: "payment_out" },
} as const satisfies Record<string, VoucherRule>;

export type VoucherType = keyof typeof voucherRules;

export const voucherTypes = Object.keys(voucherRules) as VoucherType[];

export function isVoucherType(value: unknown): value is VoucherType {
  return typeof value === "string" && Object.hasOwn(voucherRules, value);
}

export function voucherTypesWhere(test: (rule: VoucherRule) => boolean): VoucherType[] {
  return voucherTypes.filter((type) => test(voucherRules[type]));
}

/** On the purchase side a number may be the supplier's own, and two suppliers may give the same one. */
export const isNumberedByParty = (type: VoucherType) => voucherRules[type].side === "purchase";

export const debitVoucherTypes = voucherTypesWhere((rule) => rule.balance === 1);
export const creditVoucherTypes = voucherTypesWhere((rule) => rule.balance === -1);

export type PaymentStatus = "Paid" | "Partially Paid" | "Unpaid";

export function paymentStatus(total: Amount, paid: Amount): PaymentStatus {
  if (toPaise(paid) >= toPaise(total)) return "Paid";
  return toPaise(paid) > 0 ? "Partially Paid" : "Unpaid";
}

const transactionTypes: { value: VoucherType | PaymentType; label: string }[] = [
  { value: "sales_invoice", label: "Sales Invoice" },
  { value: "sales_return", label: "Sales Return" },
  { value: "credit_note", label: "Credit Note" },
  { value: "quote", label: "Quote" },
  { value: "proforma_invoice", label: "Proforma Invoice" },
  { value: "purchase_order", label: "Purchase Order" },
  { value: "purchase_invoice", label: "Purchase Invoice" },
  { value: "purchase_return", label: "Purchase Return" },
  { value: "debit_note", label: "Debit Note" },
  { value: "payment_in", label: "Payment In" },
  { value: "payment_out", label: "Payment Out" },
];

/** The English name of a voucher or payment type. Any other code is spelt out: "stock_transfer" reads "Stock Transfer". */
export function voucherTypeLabel(code: string): string {
  const spelled = () => code.replaceAll("_", " ").replace(/\b\w/g, (letter) => letter.toUpperCase());
  return transactionTypes.find(({ value }) => value === code)?.label ?? spelled();
}

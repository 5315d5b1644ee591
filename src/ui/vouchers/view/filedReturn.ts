import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import { type StoredDate, toLocalTime } from "#shared/time/dates.ts";
import { type Amount, toPaise } from "#shared/values/money.ts";

/** A month's sales are reported by this day of the next month. */
const LAST_DAY_OF_RETURN = 11;

const isReported = (date: StoredDate) =>
  toLocalTime(date)?.add(1, "month").date(LAST_DAY_OF_RETURN).isAfter(new Date(), "day") === false;

/** Whether the GST of a voucher is in a return that has been filed, if it was in time. No later one has what changes. */
export function isInFiledReturn(voucher: { type: VoucherType; voucher_date: string | null; tax_total: Amount }) {
  const { side, turnover } = voucherRules[voucher.type];
  return side === "sales" && turnover !== 0 && toPaise(voucher.tax_total) > 0 && isReported(voucher.voucher_date);
}

export const filedQuestion = {
  title: "GST return filed?",
  message:
    "The GST return for this bill's month was due on the 11th, and no later one will have the change. If it has been filed, keep the bill as it is, and enter a credit note of today.",
  danger: true,
};

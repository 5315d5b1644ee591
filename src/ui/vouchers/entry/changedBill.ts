import { daysBetween, localDay } from "#shared/time/dates.ts";
import { toPaise } from "#shared/values/money.ts";
import { confirm, confirmOnceADay } from "#ui/core/kit/dialogs/confirm.tsx";
import { familyOf } from "../families.ts";
import { type Bill, type EnteredVoucher, filledLines } from "../sale/bill.ts";
import { billTotals } from "../sale/totals.ts";
import { filedQuestion, isInFiledReturn } from "../view/filedReturn.ts";
import { billAsOpened } from "./saveEdit.ts";

const goodsOf = (bill: Bill) =>
  filledLines(bill).map(({ product_id, product_name, quantity }) =>
    JSON.stringify([product_id ?? product_name, quantity]),
  );

/** In days: what is billed each month comes again after so many. A wrong date is seldom that far off. */
const NEXT_TIME = 25;

/**
 * Whether an edit makes another bill of a stored one, as on paper, where the last bill serves as a pattern. Goods that are
 * added the next day belong to the old one.
 */
export function isReused({ bill, rules, opened }: EnteredVoucher): boolean {
  if (!opened) return false;
  const goods = goodsOf(bill);
  const hasOtherGoods = goodsOf(billAsOpened(opened, rules)).some((old) => !goods.includes(old));
  if (hasOtherGoods && bill.party?.id !== opened.party?.id) return true;
  const daysLater = daysBetween(opened.voucher_date, bill.voucher_date);
  return familyOf(bill.type).takesPayment && (daysLater >= NEXT_TIME || (daysLater > 0 && hasOtherGoods));
}

export async function confirmReuse(entered: EnteredVoucher): Promise<boolean> {
  if (!isReused(entered)) return true;
  return confirm({
    title: "This changes the old bill itself",
    message: "What it says now is lost. For a second bill or quotation, cancel this edit and create a new one.",
    confirmLabel: "Save anyway",
    danger: true,
  });
}

/** What a GST return says of a bill. */
function reportOf(bill: Bill) {
  const { type, voucher_date, place_of_supply, party } = bill;
  const { tax_total, taxable_value, cgst_total, igst_total, cess_total } = billTotals(bill).sums;
  const amounts = [taxable_value, tax_total, cgst_total, igst_total, cess_total].map(toPaise);
  const said = JSON.stringify([localDay(voucher_date), party?.gstin?.trim() ?? "", place_of_supply, amounts]);
  return { type, voucher_date, tax_total, said };
}

/** Whether an edit changes a return that has been filed. */
export function changesReturn({ bill, rules, opened }: EnteredVoucher): boolean {
  if (!opened || !rules.isGstEnabled) return false;
  const [before, after] = [billAsOpened(opened, rules), bill].map(reportOf);
  return before?.said !== after?.said && [before, after].some((report) => report && isInFiledReturn(report));
}

/** Whoever corrects a month's bills before they file its return knows that it is not filed, and says so once. */
export async function confirmReturn(entered: EnteredVoucher, tenantId: number | undefined): Promise<boolean> {
  if (!changesReturn(entered)) return true;
  const months = [entered.opened, entered.bill].map((bill) => localDay(bill?.voucher_date).slice(0, 7));
  return confirmOnceADay(`return ${tenantId} ${months}`, { ...filedQuestion, confirmLabel: "Save anyway" });
}

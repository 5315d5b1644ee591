/*
 * Collects advice on a bill into one string. Each condition gives either a sentence or false; the
 * sentences that remain are joined in the order listed, and a bill without any gives an empty
 * string.
 */
import { translate } from "#ui/i18n/index.ts";
import { familyOf } from "../../families.ts";
import { type Bill, type BillRules, filledLines } from "../../sale/bill.ts";

/** What is often entered wrongly on such a bill, and then costs tax or stock. */
export function billAdvice(bill: Bill, { isGstEnabled }: Pick<BillRules, "isGstEnabled">): string {
  const { type, party } = bill;
  const lines = filledLines(bill);
  // A line counts as goods unless it is marked as a service, so one without a type does too.
  const goods = lines.filter((line) => line.type !== "service");
  const isNote = type === "credit_note" || type === "debit_note";
  const isForCustomer = type === "debit_note" && party?.type === "customer";
  const isFromSupplier = familyOf(type).side === "purchase" && !isForCustomer;
  // A bill without a party is not blamed for a missing GSTIN; nor is one whose lines are all
  // untaxed.
  const lacksGstin = party !== null && !party.gstin && lines.some(({ tax_rate }) => tax_rate > 0);
  const hasNewGoods = goods.some(({ product_id }) => !product_id);
  return [
    isForCustomer && translate("Charge a customer by a sale, not by a debit note."),
    isNote && goods.length > 0 && translate("For a price alone, choose the type Service."),
    isFromSupplier && !isGstEnabled && translate("Enter prices with GST."),
    isFromSupplier && lacksGstin && translate("Enter the supplier's GSTIN, or choose the tax None."),
    isFromSupplier &&
      !isNote &&
      hasNewGoods &&
      translate("New goods: choose the type Service if you only use them up, else give them a sale price."),
  ]
    .filter(Boolean)
    .join(" ");
}

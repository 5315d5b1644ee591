import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, type EnteredVoucher, filledLines } from "../sale/bill.ts";
import { confirmUnpriced } from "./unpriced.tsx";

const newLines = (bill: Bill) => filledLines(bill).filter(({ product_id }) => !product_id);

/** A new item without a price is often a misspelt name, or a quantity in the wrong field. */
export const confirmNewGoods = ({ bill }: EnteredVoucher) =>
  confirmUnpriced(newLines(bill), translate("Not yet among your products, and without a price:"));

/** Goods that were typed on a purchase have been listed with one price for buying and selling: the supplier's. */
export function warnOfNewGoods(bill: Bill): void {
  const hasNewGoods = newLines(bill).some(({ type }) => type !== "service");
  if (!hasNewGoods || voucherRules[bill.type].side === "sales") return;
  notify.warning("New items are sold at their purchase price until you set their sale price.", { duration: 10_000 });
}

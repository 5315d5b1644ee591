import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { type Bill, filledLines } from "../sale/bill.ts";

/** Goods that were typed on a purchase have been listed with one price for buying and selling: the supplier's. */
export function warnOfNewGoods(bill: Bill): void {
  const isNew = filledLines(bill).some(({ product_id, type }) => !product_id && type !== "service");
  if (!isNew || voucherRules[bill.type].side === "sales") return;
  notify.warning("New items are sold at their purchase price until you set their sale price.", { duration: 10_000 });
}

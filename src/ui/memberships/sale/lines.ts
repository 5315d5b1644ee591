import { buildPlanLine } from "#shared/gst/voucherLine.ts";
import { isRecurring } from "#shared/memberships/soldTerms.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import type { PackageItem } from "#ui/catalogue/index.ts";
import {
  type BillRules,
  changedTerms,
  type GivenTerms,
  givenDiscountOf,
  type LineChange,
  NO_DISCOUNT,
  nextLineKey,
  ruledTerms,
} from "#ui/vouchers/index.ts";
import type { ItemType } from "../packages/itemKinds.ts";
import { planDiscount } from "./priceList.ts";
import type { Sale, SaleLine } from "./sale.ts";

type LineTerms = Parameters<typeof buildPlanLine>[0] &
  Pick<SaleLine, "key" | "sub_type" | "followsPriceList" | "hasTypedQuantity"> &
  GivenTerms;

export function buildLine(terms: LineTerms, sale: Sale, rules: BillRules): SaleLine {
  const { key, sub_type, followsPriceList, hasTypedQuantity } = terms;
  const { item, options, given } = ruledTerms(terms, sale.place_of_supply, rules);
  // What a changed group leaves of a discount in money may end within a paisa.
  const item_discount_amount = toFixed2(item.item_discount_amount);
  const line = buildPlanLine({ ...item, item_discount_amount }, options);
  return { ...line, key, sub_type, followsPriceList, hasTypedQuantity, ...given };
}

/** A discount or cess that a line brings along shows its columns. */
export function withLines(sale: Sale, lines: SaleLine[]): Sale {
  return {
    ...sale,
    lines,
    discounts: lines.some((line) => line.item_discount > 0 || line.item_discount_amount > 0) ? "on" : sale.discounts,
    cessEnabled: sale.cessEnabled || lines.some((line) => line.cess_rate > 0),
  };
}

/** Works out every filled line again, under the terms that `change` gives it. */
function rebuildLines(sale: Sale, rules: BillRules, change: (line: SaleLine) => Partial<LineTerms> | null): Sale {
  const lines = sale.lines.map((line) => {
    const terms = line.product_id ? change(line) : null;
    return terms ? buildLine({ ...line, ...terms }, sale, rules) : line;
  });
  return withLines(sale, lines);
}

function emptyPlanLine(key: number, sub_type: ItemType): SaleLine {
  return { ...buildPlanLine({ quantity: 1, tax_code: "GST_NONE" }), key, sub_type, followsPriceList: false };
}

const replaceLine = (sale: Sale, next: SaleLine) =>
  withLines(
    sale,
    sale.lines.map((line) => (line.key === next.key ? next : line)),
  );

/** Another package starts the cart anew, with one row for its plan. */
export function setPackage(sale: Sale, product_id: number | null): Sale {
  if (product_id === sale.product_id) return sale;
  return { ...sale, product_id, cessEnabled: false, lines: product_id ? [emptyPlanLine(1, "plan")] : [] };
}

export function addEmptyLine(sale: Sale, type: ItemType): Sale {
  return { ...sale, lines: [...sale.lines, emptyPlanLine(nextLineKey(sale), type)] };
}

/** A plan and an add-on are sold to each member of a group unless another number was typed, the setup fee once. */
function quantityFor({ group }: Sale, { sub_type, quantity, hasTypedQuantity }: SaleLine): number {
  if (hasTypedQuantity) return quantity;
  return (sub_type !== "setup_fee" && group?.length) || 1;
}

/** Whether an item of the package would be charged again at each renewal. One that was sold keeps its terms. */
export const recursOn = (stored: NonNullable<Sale["stored"]>, type: ItemType, item: PackageItem) =>
  isRecurring({ type, product_id: item.id }, { [item.id]: item, ...stored.soldTerms });

/** Puts an item of the package in a row, or empties the row. A plan gets the discount of the price lists. */
export function setLineItem(sale: Sale, row: SaleLine, item: PackageItem | null, rules: BillRules): Sale {
  const { key, sub_type, hasTypedQuantity } = row;
  if (!item) return replaceLine(sale, emptyPlanLine(key, sub_type));
  const followsPriceList = sub_type === "plan";
  const terms: LineTerms = {
    key,
    sub_type,
    followsPriceList,
    product_id: item.id,
    product_name: item.name,
    product_code: item.code,
    item_price: item.sale_price,
    is_tax_included: item.is_tax_included,
    tax_code: item.tax_code,
    unit: item.unit,
    quantity: quantityFor(sale, row),
    hasTypedQuantity,
    givenDiscount: followsPriceList ? planDiscount(sale, item.id, rules.priceListItems) : 0,
  };
  return replaceLine(sale, buildLine(terms, sale, rules));
}

/** Sets one field of a line and works out its figures again. */
export function changeLine(sale: Sale, key: number, change: LineChange, rules: BillRules): Sale {
  // An emptied field is about to get its number, or the usual one again.
  const typed = "quantity" in change && { hasTypedQuantity: toNumber(change.quantity) > 0 };
  return rebuildLines(sale, rules, (line) =>
    line.key === key ? { ...changedTerms(line, change, rules), ...typed } : null,
  );
}

/**
 * Switching discounts off takes them off every line, and no price list brings them back until they are switched on again.
 * Without a discount there is nothing to decline.
 */
export function switchDiscounts(sale: Sale, isOn: boolean, rules: BillRules): Sale {
  if (isOn) return applyRules({ ...sale, discounts: "on" }, rules);
  const off: Sale = { ...sale, discounts: "off", future_discount: undefined };
  if (!sale.lines.some((line) => givenDiscountOf(line).value > 0)) return off;
  return rebuildLines({ ...off, discounts: "declined" }, rules, ({ sub_type }) => ({
    ...NO_DISCOUNT,
    followsPriceList: sub_type === "plan",
  }));
}

/** Brings the quantities in step with the group. A discount in money grows with them. */
export function applyGroupSize(sale: Sale, rules: BillRules): Sale {
  return rebuildLines(sale, rules, (line) => {
    const quantity = quantityFor(sale, line);
    if (quantity === line.quantity) return null;
    const { type, value } = givenDiscountOf(line);
    const grows = type === "amount" && line.quantity > 0;
    return { quantity, givenDiscount: grows ? (value * quantity) / line.quantity : value };
  });
}

/** Brings the lines in step with the place of supply, the start date and the business's rules. */
export function applyRules(sale: Sale, rules: BillRules): Sale {
  return rebuildLines(sale, rules, ({ followsPriceList, product_id }) =>
    followsPriceList && product_id ? { givenDiscount: planDiscount(sale, product_id, rules.priceListItems) } : {},
  );
}

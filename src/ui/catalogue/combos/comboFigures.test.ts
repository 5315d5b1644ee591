/*
 * Checks the pure functions behind the combo pages: the derived tax, the item text, and the sales
 * figures. The fixtures are cast from partial records and hold just the fields these cases use.
 */
import { expect, test } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import type { Combo } from "#shared/records/combos.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { type ComboTransaction, comboStats, componentsOf, componentsText } from "./comboFigures.ts";
import { type ComboFormValues, comboTax, itemRow, toFormValues } from "./comboForm.ts";

const tea = { id: 1, name: "Tea", code: "T1", sale_price: 50 } as ProductGraph;
/**
 * Product 9 is missing from the map below, so it stands for a deleted component.
 */
const combo_items = [
  { component_product_id: 1, quantity: 2 },
  { component_product_id: 9, quantity: 1 },
];
const components = componentsOf({ combo_items } as Combo, new Map([[1, tea]]));

const sale = (voucher_date: string, totalQty: number) =>
  ({ voucher_date, totalQty, salesAmount: totalQty * 106.2, profit: totalQty * 29.8 }) as ComboTransaction;

test("a combo bears the tax of its goods that bear the most, until another is chosen", () => {
  const goods = new Map([
    [1, { tax_code: "GST_5" }],
    [2, { tax_code: "GST_18" }],
    [3, { tax_code: null }],
  ]);
  const withGoods = (...ids: number[]) => ({ items: ids.map((id) => itemRow(id)) });
  // Applies the changes to the opened values, as the form does while it is edited.
  const taxOf = (opened: ComboFormValues, changes: Partial<ComboFormValues>) =>
    comboTax({ ...opened, ...changes }, opened, goods, taxes);
  const fresh = toFormValues();
  const stored = (tax_code: string) => ({ ...fresh, ...withGoods(1), tax_code });
  // With goods 1 and 2 the highest tax is GST_18. The stored GST_5 matched its only item, so it
  // follows to GST_18; the stored GST_12 did not match, so it counts as chosen and stays.
  expect([
    taxOf(fresh, {}),
    taxOf(fresh, withGoods(3)),
    taxOf(fresh, withGoods(1, 2, 3)),
    taxOf(fresh, { ...withGoods(1, 2), tax_code: "GST_5" }),
    taxOf(stored("GST_5"), withGoods(1, 2)),
    taxOf(stored("GST_12"), withGoods(1, 2)),
  ]).toEqual(["", "GST_NONE", "GST_18", "GST_5", "GST_18", "GST_12"]);
});

test("a deleted component shows its id", () => {
  expect(componentsText(components)).toBe("Tea [T1] x2, #9 x1");
});

// Both end days count: 1 to 3 March is three days, so 6 units give 2 per day. The later sale comes
// first, so the result can't depend on date order.
test.each([
  [[], { lifetimeSales: 0, unitsSold: 0, profit: 0, unitsPerDay: 0 }],
  [[sale("2025-03-01", 2)], { lifetimeSales: 1, unitsSold: 2, profit: 59.6, unitsPerDay: 2 }],
  [[sale("2025-03-03", 5), sale("2025-03-01", 1)], { lifetimeSales: 2, unitsSold: 6, profit: 178.8, unitsPerDay: 2 }],
])("profit and pace of %j", (transactions, stats) => {
  expect(comboStats(transactions)).toEqual(stats);
});

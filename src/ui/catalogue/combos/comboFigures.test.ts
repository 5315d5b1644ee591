import { expect, test } from "vitest";
import type { Combo } from "#shared/records/combos.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { type ComboTransaction, comboStats, componentsOf, componentsText } from "./comboFigures.ts";

const tea = { id: 1, name: "Tea", code: "T1", sale_price: 50 } as ProductGraph;
const combo_items = [
  { component_product_id: 1, quantity: 2 },
  { component_product_id: 9, quantity: 1 },
];
const components = componentsOf({ combo_items } as Combo, new Map([[1, tea]]));

const sale = (voucher_date: string, totalQty: number) =>
  ({ voucher_date, totalQty, salesAmount: totalQty * 106.2, profit: totalQty * 29.8 }) as ComboTransaction;

test("a deleted component shows its id", () => {
  expect(componentsText(components)).toBe("Tea [T1] x2, #9 x1");
});

test.each([
  [[], { lifetimeSales: 0, unitsSold: 0, profit: 0, unitsPerDay: 0 }],
  [[sale("2025-03-01", 2)], { lifetimeSales: 1, unitsSold: 2, profit: 59.6, unitsPerDay: 2 }],
  [[sale("2025-03-03", 5), sale("2025-03-01", 1)], { lifetimeSales: 2, unitsSold: 6, profit: 178.8, unitsPerDay: 2 }],
])("profit and pace of %j", (transactions, stats) => {
  expect(comboStats(transactions)).toEqual(stats);
});

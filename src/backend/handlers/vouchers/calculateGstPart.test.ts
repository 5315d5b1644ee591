/*
 * Tests the cart's GST arithmetic with worked figures: splitting tax out of an amount, pricing
 * cart and plan lines, adding them up, and the texts shown for a tax code.
 */
import { expect, test } from "vitest";
import { taxes } from "#shared/gst/taxes.ts";
import {
  calculateGstParts,
  calculateSalesPriceWithTax,
  calculateTotals,
  formatAmount,
  getTaxLabel,
  getTaxRate,
  processCartItem,
  processSubscriptionCartItem,
} from "./calculateGstPart.ts";

test("tax and cess come out of an amount that includes them; an untaxed amount has no parts", () => {
  const parts = (taxCode: string) => calculateGstParts(taxes, { taxCode, netTaxableAmount: 1400, isTaxIncluded: true });
  const near = (figure: number) => expect.closeTo(figure);
  // At 28% and 12% cess, 1400 is 1.4 times the taxable 1000. Half of the 280 GST is cgst, and the
  // cess is 120.
  expect(parts("GST_28_CESS_12")).toMatchObject({ taxable_value: near(1000), cgst: near(140), cess: near(120) });
  expect(new Set(Object.values(parts("GST_EXEMPT")))).toEqual(new Set([0]));
});

test("a line keeps its decimals and is taxed at its own rate, listed or not", () => {
  const lines = [
    processCartItem({ item_price: 99.5, quantity: 1.5, tax_percentage: "18" }, false, { id: 1 }),
    processCartItem({ item_price: 100, discount_percentage: 12.5, tax_percentage: 40 }, true, { id: 2 }),
    processSubscriptionCartItem({ sales_price: 118, tax_percentage: 18 }, true, { is_tax_included: 1 }),
  ];
  // The first line is 99.5 × 1.5 = 149.25, plus 26.865 tax. The second is 100 less 12.5, plus 40%
  // of 87.5. The third already holds its tax: 118 is 100 plus 9 and 9.
  expect(lines).toMatchObject([
    { item_price: 99.5, quantity: 1.5, tax_code: "GST_18", igst: 26.87, net_total: 176.12 },
    { quantity: 1, item_discount: 12.5, tax_total: 35, net_total: 122.5 },
    { type: "plan", cgst: 9, net_total: 118 },
  ]);
  // The grand total adds the rounded lines: 176.12 + 122.5 + 118.
  expect(calculateTotals(lines)).toMatchObject({ discount: 12.5, total_discount: 12.5, grand_total: 416.62 });
});

test("prices and texts of a code", () => {
  expect([0, 1].map((flag) => calculateSalesPriceWithTax(taxes, "GST_14_CESS_12", 100, flag))).toEqual([126, 100]);
  expect(["GST_NONE", "GST_0_25", "GST_14_CESS_12"].map((code) => getTaxRate(taxes, code))).toEqual([
    "-",
    "0.25%",
    "26%",
  ]);
  expect([null, "GST_EXEMPT"].map((code) => getTaxLabel(taxes, code))).toEqual(["None", "Exempt"]);
  // In binary, 1.005 times 100 falls just short of 100.5, so it rounds down to 1.
  expect([1.234, 1.005, undefined].map(formatAmount)).toEqual([1.23, 1, null]);
});

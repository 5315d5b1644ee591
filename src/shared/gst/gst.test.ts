/*
 * Checks the arithmetic of bill lines from input to figures: lines built from a cart item, read
 * back from storage or made for a plan, a price taxed without a quantity, and the sums over
 * several lines. Figures that a `toMatchObject` expectation does not name go unchecked.
 */
import { describe, expect, test } from "vitest";
import { calculateTaxFromTaxable } from "./lineTax.ts";
import { sumVoucherTotals } from "./totals.ts";
import {
  buildPlanLine,
  buildVoucherLine,
  type CartItem,
  type LineOptions,
  normalizeVoucherLine,
  type VoucherLine,
} from "./voucherLine.ts";

/**
 * `rest` is spread last, so a case can add terms or replace one of the three basics.
 */
const item = (item_price: number, quantity: number, tax_code: string, rest: CartItem = {}): CartItem => ({
  item_price,
  quantity,
  tax_code,
  ...rest,
});

describe("a voucher line", () => {
  // The first row, traced: 1180 × 2 = 2360, less 10% (236), leaves 2124 with tax inside; 2124 /
  // 1.18 = 1800 taxable, and the 324 of GST halves into 162 and 162.
  test.each<[string, CartItem, LineOptions, Partial<VoucherLine>]>([
    [
      "tax included, percent discount",
      item(1180, 2, "GST_18", { is_tax_included: "1", item_discount: 10 }),
      {},
      { subtotal: 2360, item_discount_amount: 236, taxable_value: 1800, cgst: 162, sgst: 162, grand_total: 2124 },
    ],
    [
      "amount discount between states",
      item(500, 3, "GST_12", { item_discount_amount: 150 }),
      { isSameState: false, discountType: "amount" },
      { item_discount: 10, taxable_value: 1350, igst: 162, cgst: 0, sgst: 0, net_total: 1512 },
    ],
    [
      "its own cess",
      item(1000, 1, "GST_28", { cess_rate: 12 }),
      {},
      { tax_total: 280, cess: 120, net_tax: 400, net_total: 1400 },
    ],
    ["the code's cess", item(1000, 1, "GST_28_CESS_12"), {}, { cess_rate: 12, cess: 120, net_total: 1400 }],
    ["cess switched off", item(1000, 1, "GST_28_CESS_12", { cess_rate: 0 }), {}, { cess: 0, net_total: 1280 }],
    [
      "cess inside the price",
      item(1400, 1, "GST_28_CESS_12", { is_tax_included: true }),
      {},
      { taxable_value: 1000, tax_total: 280, cess: 120, net_total: 1400 },
    ],
    ["exempt", item(250, 4, "GST_EXEMPT"), {}, { taxable_value: 1000, tax_total: 0, cgst: 0, net_total: 1000 }],
    [
      "rounding",
      item(99.99, 3, "GST_18", { is_tax_included: 1 }),
      {},
      { subtotal: 99.99 * 3, taxable_value: 254.21, tax_total: 45.76, cgst: 22.88, net_total: 299.97 },
    ],
    ["halves rounded apart", item(1, 1, "GST_5"), {}, { cgst: 0.03, sgst: 0.03, tax_total: 0.05, net_total: 1.05 }],
    [
      "an amount as a percent",
      item(99.99, 3, "GST_18", { item_discount_amount: 100, discount_type: "amount" }),
      {},
      { item_discount: 33.34, taxable_value: 199.97, tax_total: 35.99, cgst: 18, net_total: 235.96 },
    ],
    ["more than all off", item(50, 1, "GST_5", { item_discount: 150 }), {}, { item_discount: 100, net_total: 0 }],
    ["an unknown code", item(100, 1, "GST_40", { cess_rate: 1 }), {}, { tax_total: 0, net_total: 101 }],
    [
      "a code of the business's own list",
      item(100, 1, "GST_40"),
      { taxList: [{ code: "GST_40", label: "GST @ 40%", rate: 40, cess_rate: null }] },
      { tax_rate: 40, net_total: 140 },
    ],
  ])("%s", (_name, cartItem, options, figures) => {
    // Named figures must match exactly. The rounding row gives its `subtotal` as a product because
    // `lineValue` leaves a price of two decimals unrounded.
    expect(buildVoucherLine(cartItem, options)).toMatchObject(figures);
  });

  test("read back from a saved voucher, it keeps its stored figures", () => {
    // No subtotal is stored, so 100 × 2 stands in. Worked out afresh, 18% would give 36 of tax and
    // a total of 236.
    const stored = { ...item(100, 2, "GST_18"), tax_total: 24, cess: 5, net_total: 229 };
    expect(normalizeVoucherLine(stored)).toMatchObject({ subtotal: 200, net_tax: 24, net_total: 229 });
  });

  test("of a plan, it takes its product's name", () => {
    const line = buildPlanLine({ ...item(1000, 2, "GST_18"), product: { name: "Gold" }, code: "G1" });
    expect(line).toMatchObject({ product_name: "Gold", code: "G1", net_taxable_amount: 2000, grand_total: 2360 });
  });
});

test("a price without a quantity is discounted on its taxable value, and bears IGST by default", () => {
  // 1180 / 1.18 = 1000, less 100 is 900, and 18% of that is 162. The default `rate` reads the
  // discount as money here; only `percentage` means a percent.
  const tax = calculateTaxFromTaxable({
    taxCode: "GST_18",
    netTaxableAmount: 1180,
    isTaxIncluded: true,
    cartItem: { item_discount_amount: 100 },
  });
  expect(tax).toMatchObject({ taxable_value: 900, igst: 162, cgst: 0, net_total: 1062 });
});

test("totals add the lines up and name the largest whole discount", () => {
  // The first line is 175 + 8.75, the second 200 + 36. The discount of 12.5 is cut to 12, not
  // rounded to 13.
  const lines = [item(200, 1, "GST_5", { item_discount: 12.5 }), item(100, 2, "GST_18")];
  expect(sumVoucherTotals(lines.map((line) => buildVoucherLine(line)))).toMatchObject({
    total_quantity: 3,
    discount: 12,
    discount_amount: 25,
    tax_total: 44.75,
    grand_total: 419.75,
  });
  // With no lines every sum, and the largest discount too, stays at its starting 0.
  expect(new Set(Object.values(sumVoucherTotals([])))).toEqual(new Set([0]));
});

/*
 * Checks that the rows of amounts on a membership's bill add up to its grand total when a group
 * discount and a round-off apply.
 */
import { expect, test } from "vitest";
import { sumMoney } from "#shared/values/money.ts";
import { sampleSettings, sampleVoucher } from "#testing/invoices/samples.ts";
import { buildInvoice } from "../../model/buildInvoice.ts";
import { chargedTaxes } from "../../model/rows.ts";
import { type AmountRow, closingRows, rowsFromTaxable } from "./amountRows.ts";
import { membershipLayouts } from "./layouts.ts";

/**
 * Rows marked as included are skipped, since adding them would count their amounts twice.
 */
const sumOf = (rows: AmountRow[]) =>
  sumMoney(rows.filter(([label]) => !label.endsWith("(included)")).map(([, amount]) => amount));

test("the rows of a group's rounded bill lead to its total, from the lines and from the taxable value", () => {
  const sale = sampleVoucher(3);
  const lines = sumMoney((sale.items ?? []).map((item) => item.net_total));
  // The total is the sum of the lines less 146.00, which the two closing rows must explain: 0.30
  // and 145.70.
  const grand_total = sumMoney([lines, -0.3, -145.7]);
  const voucher = { ...sale, charges: [], member_discount: 0, roundoff: -0.3, groupDiscount: 145.7, grand_total };
  const invoice = buildInvoice({ voucher, settings: sampleSettings });

  expect(closingRows(invoice)).toEqual([
    ["Round Off", -0.3],
    ["Group Discount", -145.7],
  ]);
  expect(sumOf(rowsFromTaxable({ invoice, layout: membershipLayouts[0], taxes: chargedTaxes(invoice) }))).toBe(
    grand_total,
  );
});

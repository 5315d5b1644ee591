/*
 * Defines the sales summary by HSN code, item and voucher type. Each amount passes through
 * `signed`, which multiplies it by the turnover factor of the line's voucher type before a column
 * shows it. The screen and the CSV use the same columns in a different order.
 */
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";
import { periodTexts } from "../frame/csv.ts";
import { reportScreen } from "../frame/ReportScreen.tsx";
import { rowsFrom } from "../frame/report.ts";
import { hsnWiseSaleSummary } from "../slices.ts";

type Line = ApiData<"getHSNWiseSaleSummary">[number];

const { itemName, money, hsn, quantity, voucherType } = columnsOf<Line>();

/** Returns and credit notes are negative, so that a column nets them against the sales. */
const signed =
  (field: "quantity" | "amount" | "taxable_value" | "igst" | "cgst" | "sgst" | "cess" | "tax_total") => (line: Line) =>
    voucherRules[line.voucher_type].turnover * line[field];

/**
 * The columns are kept in three pieces because the voucher type stands between item and amounts on
 * screen but comes last in the CSV.
 */
const item = [hsn("HSN Code", "hsn", { csvHeader: "HSN CODE." }), itemName("ITEM NAME", "product_name")];
const type = voucherType("VOUCHER TYPE", "voucher_type");
/**
 * A column that skipped `signed` would add returns to the sales: with a turnover factor of -1, a
 * returned quantity of 3 has to appear as -3.
 */
const amounts = [
  quantity("QTY", signed("quantity"), { csvHeader: "TOTAL QTY" }),
  money("Total Value", signed("amount"), { csvHeader: "TOTAL VALUE", write: written.twoDecimals }),
  money("TAXABLE VALUE", signed("taxable_value"), { write: written.twoDecimals }),
  money("IGST", signed("igst")),
  money("CGST", signed("cgst")),
  money("SGST", signed("sgst")),
  money("cess", signed("cess"), { csvHeader: "CESS" }),
  money("TOTAL TAX AMOUNT", signed("tax_total"), { write: written.twoDecimals }),
];

export default reportScreen({
  title: "HSN wise sales summary",
  ...rowsFrom(hsnWiseSaleSummary),
  columns: [...item, type, ...amounts],
  empty: "No HSN Wise Sales Summary found.",
  csv: { baseName: "HSN_wise_sale_summary", filterTexts: periodTexts, columns: [...item, ...amounts, type] },
});

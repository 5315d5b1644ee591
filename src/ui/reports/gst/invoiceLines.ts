/*
 * Holds the one list of columns for line-by-line registers, so that sales and purchases look alike
 * on screen and in the CSV.
 */
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";

/**
 * Without sale_price in the type, rows that lack it fit too. The price is worked out instead: 500
 * taxable for 4 units gives 125, and a quantity of zero gives 0 rather than a division by zero.
 */
type InvoiceLine = Omit<ApiData<"getGSTSalesReport">[number], "sale_price">;

const { text, itemName, date, money, tax, hsn, quantity } = columnsOf<InvoiceLine>();

/** What one unit was billed at, before tax. */
const unitPrice = (line: InvoiceLine) => (line.quantity ? line.taxable_value / line.quantity : 0);

/** The columns of the sales and the purchase register. */
export const invoiceLineColumns = [
  date("DATE", "voucher_date"),
  text("invoice NO.", "voucher_number", { csvHeader: "INVOICE NO." }),
  text("PARTY NAME", "partyName"),
  text("GSTIN", "gstin"),
  itemName("ITEM NAME", "product_name"),
  hsn("HSN Code", "hsn", { csvHeader: "HSN CODE." }),
  quantity("QTY", "quantity", { unit: "unit" }),
  money("PRICE/UNIT", unitPrice, { csvHeader: "PRICE", write: written.twoDecimals }),
  tax("SGST", "sgst"),
  tax("CGST", "cgst"),
  tax("IGST", "igst"),
  money("AMOUNT", "amount", { write: written.twoDecimals }),
];

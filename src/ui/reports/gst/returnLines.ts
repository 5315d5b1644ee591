/*
 * Supplies the columns for reports that list GST return lines. The leading ones sit in the named
 * object `lineHead`, so a report can pick one out and exchange it, and are then spread into the
 * full list. Object.values keeps the order in which they are written, so moving a property of
 * `lineHead` moves its column in the reports using the list.
 */
import { stateName } from "#shared/gst/states.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { columnsOf, written } from "../frame/columns.tsx";

export type ReturnLine = ApiData<"getGSTR1SalesReport">[number];

const { text, date, money, rate } = columnsOf<ReturnLine>();

/** Whose line it is, and of which voucher. */
export const lineHead = {
  gstin: text("gstin", "gstin", { csvHeader: "GSTIN" }),
  party: text("CUSTOMER NAME", "partyName"),
  stateCode: text("STATE CODE", "place_of_supply"),
  state: text("STATE NAME", (line) => stateName(line.place_of_supply)),
  number: text("Invoice No", "invNo", { csvHeader: "INVOICE NO." }),
  date: date("INVOICE DATE", "date"),
};

/** The columns that GSTR-1 and GSTR-2 share. */
export const returnLineColumns = [
  ...Object.values(lineHead),
  money("INVOICE VALUE", "amount", { write: written.twoDecimals }),
  rate("TOTAL TAX %", "taxRate"),
  money("TAXABLE VALUE", "taxable_value", { write: written.twoDecimals }),
  money("SGST", "sgst"),
  money("CGST", "cgst"),
  money("IGST", "igst"),
  money("cess", "cess", { csvHeader: "CESS" }),
  money("TOTAL TAX", "taxTotal", { csvHeader: "TOTAL TAX AMOUNT", write: written.twoDecimals }),
];

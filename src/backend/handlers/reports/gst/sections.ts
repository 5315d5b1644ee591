/** The five GSTR-1 sections that list lines. Every taxed line of a sale that has a value is in exactly one of them. */
import type { Knex } from "knex";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { Gstr1InvoiceLine, Gstr1Line, Gstr1NoteLine } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { salesTypes, signed, voucherFields } from "../../frame/queries/sources.ts";
import { type Columns, money, number, sql, text } from "../../frame/queries/sql.ts";
import { periodReport } from "../periodReport.ts";
import {
  gstin,
  gstLines,
  hasGstinSince,
  isRegistered,
  isUntaxed,
  lineAmounts,
  listLines,
  noteTypes,
  placeOfSupply,
  taxRate,
} from "./gstLines.ts";

/** Inter-state vouchers to unregistered parties above this value are filed one by one. */
const B2CL_LIMIT = 250_000;

/**
 * The SQL below produces these same words and compares them with the chosen one, so a renamed word
 * must change in both places, or its section comes back empty.
 */
type Buyer = "registered" | "large consumer" | "small consumer";

/**
 * Returns the `read` function of a report. The sections stay apart because they share one
 * expression for the buyer and differ in the types and the buyer they ask for.
 */
function section<Fields extends Columns>(types: VoucherType[], buyer: Buyer, fields: Fields) {
  return async (db: Knex, days: DayRange | null) => {
    const { state, isInterState } = await placeOfSupply(db);
    // The test looks at the whole voucher's total with tax, not at a line, and a total of exactly
    // 250,000 is not yet large.
    const isLarge = `${isInterState} and ${voucherFields.total} > ${B2CL_LIMIT}`;
    // The order of the cases matters: a registered buyer is taken out first, whatever the value
    // and the state. S3, at 336,000 to an unregistered buyer in another state, passes on to the
    // second case.
    const buyerOfVoucher = `case when ${isRegistered} then 'registered'
      when ${isLarge} then 'large consumer' else 'small consumer' end`;
    // Untaxed lines are left to the report on exempt supplies, so S1 appears with pens and ink but
    // without its rice.
    const query = gstLines(db, types, days)
      .whereRaw(`${buyerOfVoucher} = ? and not ${isUntaxed}`, [buyer])
      .whereRaw("i.taxable_value <> 0");
    // Few vouchers are large, and this test drops the others before their lines and parties are read.
    if (buyer === "large consumer") query.whereRaw(isLarge);
    return listLines(query, {
      voucherId: voucherFields.id,
      is_sample_data: number("v.is_sample_data"),
      gstin,
      has_gstin_since: hasGstinSince,
      partyName: voucherFields.partyName,
      place_of_supply: state,
      sply_ty: sql<Gstr1Line["sply_ty"]>(`iif(${isInterState}, 'INTER', 'INTRA')`),
      itemName: text("i.product_name"),
      taxRate,
      ...fields,
    });
  };
}

/**
 * The sign matters in B2CS, where returns stand among the invoices: R1 is listed as -118, with a
 * taxable value of -100.
 */
const invoiceFields = {
  invNo: voucherFields.number,
  invDate: voucherFields.date,
  invType: voucherFields.type,
  invoiceValue: money(signed("v.grand_total")),
  supply_type: text("v.supply_type"),
  ...lineAmounts(signed),
};

/**
 * Note sections hold nothing but notes, so the amounts stay positive, as in C1's 236.
 */
const noteFields = {
  noteNo: voucherFields.number,
  noteDate: voucherFields.date,
  noteType: voucherFields.type,
  noteValue: voucherFields.total,
  supplyType: text("v.supply_type"),
  ...lineAmounts(),
};

export const getB2BSalesReport = periodReport<(Gstr1InvoiceLine & { rate: number })[]>({
  success: "Successfully B2B sales report",
  failure: "Error while fetching B2B sales report",
  read: section(["sales_invoice"], "registered", { ...invoiceFields, rate: money("c.sale_price") }),
});

export const getB2CLSalesReport = periodReport<Gstr1InvoiceLine[]>({
  success: "Successfully B2CL sales report",
  failure: "Error while fetching B2CL sales report",
  read: section(["sales_invoice"], "large consumer", invoiceFields),
});

/**
 * The one section that takes all of `salesTypes`: notes to small consumers are set off here, while
 * the others go to the two note sections.
 */
export const getB2CSSalesReport = periodReport<Gstr1InvoiceLine[]>({
  success: "Successfully B2CS sales report",
  failure: "Error while fetching B2CS sales report",
  read: section(salesTypes, "small consumer", invoiceFields),
});

export const getCDNRSalesReport = periodReport<Gstr1NoteLine[]>({
  success: "Successfully CDNR sales report",
  failure: "Error while fetching CDNR sales report",
  read: section(noteTypes, "registered", noteFields),
});

/**
 * A note counts as large by its own total, not by that of the bill it belongs to.
 */
export const getCDNURSalesReport = periodReport<Gstr1NoteLine[]>({
  success: "Successfully CDNUR sales report",
  failure: "Error while fetching CDNUR sales report",
  read: section(noteTypes, "large consumer", noteFields),
});

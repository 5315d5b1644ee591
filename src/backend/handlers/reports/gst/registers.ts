/** The GST registers: one row for each line, with its amounts as they were billed. */
import Joi from "joi";
import { type VoucherType, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { lineQuantity, salesTypes, voucherFields } from "../../frame/queries/sources.ts";
import { type Columns, money, number, text } from "../../frame/queries/sql.ts";
import { periodReport, type ReportTexts } from "../periodReport.ts";
import { gstin, gstLines, hsn, lineAmounts, listLines, placeOfSupply, taxRate } from "./gstLines.ts";

/**
 * `lineAmounts` is called without a sign, so a return stands here with positive amounts: R1 is
 * listed with 118 and a tax of 18.
 */
const lineFields = { voucherId: voucherFields.id, hsn, ...lineAmounts() };

/**
 * The caller picks one voucher type per request, and a type outside `voucherTypes` does not pass
 * the filter. The two registers made from this differ only in their texts, so a change here
 * reaches both.
 */
function registerOfChosenType(texts: ReportTexts) {
  return periodReport({
    ...texts,
    filters: {
      reportType: Joi.string()
        .valid(...voucherTypes)
        .required(),
    },
    // Asynchronous because the business's own state must be read first: it fills in the place of
    // supply of vouchers that have none, or 0.
    read: async (db, days, { reportType }: { reportType: VoucherType }) =>
      listLines(gstLines(db, [reportType], days), {
        ...lineFields,
        gstin,
        partyName: voucherFields.partyName,
        place_of_supply: (await placeOfSupply(db)).state,
        invNo: voucherFields.number,
        date: voucherFields.date,
        itemName: text("i.product_name"),
        amount: money("i.grand_total"),
        taxTotal: money("i.tax_total"),
        taxRate,
      }),
  });
}

export const getGSTR1SalesReport = registerOfChosenType({
  success: "Successfully GSTR-1 Purchase report",
  failure: "Error while fetching GSTR-1 purchase report",
});

export const getGSTR2PurchaseReport = registerOfChosenType({
  success: "Successfully GSTR-2 Purchase report",
  failure: "Error while fetching GSTR-2 purchase report",
});

/**
 * For registers whose voucher types are fixed, so that the request chooses only the days.
 */
function register<Fields extends Columns>(types: VoucherType[], fields: Fields, texts: ReportTexts) {
  return periodReport({
    ...texts,
    // `fields` is spread last, so a register can replace a shared column by naming it again.
    read: (db, days) =>
      listLines(gstLines(db, types, days), { ...lineFields, product_name: text("i.product_name"), ...fields }),
  });
}

/**
 * The amount is the line's total with tax: pens with a taxable value of 1000 show 1180.
 */
const invoiceFields = {
  gstin,
  partyName: voucherFields.partyName,
  voucher_number: voucherFields.number,
  voucher_date: voucherFields.date,
  unit: text("i.unit"),
  amount: money("i.grand_total"),
};

export const getGSTSalesReport = register(
  ["sales_invoice"],
  { ...invoiceFields, sale_price: money("c.sale_price") },
  { success: "Successfully GST Sales report", failure: "Error while fetching GST Sales report" },
);

/**
 * The cost price is read from `c`, the catalogue, and so is not necessarily the price on the bill.
 */
export const getGSTPurchaseReport = register(
  ["purchase_invoice"],
  { ...invoiceFields, cost_price: money("c.cost_price") },
  {
    success: "Successfully GST Purchase report",
    failure: "Error while fetching  GST purchase report",
    announce: "gst purchase report hitted",
  },
);

/**
 * `quantity` here replaces the one from `lineFields`. For the credit note C1, which moves no
 * goods, it gives 0 beside an amount of 236.
 */
export const getHSNWiseSaleSummary = register(
  salesTypes,
  {
    voucher_type: voucherFields.type,
    quantity: number(lineQuantity),
    amount: money("i.grand_total"),
    tax_total: money("i.tax_total"),
  },
  { success: "Successfully HSN Wise  Sale Summary", failure: "Error while fetching HSN Wise  Sale Summary" },
);

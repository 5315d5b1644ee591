/** The seven sections of GSTR-1, laid out as the GST portal has them. */

import { stateName } from "#shared/gst/states.ts";
import type {
  Gstr1ExemptSupplies,
  Gstr1HsnRow,
  Gstr1InvoiceLine,
  Gstr1Line,
  Gstr1NoteLine,
} from "#shared/records/index.ts";
import { translate } from "#ui/i18n/index.ts";
import { columnsOf, written } from "../../frame/columns.tsx";
import { periodTexts } from "../../frame/csv.ts";
import { type Choice, type Figure, readerOf, rowsFrom, type Sheet } from "../../frame/report.ts";
import { totalOf } from "../../frame/totals.ts";
import { useSheet } from "../../frame/useSheet.tsx";
import * as slices from "../../slices.ts";
import { exemptTotals } from "./exemptSupplies.ts";

/**
 * The base name is the same for all sections, so the "View" text is what tells their exports
 * apart.
 */
export const gstr1Csv = (view: string) => ({
  baseName: "GSTR-1_sales_report",
  filterTexts: (choice: Choice) => [`View: ${view}`, ...periodTexts(choice)],
});

/**
 * Completes a definition into a sheet and pairs it with a hook bound to that sheet. The title also
 * becomes the "View" text of the CSV, so renaming a section changes its export. The returned
 * `useSheet` is a React hook and must be called under the rules for hooks.
 */
function section<Data, Row>(definition: Omit<Sheet<Data, Row>, "csv">) {
  // The definition is spread first, so the page size and CSV settings given here win over it.
  const sheet: Sheet<Data, Row> = { ...definition, pageSize: 30, csv: gstr1Csv(definition.title) };
  return { sheet, useSheet: (choice: Choice) => useSheet(sheet, choice) };
}

/** One line of each voucher, whose number and value all its lines repeat. */
const vouchersOf = <Line extends Gstr1Line>(lines: Line[]) => [
  ...new Map(lines.map((line) => [line.voucherId, line])).values(),
];

/**
 * Counts distinct buyers, not lines. Upper case keeps one GSTIN typed in two ways from counting
 * twice, in step with `ctinOf` in the JSON export.
 */
const recipients: Figure<Gstr1Line[]> = {
  label: "Number of Recipients:",
  value: (lines) => new Set(lines.map((line) => line.gstin?.toUpperCase())).size,
  isPlain: true,
};
/**
 * Has no label of its own, so that invoices and notes can share the count under different labels.
 */
const voucherCount = { value: (lines: Gstr1Line[]) => vouchersOf(lines).length, isPlain: true };
const invoiceCount = { label: "Number of Invoices:", ...voucherCount };
/**
 * Taxable value and cess belong to the single line, so they are summed over all lines, unlike the
 * voucher values below.
 */
const lineTotals: Figure<Gstr1Line[]>[] = [
  { label: "Total Taxable Value:", value: (lines) => totalOf(lines, "taxable_value") },
  { label: "Total Cess:", value: (lines) => totalOf(lines, "cess") },
];
/**
 * An invoice value is repeated on each line and must be counted once per voucher. An invoice of
 * 1180 with two lines of 500 taxable adds 1180 to the invoice total, not 2360, and 1000 to the
 * taxable total.
 */
const invoiceTotals: Figure<Gstr1InvoiceLine[]>[] = [
  { label: "Total Invoice Value:", value: (lines) => totalOf(vouchersOf(lines), "invoiceValue") },
  ...lineTotals,
];
/**
 * Follows the same rule as the invoice totals: the note value once per voucher, the rest by line.
 */
const noteTotals: Figure<Gstr1NoteLine[]>[] = [
  { label: "Number of Notes:", ...voucherCount },
  { label: "Total Note Value:", value: (lines) => totalOf(vouchersOf(lines), "noteValue") },
  ...lineTotals,
];

/**
 * Typed on the line that invoices and notes have in common, so the columns built from it fit the
 * sections of both.
 */
const line = columnsOf<Gstr1Line>();
/**
 * Spread over a column or passed as its options, this keeps the heading in place while the cells
 * stay empty. Sorting is off because there is nothing visible to sort by.
 */
const blank = { cell: () => "", sortable: false };
const recipient = [line.text("GSTIN/UIN of Recipient", "gstin"), line.text("Receivers Name", "partyName")];
/**
 * The screen shows the name of the state, while the CSV gets the code itself, or "-" when there is
 * none.
 */
const place = line.text("Place Of Supply", (row) => stateName(row.place_of_supply), {
  csvValue: (row) => row.place_of_supply || "-",
});
const applicableRate = line.rate("Applicable Tax %", "taxRate");
/**
 * `blank` must come last to replace the cell of the rate column; whatever else that column defines
 * is kept. B2CL uses the filled `applicableRate` instead.
 */
const blankRate = { ...applicableRate, ...blank };
const taxable = [line.rate("Rate", "taxRate"), line.money("Taxable Value", "taxable_value")];
const cess = line.money("CESS", "cess");
/**
 * No line carries a value for this column; it only holds its place in the layout.
 */
const ecommerce = line.text("Ecommerce GSTIN", () => null, blank);

const invoice = columnsOf<Gstr1InvoiceLine>();
const invoiceHead = [
  invoice.text("invoice NO.", "invNo", { csvHeader: "Invoice No" }),
  invoice.date("Invoice Date", "invDate"),
  invoice.money("INVOICE VALUE", "invoiceValue", { csvHeader: "Invoice Value" }),
];

const note = columnsOf<Gstr1NoteLine>();
const noteHead = [
  note.text("Note Number", "noteNo"),
  note.date("Note Date", "noteDate"),
  note.voucherType("Note Type", "noteType", { write: written.orDash }),
];
/**
 * Kept apart from `noteHead` because other columns stand between them: the place in CDNUR, the
 * place and the supply type in CDNR.
 */
const noteValue = note.money("Note Value", "noteValue");

/**
 * Derived from the result of `exemptTotals`, so a change to its rows reaches the columns through
 * the type check.
 */
type ExemptRow = ReturnType<typeof exemptTotals>[number];
const exempt = columnsOf<ExemptRow>();
/**
 * Takes the field first and returns the function a figure needs. Figures receive the data as it
 * was read, not the rows of the table, so the supplies must go through `exemptTotals` here as they
 * do in `rowsOf`.
 */
const exemptSum = (field: "nil_amt" | "expt_amt" | "ngsup_amt") => (supplies: Gstr1ExemptSupplies) =>
  totalOf(exemptTotals(supplies), field);

const code = columnsOf<Gstr1HsnRow>();
/** The description of their row. The file is for the accountant, and has it in English. */
const withoutCodeMessage = "Lines without an HSN code";

/**
 * Each section reads the same slice as readGstr1Json, so the tables and the JSON file draw on the
 * same queries. The order of `columns` is the layout of the section, which is why shared pieces
 * such as `recipient` and `taxable` are spread in at their place. EXEMP alone names `useData` and
 * `rowsOf` itself, because its data is an object that must first be turned into rows.
 */
export const sections = {
  B2B: section<Gstr1InvoiceLine[], Gstr1InvoiceLine>({
    title: "B2B",
    ...rowsFrom(slices.b2bSalesReport),
    hint: [{ message: "Details of invoices of Taxable supplies made to other registered taxpayers" }],
    figures: [recipients, invoiceCount, ...invoiceTotals],
    columns: [
      ...recipient,
      ...invoiceHead,
      place,
      blankRate,
      invoice.voucherType("INVOICE TYPE", "invType", { csvHeader: "Invoice Type", write: written.orDash }),
      ...taxable,
      cess,
      ecommerce,
    ],
  }),

  B2CL: section({
    title: "B2CL",
    ...rowsFrom(slices.b2CLSalesReport),
    hint: [
      { message: "Invoices for Taxable outward supplies to consumers where" },
      { message: "a)The place of supply is outside the state where the supplier is registered and" },
      { message: " b)The total invoice value is more that Rs 2,50,000" },
    ],
    figures: [invoiceCount, ...invoiceTotals],
    columns: [...invoiceHead, place, applicableRate, ...taxable, cess, ecommerce],
  }),

  B2CS: section({
    title: "B2CS",
    ...rowsFrom(slices.b2CSSalesReport),
    hint: [
      { message: "Supplies made to consumers and unregistered persons of the following nature" },
      { message: "a) Intra-State: any value" },
      { message: "b) Inter-State: Invoice value Rs 2.5 lakh or less" },
    ],
    figures: invoiceTotals,
    columns: [invoice.text("Type", () => "OE"), place, blankRate, ...taxable, cess, ecommerce],
  }),

  CDNR: section({
    title: "CDNR",
    ...rowsFrom(slices.CDNRSalesReport),
    hint: [
      { message: "Credit/ Debit Notes issued to the registered taxpayers during the tax period." },
      {
        message:
          "Debit or credit note issued against invoice will be reported here against original invoice, hence fill the details of original invoice also which was furnished in B2B,B2CL section of earlier/current period tax period.",
      },
    ],
    figures: [recipients, ...noteTotals],
    columns: [
      ...recipient,
      ...noteHead,
      place,
      note.text("Note Supply Type", "supplyType"),
      noteValue,
      blankRate,
      ...taxable,
      line.money("Cess Amount", "cess"),
    ],
  }),

  CDNUR: section({
    title: "CDNUR",
    ...rowsFrom(slices.CDNURSalesReport),
    hint: [
      {
        message:
          "Credit/ Debit Notes issued to the unregistered persons against interstate invoice value is more than Rs 2.5 lakh",
      },
    ],
    figures: noteTotals,
    columns: [note.text("UR Type", () => "B2CL"), ...noteHead, place, noteValue, blankRate, ...taxable, cess],
  }),

  EXEMP: section({
    title: "EXEMP",
    useData: readerOf(slices.ExempSalesReport),
    rowsOf: exemptTotals,
    hint: [{ message: "Details of Nil Rated, Exempted and Non GST Supplies made during the tax period" }],
    figures: [
      { label: "Total Nil Rated Supplies:", value: exemptSum("nil_amt") },
      { label: "Total Exempted Supplies:", value: exemptSum("expt_amt") },
      { label: "Total Non-GST Supplies:", value: exemptSum("ngsup_amt") },
    ],
    columns: [
      exempt.text("Description", "description"),
      exempt.money("Nil rated Supplies", "nil_amt"),
      exempt.money("Exempted(other than nil rated/non GST supply)", "expt_amt", { csvHeader: "Exempted Supplies" }),
      exempt.money("Non-GST Supplies", "ngsup_amt"),
    ],
  }),

  HSN: section({
    title: "HSN",
    ...rowsFrom(slices.HSNSalesReport),
    hint: [{ message: "HSN wise summary of goods /services supplied during the tax period" }],
    figures: [
      // A code that was sold at two rates has two rows.
      { label: "No. of HSN:", value: (rows) => new Set(rows.flatMap((row) => row.hsn ?? [])).size, isPlain: true },
      { label: "Total Value:", value: (rows) => totalOf(rows, "totalValue") },
      { label: "Total Taxable Value:", value: (rows) => totalOf(rows, "totalTaxableValue") },
      { label: "Total Integrated Tax:", value: (rows) => totalOf(rows, "totalIGST") },
      { label: "Total Central Tax:", value: (rows) => totalOf(rows, "totalCGST") },
      { label: "Total State/UT Tax:", value: (rows) => totalOf(rows, "totalSGST") },
      { label: "Total Cess:", value: (rows) => totalOf(rows, "totalCess") },
    ],
    columns: [
      code.hsn("HSN", "hsn"),
      code.text("Description", (row) => (row.hsn === null ? translate(withoutCodeMessage) : row.description), {
        // The row without a code stays in the table and in the totals. It is missing from the HSN
        // count, where `row.hsn ?? []` adds nothing for null, and from the JSON file, which
        // filters it out.
        csvValue: (row) => (row.hsn === null ? withoutCodeMessage : written.orDash(row.description)),
      }),
      code.text("UQC", "unit"),
      code.quantity("Total Quantity", "totalQuantity", { write: written.orZero }),
      code.money("Total Value", "totalValue"),
      code.rate("Rate", "taxRate"),
      code.money("Taxable Value", "totalTaxableValue"),
      code.money("Integrated Tax Amount", "totalIGST"),
      code.money("Central Tax amount", "totalCGST", { csvHeader: "Central Tax Amount" }),
      code.money("Total State/ UT tax", "totalSGST", { csvHeader: "State/UT Tax Amount" }),
      code.money("Cess Amount", "totalCess"),
    ],
  }),
};

/*
 * Estimates the heights of the header, party block and rows, and uses them to divide the invoice
 * lines into page chunks. advancedGstChunks takes the margins, header and reserve off the page
 * height, then passes what is left and the row heights to paginateRows.
 */
import { A4_POINTS } from "#shared/printing/paper.ts";
import type { Column } from "../../blocks/table.tsx";
import { textOf } from "../../blocks/text.tsx";
import { joined, labelled } from "../../model/format.ts";
import type { Invoice, InvoiceLine, Recipient } from "../../model/invoice.ts";
import { lineCounter, pageCapacities, paginateRows, sum } from "../../model/pagination.ts";
import { detailsUnderNumber } from "../../model/rows.ts";
import { advancedGstAdjustments, advancedGstColumns } from "./items.tsx";

// Estimates in points. They only decide where the table is cut; the kit's own flow absorbs any difference.
export const MARGIN = 25;
const WIDTH = A4_POINTS.width - 2 * MARGIN;
const LINE = 13;
const FIGURE_LINE = 10;
const ROW_PADDING = 8;
const TITLE_ROW = 31;
const RESERVE = 25 + 24 + 15;

const countLines = lineCounter(10 * 0.5);

/**
 * A row is as tall as its tallest cell. Description and quantity are assumed to wrap; the other
 * cells count one short line per text, so a tax cell with two texts needs 2 × 10 + 2 + 8 = 30
 * points.
 */
function advancedGstRowHeight(line: InvoiceLine, columns: Column<InvoiceLine>[]): number {
  const total = sum(columns.map((column) => column.weight));
  const heights = columns.map(({ key, weight, cell }) => {
    const texts = cell(line).map(textOf).filter(Boolean);
    // The floor of 20 keeps a narrow column from ending up with a tiny or negative text width once
    // 12 is taken off.
    const width = Math.max(20, (WIDTH * weight) / total - 12);
    const isText = key === "description" || key === "quantity";
    return (
      (isText ? countLines(width, ...texts) * LINE : texts.length * FIGURE_LINE) +
      Math.max(0, texts.length - 1) * 2 +
      ROW_PADDING
    );
  });
  return Math.max(...heights);
}

function advancedGstHeaderHeight(invoice: Invoice): number {
  const { name, street, city, state, pincode, phone, gstin, pan } = invoice.business;
  const width = ((WIDTH - 20) * 42) / 117;
  const address = countLines(
    width,
    name,
    street,
    joined(", ", city, state.code, pincode),
    labelled("Mobile : ", phone),
  );
  const registration = countLines(width / 2, invoice.placeOfSupply.code || "-", gstin, pan);
  // Only the number of detail rows matters, so the date format is left empty; the added 1 is the
  // invoice number.
  const details =
    (1 + detailsUnderNumber(invoice, "").length) * countLines((0.4 * (WIDTH - 20) * 33) / 117, "Invoice Date");
  return 78 + Math.max(address, registration, details, 3) * LINE + 10;
}

function advancedGstPartyBlockHeight({ billTo, shipTo, party, placeOfSupply, members, member }: Invoice): number {
  const heading = LINE + 5;
  const width = WIDTH / 2 - 20;
  const addressHeight = ({ name, contact, street, city, pincode }: Recipient, ...details: string[]) =>
    heading +
    (countLines(width, name || "-", contact) * LINE + 4) +
    (street ? countLines(width, joined(", ", street, city, pincode)) * LINE + 3 : 0) +
    details.filter(Boolean).length * (LINE + 3);
  // Members are set two to a row: three need two rows, so 18 + 2 × 32 = 82 points.
  const columns = [
    addressHeight(billTo, party.phone, placeOfSupply.code, party.gstin, party.pan),
    shipTo ? addressHeight(shipTo, party.phone) : 0,
    heading + Math.ceil(members.length / 2) * (2 * LINE + 6),
    member ? heading + 2 * LINE + 4 : 0,
  ];
  return Math.max(...columns) + 20;
}

/**
 * The summary is sized as three rows plus one per adjustment, so two adjustments give 5 × 21 = 105
 * points.
 */
export function advancedGstChunks(invoice: Invoice) {
  const columns = advancedGstColumns(invoice);
  const head = TITLE_ROW + advancedGstHeaderHeight(invoice) + advancedGstPartyBlockHeight(invoice);
  return paginateRows({
    items: invoice.lines,
    rowHeights: invoice.lines.map((line) => advancedGstRowHeight(line, columns)),
    summaryHeight: (3 + advancedGstAdjustments(invoice).length) * (LINE + ROW_PADDING),
    ...pageCapacities(invoice, A4_POINTS.height - 2 * MARGIN - head - RESERVE, LINE),
  });
}

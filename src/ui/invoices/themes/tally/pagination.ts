/*
 * Estimates the height in points of the header, of each item row and of the closing summary, and
 * passes them to paginateRows, which cuts the items into pages. The texts measured come from the
 * functions that also feed the printed table, so the two stay in step. The numbers here repeat
 * sizes set in the drawing code and have to follow it when paddings or fonts change.
 */
import { A4_POINTS } from "#shared/printing/paper.ts";
import { textOf } from "../../blocks/text.tsx";
import { joined, labelled } from "../../model/format.ts";
import type { Invoice, Recipient } from "../../model/invoice.ts";
import { lineCounter, pageCapacities, paginateRows } from "../../model/pagination.ts";
import { tallyColumns, tallyDescription, tallyTotalsRows } from "./items.tsx";

// Estimates in points. They only decide where the table is cut; the kit's own flow absorbs any difference.
export const MARGIN = 20;
const WIDTH = A4_POINTS.width - 2 * MARGIN;
const LINE = 11;
const ROW_PADDING = 4;
const TITLE_BAND = 25;
const WORDS_BOX = 38;
const RESERVE = 25 + 24 + 12;

const countLines = lineCounter(9 * 0.6);

export function contactLine({ business }: Invoice): string {
  return joined(
    " | ",
    labelled("Phone: ", business.phone),
    labelled("GSTIN: ", business.gstin),
    labelled("PAN: ", business.pan),
  );
}

function tallyRowHeights(invoice: Invoice): number[] {
  const columns = tallyColumns(invoice);
  const percent = columns.find(({ key }) => key === "description")?.weight ?? 0;
  // The weight is read as a percentage of the page width: 30 of about 555 points is 166, less 6
  // leaves 160. The floor of 60 keeps a missing or very narrow column from giving a zero or
  // negative width.
  const width = Math.max(60, (WIDTH * percent) / 100 - 6);
  // A discount column makes every row at least two lines high, and a line with cess takes at least
  // three.
  const leastLines = columns.some(({ key }) => key === "discount") ? 2 : 1;
  return invoice.lines.map((line) => {
    const texts = tallyDescription(invoice, line).map(textOf).filter(Boolean);
    // Three lines of text from two entries give 3 * 11 + 1 * 2 + 4 = 39 points.
    return (
      Math.max(countLines(width, ...texts), line.cess > 0 ? 3 : leastLines) * LINE +
      Math.max(0, texts.length - 1) * 2 +
      ROW_PADDING
    );
  });
}

function addressLines({ name, contact, street, city, pincode, phone, state }: Recipient, ...more: string[]): number {
  // Each detail that is present takes one line, and empty ones take none. An empty name, street or
  // city still counts, because a dash stands in for it.
  const details = [pincode, phone, state.name, state.code, ...more].filter(Boolean);
  return 1 + countLines(WIDTH / 2 - 68, name || "-", contact, street || "-", city || "-") + details.length;
}

function tallyHeaderHeight(invoice: Invoice): number {
  const { business, billTo, shipTo, party, members, member } = invoice;
  const town = joined(", ", business.city, business.state.code, business.pincode);
  const businessLines = countLines(WIDTH * 0.7, business.name, business.street, town, contactLine(invoice));
  // The blocks share one band, so the tallest decides. Members go two to a row of two lines under
  // one heading: five members need 1 + 3 * 2 = 7 lines.
  const partyLines = Math.max(
    addressLines(billTo, party.gstin, party.pan),
    shipTo ? addressLines(shipTo) : 0,
    1 + Math.ceil(members.length / 2) * 2,
    member ? 4 : 0,
  );
  const documentBand = (invoice.isSlot || invoice.dueDate ? 32 : 20) + countLines(WIDTH, invoice.reference) * LINE;
  return Math.max(60, businessLines * LINE + 10) + TITLE_BAND + documentBand + (partyLines * LINE + 8) + 2;
}

export function tallyChunks(invoice: Invoice) {
  return paginateRows({
    items: invoice.lines,
    rowHeights: tallyRowHeights(invoice),
    summaryHeight: (1 + tallyTotalsRows(invoice).length) * (LINE + ROW_PADDING) + WORDS_BOX,
    ...pageCapacities(invoice, A4_POINTS.height - 2 * MARGIN - tallyHeaderHeight(invoice) - RESERVE, LINE),
  });
}

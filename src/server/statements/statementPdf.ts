/*
 * Lays a statement out as a PDF table, going down the page with a `y` that grows towards the
 * bottom. The heading, the table head and the rows each return where the next block may start, so
 * they have to be drawn in that order, each from the position the last one gave. The totals come
 * last and are kept in one piece.
 */
import { dueOn } from "#shared/documents/statementDues.ts";
import { isVoucherType, voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import { formatDate, today } from "#shared/time/dates.ts";
import { formatFixedAmount } from "#shared/values/money.ts";
import { band, MUTED, PAGE, type Page, RULE, startDocument, type TextStyle, wrap, write } from "../files/pdfPages.ts";
import { type Statement, type StatementLine, statementTotals } from "./statement.ts";

const ROW_HEIGHT = 20;

/**
 * The minus goes before the currency sign, so the formatter gets the bare amount: -250 gives "−₹"
 * and then the formatted 250. Null means that the column does not apply, which is not the same as
 * zero.
 */
function rupees(amount: number | null): string {
  return amount === null ? "–" : `${amount < 0 ? "−" : ""}₹${formatFixedAmount(Math.abs(amount))}`;
}

/**
 * `x` is the left edge of a column, but the right edge where it aligns right: Amount covers 341 to
 * 407, next to Status, which ends at 282 + 56 = 338.
 */
const columns: (TextStyle & { title: string; x: number; cell(line: StatementLine): string })[] = [
  { title: "Date", x: 46, width: 58, cell: (line) => formatDate(line.invoiceDate) },
  { title: "Number", x: 106, width: 92, cell: (line) => line.invoiceNumber },
  { title: "Type", x: 204, width: 72, cell: (line) => voucherTypeLabel(line.type) },
  { title: "Status", x: 282, width: 56, cell: (line) => (isVoucherType(line.type) ? line.status : "") },
  { title: "Amount", x: 407, width: 66, align: "right", cell: (line) => rupees(line.total) },
  {
    title: "Paid",
    x: 478,
    width: 66,
    align: "right",
    cell: (line) => rupees(isVoucherType(line.type) ? line.paid_amount : null),
  },
  { title: "Due", x: 549, width: 66, align: "right", cell: (line) => rupees(dueOn(line)) },
];

/** Answers where the next block may start. */
function drawNameAndAddress(page: Page, [name = "", ...details]: string[], top: number, size: number): number {
  let y = top;
  function drawLines(text: string, height: number, style: TextStyle) {
    // Wrapping needs the same size, weight and width as writing, or the lines would be broken for
    // another text width.
    for (const line of wrap(page, text, { ...style, width: 330 })) {
      write(page, line, PAGE.left, y, { ...style, width: 330 });
      y += height;
    }
  }
  drawLines(name, size * 1.3, { size, bold: true });
  for (const line of details) drawLines(line, 13, { size: 9, colour: MUTED });
  return y;
}

function drawHeading(page: Page, { business, party, start, end, colour }: Statement): number {
  write(page, "Statement", PAGE.right, PAGE.top, { size: 18, bold: true, colour, align: "right" });
  write(page, `${formatDate(start)} – ${formatDate(end)}`, PAGE.right, PAGE.top + 16, { size: 9, align: "right" });
  // A short business block still leaves 29 points, so that the rule stays below the title and the
  // period on the right.
  const y = Math.max(drawNameAndAddress(page, business, PAGE.top, 15), PAGE.top + 29);
  band(page, RULE, y, 0.75);
  write(page, "STATEMENT FOR", PAGE.left, y + 20, { size: 7.5, colour: MUTED });
  return drawNameAndAddress(page, party, y + 36, 11.5) + 4;
}

/**
 * `style` is spread last, so the table head can change weight and colour while each column keeps
 * its width and alignment.
 */
function drawRow(page: Page, y: number, cell: (column: (typeof columns)[number]) => string, style?: TextStyle) {
  for (const column of columns) write(page, cell(column), column.x, y + 13.5, { ...column, ...style });
  return y + ROW_HEIGHT;
}

function drawTableHead(page: Page, y: number, colour: string): number {
  // The band is painted first, or it would cover the titles.
  band(page, colour, y, ROW_HEIGHT);
  return drawRow(page, y, (column) => column.title, { bold: true, colour: "#ffffff" });
}

function drawTotals(page: Page, top: number, { byType, balance }: ReturnType<typeof statementTotals>): void {
  const left = 330;
  let y = top + 8;
  for (const { label, amount } of byType) {
    y += 16;
    write(page, label, left + 6, y, { size: 9, colour: MUTED });
    write(page, rupees(amount), PAGE.right - 6, y, { size: 9, align: "right" });
  }
  band(page, "#f1f3f7", y + 10, 26, left);
  write(page, balance.label, left + 6, y + 27, { size: 10, bold: true });
  // The amount has no sign, since the label already tells in whose favour the balance is.
  write(page, rupees(balance.amount), PAGE.right - 6, y + 27, { size: 10, bold: true, align: "right" });
}

export function drawStatement(statement: Statement): Buffer {
  const footer = `Issued on ${formatDate(today())}. Covers the listed entries only.`;
  const { turnPage, finish } = startDocument(`Statement for ${statement.party[0]}`, footer);
  let page = turnPage();
  let y = drawTableHead(page, drawHeading(page, statement), statement.colour);
  for (const line of statement.lines) {
    // A row that would cross the bottom goes whole to a new page, under a repeated table head.
    if (y + ROW_HEIGHT > PAGE.bottom) {
      page = turnPage();
      y = drawTableHead(page, PAGE.top, statement.colour);
    }
    y = drawRow(page, y, (column) => column.cell(line));
    band(page, RULE, y, 0.5);
  }

  const totals = statementTotals(statement.lines);
  // This is the height that `drawTotals` takes: 8 + 10 + 26 = 44, and 16 for each type, so 92 with
  // three types. A change of the spacing there has to be made here too.
  if (y + 44 + totals.byType.length * 16 > PAGE.bottom) drawTotals(turnPage(), PAGE.top, totals);
  else drawTotals(page, y, totals);
  return finish();
}

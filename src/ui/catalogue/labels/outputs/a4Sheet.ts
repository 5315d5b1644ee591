/*
 * Lays labels out on A4 pages and gives the finished PDF back as a Blob. A run is taken one page
 * at a time: each page fetches just its own slots, each filled slot becomes a cell, and each cell
 * is measured in full before its text and bars are drawn. A name or code that does not fit throws
 * a LabelMisfit from inside the drawing, so the whole run then ends without a file. The second
 * entry point skips that layout and repeats one finished canvas picture over a single page.
 */
import { jsPDF } from "jspdf";
import { type Barcode, encodeBarcode } from "#shared/labels/barcode.ts";
import { codeTooLongMessage, LabelMisfit, nameTooLongMessage } from "#shared/labels/labelSettings.ts";
import { fitTextToWidth, wrapTextToWidth } from "#shared/labels/text.ts";
import {
  A4,
  a4Grid,
  expandLabelCopies,
  type LabelProduct,
  type LabelRun,
  type LabelSlot,
  type LabelStyle,
  labelTotal,
  priceOf,
} from "../labelRun.ts";
import { isReadable, moduleWidth } from "./moduleWidth.ts";
import { drawText, measurer } from "./pdfText.ts";

/** In millimetres, like every length here. */
interface Box {
  x: number;
  y: number;
  width: number;
  height: number;
}

const BUSINESS_FONT = { points: 7, bold: true };
const NAME_FONT = { points: 8 };
const CODE_FONT = { points: 7 };
const PRICE_POINTS = 10;

/**
 * INSET is the margin inside a cell's edge. The pitches are the steps between lines of text, and
 * the last three constants are the steps down from the name to the bars, the code and the price.
 */
const INSET = 3;
const DIVIDER_GAP = 0.5;
const BUSINESS_PITCH = 3;
const NAME_PITCH = 3.2;
const NAME_TO_BARS = 2.5;
const BARS_TO_CODE = 3.5;
const CODE_TO_PRICE = 4;

function drawBarcodeIntoPdf(pdf: jsPDF, { modules, bars }: Barcode, box: Box): void {
  // Bars are given in modules, so one module's share of the box turns them into millimetres: 100
  // modules in a 33 mm box make 0.33 mm each.
  const unit = box.width / modules;
  pdf.setFillColor(0, 0, 0);
  for (const { left, width } of bars) pdf.rect(box.x + left * unit, box.y, width * unit, box.height, "F");
}

/** Answers the column's width. */
function drawBusinessName(pdf: jsPDF, name: string, { x, y, height }: Box): number {
  // The name runs up the label, so the cell's height is what limits the length of a line.
  const lines = wrapTextToWidth(name, height - 2 * INSET, measurer(pdf, BUSINESS_FONT));
  for (const [index, line] of lines.entries()) {
    drawText(pdf, line, BUSINESS_FONT, { x: x + 3.4 + BUSINESS_PITCH * index, y: y + height / 2, upright: true });
  }
  // Two lines take 3 + 3 * 2 = 9 mm. The dashed divider stands at that width, and the caller
  // starts the rest of the label just after it.
  const width = INSET + BUSINESS_PITCH * lines.length;
  pdf.setDrawColor(0).setLineDashPattern([0.25, 0.5], 0);
  pdf.line(x + width, y + INSET, x + width, y + height - INSET);
  return width;
}

function drawLabel(pdf: jsPDF, product: LabelProduct, { businessName, format }: LabelStyle, cell: Box): void {
  const indent = businessName ? drawBusinessName(pdf, businessName, cell) + DIVIDER_GAP : INSET;
  const room = cell.width - indent - INSET;
  const x = cell.x + indent + room / 2;

  const lines = wrapTextToWidth(product.name || "-", room, measurer(pdf, NAME_FONT));
  const aboveBars = NAME_PITCH * lines.length + NAME_TO_BARS;
  const textHeight = aboveBars + BARS_TO_CODE + CODE_TO_PRICE;
  // The bars get what the text leaves, between 3 and 6 mm. In a cell 25 mm high, a name of one
  // line needs 13.2 mm of text, which leaves 5.8 mm for the bars. A second line leaves only 2.6
  // mm, and the label is refused.
  const height = Math.min(6, cell.height - 2 * INSET - textHeight);
  if (height < 3) throw new LabelMisfit(nameTooLongMessage, product.name);
  const barcode = encodeBarcode(product.code, format);
  // The bars are centred in the room, so the narrower blank side counts for both. Beside a
  // business name that is only the gap to the divider.
  const blank = room + 2 * (businessName ? DIVIDER_GAP : INSET);
  const module = moduleWidth(barcode, room, blank);
  if (!module) throw new LabelMisfit(codeTooLongMessage, product.name);
  const width = module * barcode.modules;
  // Text and bars are centred in the cell as one block, so spare height is split evenly above and
  // below.
  const top = cell.y + (cell.height - textHeight - height) / 2;
  const codeY = top + aboveBars + height + BARS_TO_CODE;

  for (const [index, line] of lines.entries()) drawText(pdf, line, NAME_FONT, { x, y: top + 3 + NAME_PITCH * index });
  drawBarcodeIntoPdf(pdf, barcode, { x: x - width / 2, y: top + aboveBars, width, height });
  drawText(pdf, fitTextToWidth(product.code, room, measurer(pdf, CODE_FONT)), CODE_FONT, { x, y: codeY });

  // A price is shrunk to its room, never cut.
  const price = `Rs. ${priceOf(product)}`;
  // The width is measured at full size and the points shrink in proportion: a price 25 mm wide in
  // a room of 20 mm is set in 8 points instead of 10.
  const points = PRICE_POINTS * Math.min(1, room / measurer(pdf, { points: PRICE_POINTS, bold: true })(price));
  drawText(pdf, price, { points, bold: true }, { x, y: codeY + CODE_TO_PRICE });
}

/** Every cell gets its cutting line, also those that stay empty. */
function drawA4LabelSheet(pdf: jsPDF, slots: LabelSlot[], style: LabelStyle): void {
  const { columns, capacity, cellWidth: width, cellHeight: height } = a4Grid(style);
  for (let index = 0; index < capacity; index++) {
    // Cells fill row by row. With four columns, index 5 is the second cell of the second row. Only
    // rows have a gap between them; columns touch.
    const x = A4.margin + (index % columns) * width;
    const y = A4.margin + Math.floor(index / columns) * (height + A4.rowGap);
    // Colour and dashes are set again for each cell, because the divider of a business name
    // changes both on the same document.
    pdf.setLineWidth(0.15).setDrawColor(159).setLineDashPattern([1, 1], 0).rect(x, y, width, height);
    const slot = slots[index];
    if (slot) drawLabel(pdf, slot.product, style, { x, y, width, height });
  }
}

const newDocument = () => new jsPDF({ orientation: "portrait", unit: "mm", format: "a4", compress: true });

export async function writeLabelPdf(run: LabelRun): Promise<Blob> {
  const pdf = newDocument();
  const { capacity } = a4Grid(run.style);
  // A new jsPDF document already has its first page, so a page is added only from the second round
  // on.
  for (let offset = 0; offset < labelTotal(run); offset += capacity) {
    if (offset > 0) pdf.addPage();
    drawA4LabelSheet(pdf, expandLabelCopies(run, offset, capacity), run.style);
    // The screen stays alive during a long run.
    await new Promise((resume) => setTimeout(resume));
  }
  return pdf.output("blob");
}

/**
 * One picture, four across and eleven down. A tall one is made smaller, so that the last row stays on the page. One with
 * a long code reaches to the next, as its blank sides are part of it. `module` is the narrowest bar, in its pixels.
 */
export function writeRepeatedLabelPdf(picture: HTMLCanvasElement, module: number): Blob {
  // Scales are in millimetres per pixel, and this one makes the picture 21 mm high. A width of 40
  // mm is tried first, then 50 mm, which is the full step between columns. A picture of 400 by 200
  // pixels gets min(0.1, 0.105) = 0.1, so a module of 2 pixels prints 0.2 mm wide and is readable.
  const tallest = 21 / picture.height;
  const scale = [40, 50]
    .map((width) => Math.min(width / picture.width, tallest))
    .find((each) => isReadable(module * each));
  // If the bars would be readable at the height limit alone, the width is to blame and so the code
  // is too long. Otherwise the height is, which is put down to the name.
  if (!scale) throw new Error(isReadable(module * tallest) ? codeTooLongMessage : nameTooLongMessage);
  const pdf = newDocument();
  const imageData = picture.toDataURL("image/png");
  for (let index = 0; index < 44; index++) {
    // The last row starts at 5 + 27 * 10 = 275 mm and ends at 296 mm at most, just inside the 297
    // mm of the page.
    const place = { x: 5 + 50 * (index % 4), y: 5 + 27 * Math.floor(index / 4) };
    // The shared alias lets jsPDF store the picture once and refer to it 44 times.
    pdf.addImage({ ...place, imageData, width: picture.width * scale, height: picture.height * scale, alias: "label" });
  }
  return pdf.output("blob");
}

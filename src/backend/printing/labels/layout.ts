/*
 * Works out where the parts of a barcode label go and draws its texts on the way. The business
 * name comes in as strips already turned on their side, and their widths decide how much room the
 * product has. The barcode is fitted to that room first, then name, bars, code and price are
 * stacked, with the bars taking the height that is left. Everything is laid against fixed margins
 * and then shifted sideways as a whole. A code too wide or a name too tall throws LabelMisfit, so
 * no partial layout is returned.
 */
import { encodeBarcode } from "#shared/labels/barcode.ts";
import {
  codeTooLongMessage,
  LabelMisfit,
  type LabelSettings,
  nameTooLongMessage,
} from "#shared/labels/labelSettings.ts";
import { wrapTextToWidth } from "#shared/labels/text.ts";
import { type MonoBitmap, measureText, renderCompactText, rotateBitmapLeft, TEXT_FONT_SIZE } from "./bitmap.ts";

// All lengths here are printer dots.
const DOTS_PER_MM = 8;
const BAR_HEIGHT = 56;
const LEAST_BAR_HEIGHT = 24;
const NARROW = 2;
const SIDE_MARGIN = 16;
const NAME_LINE_GAP = 6;
const NAME_TO_BARCODE_GAP = 11;
const BARCODE_TO_CODE_GAP = 6;
const CODE_TO_MRP_GAP = 9;
const COLUMN_LEFT = 8;
const STRIP_GAP = 2;
const BUSINESS_FONT_SIZE = 20;

export interface LabelText {
  name: string;
  code: string;
  mrp: string;
}

export interface PlacedBitmap {
  x: number;
  y: number;
  bitmap: MonoBitmap;
}

interface LabelLayout {
  businessName: PlacedBitmap[];
  /** The dots of the line beside the business name. */
  divider: { x: number; y: number; width: number; height: number }[];
  name: PlacedBitmap[];
  barcode: { x: number; y: number; height: number; moduleWidth: number };
  code: PlacedBitmap;
  price: PlacedBitmap;
}

const clamp = (value: number, most: number) => Math.min(Math.max(value, 0), most);

/** Where the item at `index` starts when the lengths follow each other `gap` apart. */
const offsetOf = (lengths: number[], index: number, gap: number) =>
  lengths.slice(0, index).reduce((sum, length) => sum + length + gap, 0);

/**
 * Takes off the gap that offsetOf adds after the last length: 10 and 10 with a gap of 2 span 22.
 * An empty list would give minus the gap, so strips are counted before this is asked.
 */
const spanOf = (lengths: number[], gap: number) => offsetOf(lengths, lengths.length, gap) - gap;

function renderLines(text: string, maxWidth: number, size: number): MonoBitmap[] {
  const lines = wrapTextToWidth(text, maxWidth, (line) => measureText(line, size));
  return lines.map((line) => renderCompactText(line, { size }));
}

/** The business name as upright strips, the same on every label of a job. */
export function renderBusinessName(name: string, { height }: LabelSettings): MonoBitmap[] {
  // The lines are wrapped to the label's height, not its width, because they are turned
  // afterwards: 25 mm leaves 188 dots.
  return renderLines(name, height * DOTS_PER_MM - 12, BUSINESS_FONT_SIZE).map(rotateBitmapLeft);
}

function escapeTsplText(value: string, maxLength: number): string {
  return value
    .replaceAll('"', "'")
    .replace(/\r?\n|\r/g, " ")
    .trim()
    .slice(0, maxLength);
}

function fitBarcode({ code, name }: LabelText, { format }: LabelSettings, room: number) {
  // Printable ASCII without the double quote, since the code ends up between double quotes in the
  // printer's command.
  if (!/^[ !#-~]+$/.test(code)) throw new Error("Unsupported characters in barcode");
  const { modules } = encodeBarcode(code, format);
  if (modules > room) throw new LabelMisfit(codeTooLongMessage, name);
  // Bars are two dots a module where they fit, else one: in a room of 304, 123 modules become 246
  // dots wide, but 180 stay at 180.
  const moduleWidth = modules * NARROW <= room ? NARROW : 1;
  return { moduleWidth, width: modules * moduleWidth };
}

/** How far the product's part, the divider and the business name each move sideways from where they were laid. */
function offsets(labelWidth: number, product: { left: number; right: number }, dividerX: number | null) {
  const left = dividerX === null ? product.left : COLUMN_LEFT;
  const centredLeft = Math.floor((labelWidth - (product.right - left)) / 2);
  if (dividerX === null) return { product: centredLeft - left - SIDE_MARGIN, divider: 0, businessName: 0 };

  // Take a label 400 wide, a divider at 32 and a product from 36 to 286. Then horizontal is 45,
  // rightShift 16, clearance 6 and leftShift 32. The product moves by 29 to 65, the divider by 19
  // to 51 and the business name by 7 to 15.
  const horizontal = centredLeft - left - clamp(centredLeft - 4, 8);
  const rightShift = clamp(labelWidth - SIDE_MARGIN - (product.right + horizontal), 16);
  const clearance = product.left + rightShift - (dividerX + 14);
  const columnRoom = Math.max(0, COLUMN_LEFT + horizontal - 4);
  const leftShift = clamp(clearance + columnRoom, 32);
  // Once the product's left shift exceeds the clearance, the divider gives way by the excess. So
  // at least 14 dots stay between the divider's x and the product's.
  const divider = horizontal - Math.max(0, leftShift - clearance);
  return {
    product: horizontal + rightShift - leftShift,
    divider,
    businessName: divider - clamp(COLUMN_LEFT + divider, 12),
  };
}

function dottedLine(x: number, labelHeight: number): LabelLayout["divider"] {
  const length = labelHeight - 2 * SIDE_MARGIN;
  // A dot starts every 6, and the last is cut at the margin: a height of 201 leaves a length of
  // 169, so the 29th dot is 1 high.
  return Array.from({ length: Math.ceil(length / 6) }, (_, index) => ({
    x,
    y: SIDE_MARGIN + 6 * index,
    width: 2,
    height: Math.min(2, length - 6 * index),
  }));
}

/** Fails rather than cut a name or squeeze a barcode. */
export function layOutLabel(label: LabelText, strips: MonoBitmap[], settings: LabelSettings): LabelLayout {
  const width = Math.floor(settings.width * DOTS_PER_MM);
  const height = Math.floor(settings.height * DOTS_PER_MM);
  const stripWidths = strips.map((strip) => strip.width);
  // One strip 18 wide puts the divider at 8 + 18 + 6 = 32 and the content at 36. Null means there
  // is no business name, and offsets and the layout below branch on it.
  const dividerX = strips.length > 0 ? COLUMN_LEFT + spanOf(stripWidths, STRIP_GAP) + 6 : null;
  const contentLeft = dividerX === null ? SIDE_MARGIN : dividerX + 4;
  const room = width - SIDE_MARGIN - contentLeft;

  const bars = fitBarcode(label, settings, room);
  // The name keeps its size and wraps, while code and price stay on one line and shrink to the
  // room.
  const lines = renderLines(label.name.trim() || "-", room - 4, TEXT_FONT_SIZE);
  const code = renderCompactText(label.code, { maxWidth: room });
  const price = renderCompactText(`₹ ${escapeTsplText(label.mrp, 12)}`, { maxWidth: room, size: 26, weight: 700 });

  const lineHeights = lines.map((line) => line.height);
  const aboveBars = spanOf(lineHeights, NAME_LINE_GAP) + NAME_TO_BARCODE_GAP;
  const belowBars = BARCODE_TO_CODE_GAP + code.height + CODE_TO_MRP_GAP + price.height;
  // On a height of 200 with 25 above and 49 below, 94 dots are free, so the bars get their full 56
  // and top is 35. Each further line of the name takes from the bars only once that spare height
  // is gone.
  const barHeight = Math.min(BAR_HEIGHT, height - 2 * SIDE_MARGIN - aboveBars - belowBars);
  if (barHeight < LEAST_BAR_HEIGHT) throw new LabelMisfit(nameTooLongMessage, label.name);
  const top = Math.floor((height - aboveBars - barHeight - belowBars) / 2);
  const codeY = top + aboveBars + barHeight + BARCODE_TO_CODE_GAP;

  const nameWidth = Math.max(...lines.map((line) => line.width));
  const contentWidth = Math.max(nameWidth, bars.width, code.width, price.width);
  const offset = offsets(width, { left: contentLeft, right: contentLeft + contentWidth }, dividerX);
  const centred = (itemWidth: number) => Math.floor(contentLeft + (contentWidth - itemWidth) / 2) + offset.product;

  // Without strips each line of the name is centred by itself. Beside strips all lines start at
  // the left edge of the widest.
  return {
    businessName: strips.map((bitmap, index) => ({
      bitmap,
      x: COLUMN_LEFT + offset.businessName + offsetOf(stripWidths, index, STRIP_GAP),
      y: (height - bitmap.height) / 2,
    })),
    divider: dividerX === null ? [] : dottedLine(dividerX + offset.divider, height),
    name: lines.map((bitmap, index) => ({
      bitmap,
      x: dividerX === null ? Math.floor((width - bitmap.width) / 2) - SIDE_MARGIN : centred(nameWidth),
      y: top + offsetOf(lineHeights, index, NAME_LINE_GAP),
    })),
    barcode: { x: centred(bars.width), y: top + aboveBars, height: barHeight, moduleWidth: bars.moduleWidth },
    code: { bitmap: code, x: centred(code.width), y: codeY },
    price: { bitmap: price, x: centred(price.width), y: codeY + code.height + CODE_TO_MRP_GAP },
  };
}

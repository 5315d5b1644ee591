/*
 * Builds the page for a thermal receipt and estimates how long its paper must be. The paper's
 * width picks the inset, the characters to a line and the table's columns. From these come the
 * font size and the column rules, which join the embedded fonts in one stylesheet. The content is
 * wrapped in a receipt element, because most rules select by that class.
 */
import { embedFonts } from "../fonts.ts";
import { printDocument } from "../printDocument.ts";

/** Lengths in millimetres; `columns` are a table's, in percent. */
export const papers = {
  "58mm": { width: 58, inset: 1.2, characters: 32, columns: [7, 47, 10, 14, 22] },
  "80mm": { width: 80, inset: 1, characters: 48, columns: [6, 52, 9, 13, 20] },
};

export type PaperWidth = keyof typeof papers;

const MICRONS_PER_PIXEL = 264.583333;

export function estimatePageHeightMicrons(heightPx = 0): number {
  // A height of 1000 pixels gives 264584 + 5000 = 269584. With 0 the floor of 64 pixels gives only
  // 21934, so the result is 25000.
  return Math.max(25_000, Math.ceil(Math.max(64, heightPx) * MICRONS_PER_PIXEL) + 5000);
}

const FONTS = `"Courier New", "Lucida Console", "Liberation Mono", "DejaVu Sans Mono", monospace`;

/** Of the widest of those fonts, as a share of its size. */
const CHARACTER_WIDTH = 0.605;

const NUMBER_COLUMN = "text-align: right; white-space: nowrap";
/**
 * One rule for each entry of a paper's columns, in the same order, so both lists must keep the
 * same length.
 */
const COLUMN_RULES = [
  "text-align: center; white-space: nowrap",
  "text-align: left; overflow-wrap: anywhere",
  NUMBER_COLUMN,
  NUMBER_COLUMN,
  NUMBER_COLUMN,
];

/** The window's stylesheet stays behind, so lines keep their blanks here, and are sized for a full one to fit. */
export function buildThermalPrintHtml(contentHtml: string, paper: PaperWidth): string {
  const { width, inset, characters, columns } = papers[paper];
  // For 80mm paper, 78 mm over 48 characters is 1.625 each, and dividing by 0.605 gives a font
  // size of 2.686 mm. A larger size would push a full line past the edge, where it is cut off.
  const lineSize = ((width - 2 * inset) / characters / CHARACTER_WIDTH).toFixed(3);
  const columnStyles = columns.map(
    (share, index) => `tr > :nth-child(${index + 1}) { width: ${share}%; ${COLUMN_RULES[index]}; }`,
  );
  // The content is searched before it is wrapped, and the monospace families follow any embedded
  // ones.
  const { faces, fontFamily } = embedFonts(contentHtml, FONTS);
  const styles = `
    ${faces}
    @page { margin: 0; size: ${width}mm auto; }
    html, body { margin: 0; padding: 0; width: ${width}mm; background: #fff; color: #000; }
    body { font: 400 12px ${fontFamily}; -webkit-font-smoothing: none; text-rendering: optimizeSpeed; }
    .receipt { display: block; width: ${width}mm; padding: 0 ${inset}mm; margin: 0; overflow: hidden; }
    .receipt, .receipt * {
      box-sizing: border-box; font-family: ${fontFamily} !important; color: #000 !important; background: #fff !important;
      box-shadow: none !important; text-shadow: none !important; letter-spacing: 0 !important;
    }
    .receipt > * { position: static !important; width: auto !important; margin: 0 !important; padding: 0 !important; }
    .receipt :is(div, pre) { white-space: pre; font-size: ${lineSize}mm !important; line-height: 1.2 !important; }
    table { width: 100%; border-collapse: collapse; table-layout: fixed; margin: 0; white-space: normal; }
    th, td { padding: 2px; vertical-align: top; font-size: 11px; line-height: 1.2; font-variant-numeric: tabular-nums; }
    ${columnStyles.join("\n    ")}
    p, h1, h2, h3, h4, h5 { margin: 0 0 4px; }
    hr { margin: 4px 0; border-color: #000; }
  `;
  return printDocument("Receipt", styles, `<div class="receipt">${contentHtml}</div>`);
}

/*
 * Builds the page that prints labels through the system's dialog, with lengths mostly in
 * millimetres. The label markup is first searched for Indian scripts, which decides the embedded
 * fonts and the line pitch of the names. Those values and the label's size go into the style
 * rules, and printDocument wraps rules and markup into one page.
 */
import type { LabelSize } from "#shared/labels/labelSettings.ts";
import { embedFonts, LABEL_SYSTEM_FONTS } from "../fonts.ts";
import { printDocument } from "../printDocument.ts";

/** One label to a page. The class names are those of the label sheet in the window. */
export function buildSystemDialogDocument(labelHtml: string, { width, height }: LabelSize): string {
  // This is the least width of the bars: 32 on a 50 mm label, 24 on a 30 mm one. The rule for the
  // svg widens it by the markup's --modules, so 140 modules ask for 35 mm, but never beyond the
  // label's width less 6.
  const barsWidth = Math.min(32, width - 6);
  const { faces, fontFamily } = embedFonts(labelHtml, LABEL_SYSTEM_FONTS);
  // The vowel signs of Indian scripts reach above and below the line.
  const namePitch = faces ? 3.1 : 2.4;
  // The important rules win over ordinary inline styles in the markup. The card is 3 mm smaller
  // than the label because the item has 1.5 mm of padding on each side. The last item gets no page
  // break, which could feed an empty label.
  const styles = `
    ${faces}
    @page { size: ${width}mm ${height}mm; margin: 0; }
    * { box-sizing: border-box; }
    html, body {
      margin: 0; padding: 0; width: ${width}mm; background: #fff; color: #000;
      font-family: ${fontFamily}, sans-serif;
    }
    .bulk-barcode-sheet { width: ${width}mm !important; margin: 0; padding: 0 !important; }
    .bulk-barcode-item {
      width: ${width}mm !important; height: ${height}mm !important; margin: 0; padding: 1.5mm; overflow: hidden;
    }
    .bulk-barcode-item:not(:last-child) { break-after: page; }
    .bulk-barcode-card {
      position: relative; width: ${width - 3}mm !important; height: ${height - 3}mm !important;
      min-height: 0 !important; margin: 0; padding: 0; border: 0 !important;
    }
    .bulk-barcode-card, .bulk-barcode-content {
      display: flex; flex-direction: column; align-items: center; justify-content: center; text-align: center;
    }
    .bulk-barcode-content { min-height: 0; }
    .bulk-barcode-business {
      margin: 0 0 1.35mm !important; font-size: 7.5pt; line-height: ${namePitch}mm; font-weight: 600;
      text-transform: capitalize; overflow-wrap: anywhere;
    }
    .bulk-barcode-card svg {
      width: max(${barsWidth}mm, var(--modules, 0) * 0.25mm) !important; max-width: min(${width - 6}mm, 100%) !important;
      height: 7mm !important; max-height: 7mm !important; min-height: 3mm;
    }
    .bulk-barcode-code { margin: 0.75mm 0 0 !important; font-size: 7pt !important; line-height: 2.2mm !important; }
    .bulk-barcode-price {
      margin: 1.1mm 0 0 !important; font-size: 10pt !important; font-weight: 700 !important;
      line-height: 3.5mm !important;
    }
    .bulk-barcode-brand {
      position: absolute; inset: 0 auto 0 0; border-right: 0.2mm dotted #000;
      display: flex; align-items: center; justify-content: center;
    }
    .bulk-barcode-brand span {
      writing-mode: vertical-rl; transform: rotate(180deg); white-space: nowrap; line-height: 1;
      font-size: 10px !important; font-weight: 600;
    }
  `;
  return printDocument("Barcode Labels", styles, labelHtml);
}

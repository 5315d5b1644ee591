import { join } from "node:path";
import { createCanvas } from "@napi-rs/canvas";
import { getDocument, type PDFPageProxy, VerbosityLevel } from "pdfjs-dist/legacy/build/pdf.mjs";
import { registerInvoiceFonts } from "#ui/invoices/blocks/fonts.ts";
import type { InvoiceSource } from "#ui/invoices/model/buildInvoice.ts";
import { writeInvoicePdf } from "#ui/invoices/themes/writeInvoicePdf.tsx";

// Outside the page an asset's address is a path: absolute behind "/@fs", else from the project's root.
registerInvoiceFonts((address) => (address.startsWith("/@fs/") ? address.slice(4) : join(process.cwd(), address)));

/** Writes an invoice under Node and opens its pages. */
export async function invoicePages(source: InvoiceSource, copyLabels: string[]): Promise<PDFPageProxy[]> {
  const file = await writeInvoicePdf(source, copyLabels);
  const pdf = await getDocument({ data: await file.bytes(), verbosity: VerbosityLevel.ERRORS }).promise;
  return Promise.all(Array.from({ length: pdf.numPages }, (_, index) => pdf.getPage(index + 1)));
}

export async function pageText(page: PDFPageProxy): Promise<string> {
  const { items } = await page.getTextContent();
  return items
    .map((item) => ("str" in item ? item.str : ""))
    .join(" ")
    .replace(/\s+/g, " ");
}

export async function pagePng(page: PDFPageProxy, width: number): Promise<Buffer> {
  const viewport = page.getViewport({ scale: width / page.getViewport({ scale: 1 }).width });
  const canvas = createCanvas(width, Math.round(viewport.height));
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport }).promise;
  return canvas.encode("png");
}

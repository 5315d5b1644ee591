/*
 * Opens a PDF held in memory and reduces its pages to what can be compared: text with even
 * spacing, or a PNG of a chosen width.
 */
import { createCanvas } from "@napi-rs/canvas";
import { getDocument, type PDFPageProxy, VerbosityLevel } from "pdfjs-dist/legacy/build/pdf.mjs";

export async function pdfPages(file: Uint8Array): Promise<PDFPageProxy[]> {
  // pdf.js may take over the buffer it is handed, so it gets a copy.
  const pdf = await getDocument({ data: new Uint8Array(file), verbosity: VerbosityLevel.ERRORS }).promise;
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
  // A page 600 units wide asked for at 1200 pixels gets scale 2.
  const viewport = page.getViewport({ scale: width / page.getViewport({ scale: 1 }).width });
  const canvas = createCanvas(width, Math.round(viewport.height));
  await page.render({ canvas: canvas as unknown as HTMLCanvasElement, viewport }).promise;
  return canvas.encode("png");
}

import { GlobalWorkerOptions, getDocument, type PDFPageProxy, PDFWorker } from "pdfjs-dist/legacy/build/pdf.mjs";
import workerAddress from "pdfjs-dist/legacy/build/pdf.worker.min.mjs?url";

// The page loads the PDF reader through this module, on first use. All files share one worker.
GlobalWorkerOptions.workerSrc = workerAddress;
const worker = new PDFWorker();

export interface PdfPage {
  number: number;
  /** In points. */
  width: number;
  height: number;
  text(): Promise<string>;
  /** Draws the page on a new canvas that many pixels wide. */
  draw(pixels: number): Promise<HTMLCanvasElement>;
}

export interface OpenPdf {
  pages: PdfPage[];
  close(): Promise<void>;
}

function toPdfPage(page: PDFPageProxy): PdfPage {
  const { width, height } = page.getViewport({ scale: 1 });
  return {
    number: page.pageNumber,
    width,
    height,
    async text() {
      const { items } = await page.getTextContent();
      return items.map((item) => ("str" in item ? item.str : "")).join(" ");
    },
    async draw(pixels) {
      const viewport = page.getViewport({ scale: pixels / width });
      const canvas = Object.assign(document.createElement("canvas"), { width: pixels, height: viewport.height });
      // For display the reader draws on animation frames, which stop while the window is hidden.
      await page.render({ canvas, viewport, intent: "print" }).promise;
      return canvas;
    },
  };
}

export async function openPdf(file: Blob): Promise<OpenPdf> {
  const loading = getDocument({ data: await file.arrayBuffer(), worker });
  const pdf = await loading.promise;
  const pages = await Promise.all(Array.from({ length: pdf.numPages }, (_, index) => pdf.getPage(index + 1)));
  return { pages: pages.map(toPdfPage), close: () => loading.destroy() };
}

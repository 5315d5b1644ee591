import type { Page } from "@playwright/test";
import type { PDFPageProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { pagePng, pdfPages } from "#testing/pdfPages.ts";
import { readBarcodes } from "#testing/readBarcodes.ts";

const POINTS_PER_INCH = 72;

/** A page's width and height in whole millimetres. */
export const sizeOf = ({ view }: PDFPageProxy) =>
  view.slice(2).map((points) => Math.round((points / POINTS_PER_INCH) * 25.4));

/** The different codes that a scanner reads on a page printed at 600 dots an inch, each as "format text". */
export async function scan(page: PDFPageProxy | undefined): Promise<string[]> {
  if (!page) throw new Error("There is no such page");
  return scanPicture(await pagePng(page, Math.round((page.getViewport({ scale: 1 }).width / POINTS_PER_INCH) * 600)));
}

export async function scanPicture(picture: Uint8Array | undefined): Promise<string[]> {
  if (!picture) throw new Error("There is no such picture");
  const codes = await readBarcodes(picture, { formats: ["Code128", "EAN13", "QRCode"] });
  return [...new Set(codes.map(({ format, text }) => `${format} ${text}`))].sort();
}

/** The pages that the host sends to the printer because of `act`. */
export async function printedBy(page: Page, act: () => Promise<unknown>): Promise<PDFPageProxy[]> {
  const watch = await page.evaluateHandle(() => {
    const { promise, resolve } = Promise.withResolvers<string>();
    const layer = document.querySelector("host-layer")?.shadowRoot;
    const observer = new MutationObserver(() => {
      for (const frame of layer?.querySelectorAll("iframe") ?? []) {
        frame.onload = () => {
          const view = frame.contentWindow;
          if (view) view.print = () => resolve(`<!doctype html>${view.document.documentElement.outerHTML}`);
        };
      }
    });
    if (layer) observer.observe(layer, { childList: true });
    void promise.then(() => observer.disconnect());
    return { promise };
  });
  await act();
  const sheet = await page.context().newPage();
  await sheet.setContent(await watch.evaluate(({ promise }) => promise));
  const file = await sheet.pdf({ preferCSSPageSize: true });
  await sheet.close();
  return pdfPages(file);
}

/** The page itself prints a PDF as one picture for each of its pages: these are the PNGs that `act` has printed. */
export async function picturesPrintedBy(page: Page, act: () => Promise<unknown>): Promise<Buffer[]> {
  const watch = await page.evaluateHandle(() => {
    const { promise, resolve } = Promise.withResolvers<string[]>();
    const observer = new MutationObserver(() => {
      for (const { contentWindow: frame } of document.querySelectorAll("iframe")) {
        if (frame) frame.print = () => resolve([...frame.document.images].map(({ src }) => src));
      }
    });
    observer.observe(document.body, { childList: true });
    void promise.then(() => observer.disconnect());
    return { promise };
  });
  await act();
  const pictures = await watch.evaluate(async ({ promise }) =>
    Promise.all((await promise).map(async (address) => (await fetch(address)).bytes())),
  );
  return pictures.map((bytes) => Buffer.from(bytes));
}

/** How many glyphs on a page stand for no letter: the empty boxes of a missing font, but also conjuncts. */
export async function emptyBoxesOn(page: PDFPageProxy | undefined): Promise<number> {
  if (!page) throw new Error("There is no such page");
  const { argsArray } = await page.getOperatorList();
  return argsArray.flat(2).filter((glyph) => glyph?.unicode === "\0").length;
}

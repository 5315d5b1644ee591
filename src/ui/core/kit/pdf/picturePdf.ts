import { A4_MM, A4_POINTS } from "#shared/printing/paper.ts";
import { elementPicture, PICTURE_SCALE, whiteCanvas } from "../images/elementPicture.ts";
import { pageStrips, type RepeatedPart, type Span } from "./pageStrips.ts";
import { encodePage, printPictures } from "./printPdf.ts";

/** In millimetres. */
const MARGIN = 6;

/** Where the table rows and the blocks marked `data-whole` lie in the element's picture, and those marked `data-repeats`. */
function partsOf(element: HTMLElement): { whole: Span[]; repeated: RepeatedPart[] } {
  const origin = element.getBoundingClientRect().top;
  function spanOf(part: Element): Span {
    const { top, bottom } = part.getBoundingClientRect();
    return { top: Math.round((top - origin) * PICTURE_SCALE), bottom: Math.round((bottom - origin) * PICTURE_SCALE) };
  }
  return {
    whole: [...element.querySelectorAll("tr, [data-whole]")].map(spanOf),
    // A head stands before its body, and a foot after it.
    repeated: [...element.querySelectorAll("[data-repeats]")].flatMap((part) => {
      const body = part.nextElementSibling ?? part.previousElementSibling;
      return body ? { ...spanOf(part), body: spanOf(body) } : [];
    }),
  };
}

/** The element's picture on A4 pages, each encoded by the browser: in script that takes many times as long. */
async function pagePictures(
  element: HTMLElement,
  margin: number,
  { whole, repeated }: ReturnType<typeof partsOf>,
  type: "image/png" | "image/jpeg",
): Promise<Blob[]> {
  const picture = await elementPicture(element);
  const pixels = (millimetres: number) => Math.floor((millimetres * picture.width) / (A4_MM.width - 2 * margin));
  const pages: Blob[] = [];
  for (const strips of pageStrips(picture.height, pixels(A4_MM.height - 2 * margin), whole, repeated)) {
    const page = whiteCanvas(picture.width + 2 * pixels(margin), pixels(A4_MM.height));
    let filled = pixels(margin);
    for (const { top, bottom } of strips) {
      const size = [picture.width, bottom - top] as const;
      page.drawImage(picture, 0, top, ...size, pixels(margin), filled, ...size);
      filled += bottom - top;
    }
    pages.push(await encodePage(page.canvas, type));
  }
  return pages;
}

/** Prints a part of the screen, as wide as an A4 page within its margin and on as many pages as it needs. */
export async function printElement(element: HTMLElement): Promise<void> {
  // Until its fonts have loaded, a layout that was just chosen is set in others, and its rows lie elsewhere.
  await document.fonts.ready;
  const pages = await pagePictures(element, MARGIN, partsOf(element), "image/png");
  await printPictures(pages, A4_POINTS);
}

/** The same picture as a file, from edge to edge, each page going on exactly where the last one ended. */
export async function continuousPdfOf(element: HTMLElement): Promise<Blob> {
  // A JPEG goes into the file as it is, where a PNG would be unpacked and packed again.
  const [pages, { jsPDF }] = await Promise.all([
    pagePictures(element, 0, { whole: [], repeated: [] }, "image/jpeg"),
    import("jspdf"),
  ]);
  const pdf = new jsPDF({ unit: "mm", format: "a4" });
  for (const [index, page] of pages.entries()) {
    if (index > 0) pdf.addPage();
    pdf.addImage(new Uint8Array(await page.arrayBuffer()), "JPEG", 0, 0, A4_MM.width, A4_MM.height, `page${index}`);
  }
  return pdf.output("blob");
}

import { jsPDF } from "jspdf";
import { domToCanvas } from "modern-screenshot";
import { heightOf, pageStrips, type RepeatedPart, type Span } from "./pageStrips.ts";

/** In millimetres. */
const A4 = { width: 210, height: 297 };
const MARGIN = 6;
const SCALE = 2;

/** Where the table rows and the blocks marked `data-whole` lie in the element's picture, and those marked `data-repeats`. */
function partsOf(element: HTMLElement): { whole: Span[]; repeated: RepeatedPart[] } {
  const origin = element.getBoundingClientRect().top;
  function spanOf(part: Element): Span {
    const { top, bottom } = part.getBoundingClientRect();
    return { top: Math.round((top - origin) * SCALE), bottom: Math.round((bottom - origin) * SCALE) };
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

async function picturePdf(
  element: HTMLElement,
  margin: number,
  { whole, repeated }: ReturnType<typeof partsOf>,
): Promise<Blob> {
  // Computed styles are copied to every node. The theme's hundreds of variables have done their work in them already.
  const includeStyleProperties = [...getComputedStyle(element)].filter((name) => !name.startsWith("--"));
  const picture = await domToCanvas(element, { scale: SCALE, backgroundColor: "#fff", includeStyleProperties });
  const pdf = new jsPDF({ unit: "mm", format: "a4", compress: true });
  const width = A4.width - 2 * margin;
  const pageHeight = Math.floor((picture.width * (A4.height - 2 * margin)) / width);
  for (const [index, strips] of pageStrips(picture.height, pageHeight, whole, repeated).entries()) {
    const page = Object.assign(document.createElement("canvas"), { width: picture.width, height: heightOf(strips) });
    let filled = 0;
    for (const { top, bottom } of strips) {
      const size = [picture.width, bottom - top] as const;
      page.getContext("2d")?.drawImage(picture, 0, top, ...size, 0, filled, ...size);
      filled += bottom - top;
    }
    if (index > 0) pdf.addPage();
    const height = (page.height * width) / page.width;
    // Left to itself, the library takes its slowest compression.
    pdf.addImage({ imageData: page, format: "PNG", x: margin, y: margin, width, height, compression: "FAST" });
  }
  return pdf.output("blob");
}

/** A picture of a part of the screen, as wide as an A4 page within its margin and on as many pages as it needs. */
export const pdfOfElement = (element: HTMLElement) => picturePdf(element, MARGIN, partsOf(element));

/** The same picture from edge to edge, each page going on exactly where the last one ended. */
export const continuousPdfOf = (element: HTMLElement) => picturePdf(element, 0, { whole: [], repeated: [] });

import { jsPDF } from "jspdf";
import { domToCanvas } from "modern-screenshot";
import { pageEnds } from "./pageEnds.ts";

/** In millimetres. */
const A4 = { width: 210, height: 297 };
const MARGIN = 6;
const SCALE = 2;

/** Where the table rows, and the blocks marked `data-whole`, lie in the element's picture. */
function wholeParts(element: HTMLElement, scale: number) {
  const origin = element.getBoundingClientRect().top;
  return [...element.querySelectorAll("tr, [data-whole]")].map((part) => {
    const { top, bottom } = part.getBoundingClientRect();
    return { top: Math.round((top - origin) * scale), bottom: Math.round((bottom - origin) * scale) };
  });
}

/** A picture of a part of the screen, as wide as an A4 page within its margin and on as many pages as it needs. */
export async function pdfOfElement(element: HTMLElement): Promise<Blob> {
  const picture = await domToCanvas(element, { scale: SCALE, backgroundColor: "#fff" });
  const pdf = new jsPDF({ unit: "mm", format: "a4", compress: true });
  const width = A4.width - 2 * MARGIN;
  const pageHeight = Math.floor((picture.width * (A4.height - 2 * MARGIN)) / width);
  let top = 0;
  for (const end of pageEnds(picture.height, pageHeight, wholeParts(element, SCALE))) {
    const slice = Object.assign(document.createElement("canvas"), { width: picture.width, height: end - top });
    slice.getContext("2d")?.drawImage(picture, 0, -top);
    if (top > 0) pdf.addPage();
    pdf.addImage(slice, "PNG", MARGIN, MARGIN, width, (slice.height * width) / slice.width);
    top = end;
  }
  return pdf.output("blob");
}

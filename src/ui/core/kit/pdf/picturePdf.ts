import { jsPDF } from "jspdf";
import { domToCanvas } from "modern-screenshot";

/** In millimetres, on an A4 page. */
const MARGIN = 6;
const WIDTH = 198;
const HEIGHT = 285;

/** A picture of a part of the screen, as wide as an A4 page and on as many pages as it needs. */
export async function pdfOfElement(element: HTMLElement): Promise<Blob> {
  const picture = await domToCanvas(element, { scale: 2, backgroundColor: "#fff" });
  const pdf = new jsPDF({ unit: "mm", format: "a4", compress: true });
  const pageHeight = Math.floor((picture.width * HEIGHT) / WIDTH);
  for (let top = 0; top < picture.height; top += pageHeight) {
    const slice = document.createElement("canvas");
    slice.width = picture.width;
    slice.height = Math.min(pageHeight, picture.height - top);
    slice.getContext("2d")?.drawImage(picture, 0, -top);
    if (top > 0) pdf.addPage();
    pdf.addImage(slice, "PNG", MARGIN, MARGIN, WIDTH, (slice.height * WIDTH) / slice.width);
  }
  return pdf.output("blob");
}

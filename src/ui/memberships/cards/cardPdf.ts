import { A4_MM } from "#shared/printing/paper.ts";

const MARGIN = 5;

/** The card in the middle of an A4 page. A pixel counts as a millimetre, and only a card that is too large is scaled. */
export async function writeCardPdf(imageData: string): Promise<Blob> {
  const { jsPDF } = await import("jspdf");
  const pdf = new jsPDF({ orientation: "portrait", unit: "mm", format: "a4" });
  const picture = pdf.getImageProperties(imageData);
  const scale = Math.min((A4_MM.width - 2 * MARGIN) / picture.width, (A4_MM.height - 2 * MARGIN) / picture.height, 1);
  const [width, height] = [picture.width * scale, picture.height * scale];
  pdf.addImage({
    imageData,
    x: (A4_MM.width - width) / 2,
    y: (A4_MM.height - height) / 2,
    width,
    height,
    compression: "SLOW",
  });
  return pdf.output("blob");
}

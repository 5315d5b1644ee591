const A4 = { width: 210, height: 297, margin: 5 };

/** The card in the middle of an A4 page. A pixel counts as a millimetre, and only a card that is too large is scaled. */
export async function writeCardPdf(imageData: string): Promise<Blob> {
  const { jsPDF } = await import("jspdf");
  const pdf = new jsPDF({ orientation: "portrait", unit: "mm", format: "a4" });
  const picture = pdf.getImageProperties(imageData);
  const scale = Math.min((A4.width - 2 * A4.margin) / picture.width, (A4.height - 2 * A4.margin) / picture.height, 1);
  const [width, height] = [picture.width * scale, picture.height * scale];
  pdf.addImage({
    imageData,
    x: (A4.width - width) / 2,
    y: (A4.height - height) / 2,
    width,
    height,
    compression: "SLOW",
  });
  return pdf.output("blob");
}

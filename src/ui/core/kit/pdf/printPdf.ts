import type { PdfPage } from "./pdfReader.ts";

const PIXELS_PER_POINT = 300 / 72;

/** Drops the frame of the last print. It stays until the next one, as printing may go on after its dialog closes. */
let releaseLastPrint = () => {};

export async function encodePage(canvas: HTMLCanvasElement, type = "image/png"): Promise<Blob> {
  const picture = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, type));
  if (!picture) throw new Error("A page could not be drawn");
  return picture;
}

/** Opens the system's print dialog on pages of this size in points, one for each picture. */
export async function printPictures(
  pictures: Blob[],
  { width, height }: Pick<PdfPage, "width" | "height">,
): Promise<void> {
  releaseLastPrint();
  const frame = document.body.appendChild(document.createElement("iframe"));
  frame.hidden = true;
  const addresses = pictures.map((picture) => URL.createObjectURL(picture));
  releaseLastPrint = () => {
    frame.remove();
    for (const address of addresses) URL.revokeObjectURL(address);
  };

  const sheet = frame.contentDocument;
  if (!sheet) throw new Error("The print frame could not be opened");
  sheet.head.appendChild(sheet.createElement("style")).textContent = `
    @page { size: ${width}pt ${height}pt; margin: 0 }
    html, body { margin: 0; height: 100% }
    img { display: block; width: 100%; height: 100%; object-fit: contain; break-inside: avoid }`;
  const images = addresses.map((src) => Object.assign(sheet.createElement("img"), { src }));
  sheet.body.append(...images);
  await Promise.all(
    images.map(
      (image) =>
        new Promise((resolve, reject) => {
          image.onload = resolve;
          image.onerror = () => reject(new Error("A page could not be loaded for printing"));
        }),
    ),
  );
  frame.contentWindow?.print();
}

/** Opens the system's print dialog on a PDF. Its pages go as pictures, so no host needs a PDF plug-in. */
export async function printPdf(file: Blob): Promise<void> {
  const { openPdf } = await import("./pdfReader.ts");
  const { pages, close } = await openPdf(file);
  try {
    const pictures: Blob[] = [];
    // One at a time: a page at this resolution takes 35 MB until it is encoded.
    for (const page of pages)
      pictures.push(await encodePage(await page.draw(Math.round(page.width * PIXELS_PER_POINT))));
    if (pages[0]) await printPictures(pictures, pages[0]);
  } finally {
    await close();
  }
}

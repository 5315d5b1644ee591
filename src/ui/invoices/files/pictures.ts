import { inlineRemoteImage } from "#ui/core/kit/images/remoteImage.ts";

/** Over 300 dots an inch for a logo or a signature in any theme. More would only swell the file and slow its writing. */
const BOX = { width: 500, height: 220 };

/** A picture of any format as PNG, which the PDF kit can embed. One that cannot be had is left out of the invoice. */
export async function embeddedPicture(source: string | null | undefined): Promise<string | undefined> {
  if (!source) return undefined;
  try {
    const image = Object.assign(new Image(), { crossOrigin: "anonymous", src: await inlineRemoteImage(source) });
    await image.decode();
    const scale = Math.min(BOX.width / image.naturalWidth, BOX.height / image.naturalHeight);
    const canvas = document.createElement("canvas");
    canvas.width = Math.ceil(image.naturalWidth * scale);
    canvas.height = Math.ceil(image.naturalHeight * scale);
    canvas.getContext("2d")?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/png");
  } catch {
    return undefined;
  }
}

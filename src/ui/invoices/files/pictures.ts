import { api } from "#ui/core/bridge.ts";

/** Enough for a logo or a signature in print, and it keeps a photograph from swelling the file. */
const MAX_SIDE = 500;

/** A picture on the web as a data URL, fetched by the back end; any other source, or one that fails, as it is. */
async function inlineRemoteImage(source: string): Promise<string> {
  if (!/^https?:\/\//i.test(source)) return source;
  return (await api.fetchRemoteImage({ url: source }).catch(() => null)) || source;
}

/** A picture of any format as PNG, which the PDF kit can embed. One that cannot be had is left out of the invoice. */
export async function embeddedPicture(source: string | null | undefined): Promise<string | undefined> {
  if (!source) return undefined;
  try {
    const image = Object.assign(new Image(), { crossOrigin: "anonymous", src: await inlineRemoteImage(source) });
    await image.decode();
    const scale = MAX_SIDE / Math.max(image.naturalWidth, image.naturalHeight);
    const canvas = document.createElement("canvas");
    canvas.width = Math.ceil(image.naturalWidth * scale);
    canvas.height = Math.ceil(image.naturalHeight * scale);
    canvas.getContext("2d")?.drawImage(image, 0, 0, canvas.width, canvas.height);
    return canvas.toDataURL("image/png");
  } catch {
    return undefined;
  }
}

/** In percent of the picture's sides. */
interface CropArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

export interface PictureLimits {
  /** The longest side of the result, in pixels. */
  maxSide: number;
  /** The largest file. PNG has no quality to give up, so a picture that is too heavy is made smaller. */
  maxBytes?: number;
}

const SHRINK_STEP = 0.9;

const bytesOf = (dataUrl: string) => (dataUrl.length * 3) / 4;

/** Cuts an area out of a picture, as a PNG data URL within the limits. */
export async function cropToPng(source: string, area: CropArea, limits: PictureLimits): Promise<string> {
  const image = Object.assign(new Image(), { crossOrigin: "anonymous", src: source });
  await image.decode();
  const [across, down] = [image.naturalWidth / 100, image.naturalHeight / 100];
  const [width, height] = [area.width * across, area.height * down];
  const canvas = document.createElement("canvas");
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No 2D context");
  for (let scale = Math.min(1, limits.maxSide / Math.max(width, height)); ; scale *= SHRINK_STEP) {
    canvas.width = Math.max(1, Math.round(width * scale));
    canvas.height = Math.max(1, Math.round(height * scale));
    context.imageSmoothingQuality = "high";
    context.drawImage(image, area.x * across, area.y * down, width, height, 0, 0, canvas.width, canvas.height);
    const png = canvas.toDataURL("image/png");
    if (!limits.maxBytes || bytesOf(png) <= limits.maxBytes) return png;
  }
}

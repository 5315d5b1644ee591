export interface CropArea {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Cuts an area, in the picture's own pixels, out of a picture; the result's longer side is at most `maxSide`. */
export async function cropToPng(source: string, area: CropArea, maxSide: number): Promise<string> {
  const image = Object.assign(new Image(), { crossOrigin: "anonymous", src: source });
  await image.decode();
  const scale = Math.min(1, maxSide / Math.max(area.width, area.height));
  const canvas = document.createElement("canvas");
  canvas.width = Math.max(1, Math.round(area.width * scale));
  canvas.height = Math.max(1, Math.round(area.height * scale));
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No 2D context");
  context.imageSmoothingQuality = "high";
  // The area may reach beyond the picture, which leaves a transparent margin.
  context.drawImage(image, -area.x * scale, -area.y * scale, image.naturalWidth * scale, image.naturalHeight * scale);
  return canvas.toDataURL("image/png");
}

/** Draws a picture onto a white square, of the picture's own width unless a side is given. */
export async function toJpeg(source: string, { side, quality }: { side?: number; quality: number }): Promise<string> {
  const image = Object.assign(new Image(), { src: source });
  await image.decode();
  const size = side ?? image.naturalWidth;
  const canvas = Object.assign(document.createElement("canvas"), { width: size, height: size });
  const context = canvas.getContext("2d");
  if (!context) throw new Error("No 2D context");
  // JPEG has no transparency, and would turn it black.
  context.fillStyle = "#fff";
  context.fillRect(0, 0, size, size);
  context.drawImage(image, 0, 0, size, size);
  return canvas.toDataURL("image/jpeg", quality);
}

/*
 * Turns text into one-bit images for a label printer. Loading the module registers the bundled
 * fonts, and one tiny shared canvas serves to measure text. Rendering measures a text, draws it
 * enlarged, scales it down and crops it to its ink. Cropping and rotating both go through
 * packBitmap, which asks a test for each dot, so the byte format is written in one place.
 */
import { createCanvas, GlobalFonts } from "@napi-rs/canvas";
import { indianScripts } from "#shared/printing/alphabets.ts";
import { familyOf, LABEL_FONT_FAMILY, readFont } from "../fonts.ts";

export const TEXT_FONT_SIZE = 18;
const TEXT_ALPHA_THRESHOLD = 96;
const TEXT_RENDER_SCALE = 4;

/** Rows from the top, eight dots to a byte from its highest bit. A cleared bit is printed. */
export interface MonoBitmap {
  width: number;
  height: number;
  widthBytes: number;
  data: Uint8Array;
}

type InkTest = (x: number, y: number) => boolean;

export function packBitmap(width: number, height: number, isInk: InkTest): MonoBitmap {
  const widthBytes = Math.ceil(width / 8);
  const data = Uint8Array.from({ length: widthBytes * height }, (_, index) => {
    const left = (index % widthBytes) * 8;
    const y = Math.floor(index / widthBytes);
    let byte = 0xff;
    // Stopping at the width leaves the filler bits of a row's last byte set, so they stay
    // unprinted: 10 dots take 2 bytes, and the last 6 bits remain 1.
    for (let x = left; x < Math.min(left + 8, width); x++) if (isInk(x, y)) byte ^= 0x80 >> (x - left);
    return byte;
  });
  return { width, height, widthBytes, data };
}

/** Text then reads from the bottom up. */
export function rotateBitmapLeft({ width, height, widthBytes, data }: MonoBitmap): MonoBitmap {
  const isInk: InkTest = (x, y) => !((data[y * widthBytes + (x >> 3)] ?? 0xff) & (0x80 >> (x % 8)));
  // The source's right column becomes the top row, and width and height change places.
  return packBitmap(height, width, (x, y) => isInk(width - 1 - y, x));
}

function cropToInk(width: number, height: number, isInk: InkTest): MonoBitmap {
  // The edges start inside out, so the first inked dot sets all four. Rows come in order, so the
  // latest inked y is the bottom.
  let [left, top, right, bottom] = [width, height, -1, -1];
  for (let y = 0; y < height; y++) {
    for (let x = 0; x < width; x++) {
      if (!isInk(x, y)) continue;
      [left, top, right, bottom] = [Math.min(left, x), Math.min(top, y), Math.max(right, x), y];
    }
  }
  // Without ink there is still one blank dot, so no bitmap has a size of zero.
  if (right < 0) return packBitmap(1, 1, () => false);
  return packBitmap(right - left + 1, bottom - top + 1, (x, y) => isInk(left + x, top + y));
}

for (const script of indianScripts) GlobalFonts.register(readFont(script), familyOf(script));

const ruler = createCanvas(1, 1).getContext("2d");
const fontOf = (size: number, weight: number) => `${weight} ${size.toFixed(2)}px ${LABEL_FONT_FAMILY}`;

export function measureText(text: string, size: number, weight = 600): number {
  ruler.font = fontOf(size, weight);
  return ruler.measureText(text).width;
}

/** A text as printed dots, with no blank border. It is shrunk to `maxWidth`, never enlarged. */
export function renderCompactText(value: string, { maxWidth = Infinity, size = TEXT_FONT_SIZE, weight = 600 } = {}) {
  const text = value || "-";
  // A text 192 wide with a maxWidth of 100 gets 96 / 192, half the size. The inner limits prevent
  // a division by zero and a negative size.
  const fontSize = size * Math.min(1, Math.max(1, maxWidth - 4) / Math.max(1, measureText(text, size, weight)));
  const width = Math.ceil(measureText(text, fontSize, weight)) + 4;
  const height = Math.ceil(fontSize * 1.8) + 4;

  const large = createCanvas(width * TEXT_RENDER_SCALE, height * TEXT_RENDER_SCALE).getContext("2d");
  large.scale(TEXT_RENDER_SCALE, TEXT_RENDER_SCALE);
  large.font = fontOf(fontSize, weight);
  // Low enough for the vowel signs that Indian scripts set above the line.
  large.fillText(text, 2, Math.round(fontSize * 1.25));

  const small = createCanvas(width, height).getContext("2d");
  small.imageSmoothingQuality = "high";
  small.drawImage(large.canvas, 0, 0, width, height);
  const { data } = small.getImageData(0, 0, width, height);
  // The canvas starts transparent, so the fourth byte of a pixel tells how much ink covers it.
  return cropToInk(width, height, (x, y) => (data[(y * width + x) * 4 + 3] ?? 0) >= TEXT_ALPHA_THRESHOLD);
}

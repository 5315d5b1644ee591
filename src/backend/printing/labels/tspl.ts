/*
 * Writes a label job as the bytes of TSPL, a label printer's command language. The header with the
 * sheet's size comes once, then one body per label. A body clears the image, places what
 * layOutLabel returned and prints one copy. Texts travel as bitmaps, while the printer draws the
 * barcode itself from its code.
 */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { LabelSettings } from "#shared/labels/labelSettings.ts";
import type { MonoBitmap } from "./bitmap.ts";
import { type LabelText, layOutLabel, type PlacedBitmap, renderBusinessName } from "./layout.ts";

const TSPL_FORMATS = { CODE128: "128", EAN13: "EAN13" };

const textCommand = (command: string) => Buffer.from(`${command}\r\n`, "ascii");

function bitmapCommand({ bitmap: { widthBytes, height, data }, x, y }: PlacedBitmap): Buffer {
  // Places may be halves, as when a strip is centred in the height, or fall below zero after the
  // shifts. The command gets whole numbers from 0 up.
  const place = [x, y].map((value) => Math.max(0, Math.floor(value))).join();
  // The data is raw bytes whose length follows from widthBytes and height, so it must not pass
  // through a text encoding.
  return Buffer.concat([Buffer.from(`BITMAP ${place},${widthBytes},${height},0,`), data, textCommand("")]);
}

function buildTsplHeader({ width, height, gap }: LabelSettings): Buffer {
  const lines = [
    `SIZE ${width} mm,${height} mm`,
    `GAP ${gap} mm,0 mm`,
    "DIRECTION 0",
    "REFERENCE 0,0",
    "SPEED 3",
    "DENSITY 7",
  ];
  return Buffer.concat(lines.map(textCommand));
}

function buildTsplLabelBody(label: LabelText, strips: MonoBitmap[], settings: LabelSettings): Buffer {
  const { businessName, divider, name, barcode, code, price } = layOutLabel(label, strips, settings);
  const { x, y, height, moduleWidth } = barcode;
  // The printer adds the check digit.
  const content = settings.format === "EAN13" ? label.code.slice(0, 12) : label.code;
  return Buffer.concat([
    textCommand("CLS"),
    ...businessName.map(bitmapCommand),
    ...divider.map((dot) => textCommand(`BAR ${dot.x},${dot.y},${dot.width},${dot.height}`)),
    ...name.map(bitmapCommand),
    textCommand(
      `BARCODE ${x},${y},"${TSPL_FORMATS[settings.format]}",${height},0,0,${moduleWidth},${moduleWidth},"${content}"`,
    ),
    bitmapCommand(code),
    bitmapCommand(price),
    textCommand("PRINT 1,1"),
  ]);
}

/** All labels as one job. Copies of a label are drawn once, and other work gets a turn between two labels. */
export async function buildLabelJob(
  labels: LabelText[],
  businessName: string,
  settings: LabelSettings,
): Promise<Buffer> {
  const strips = renderBusinessName(businessName, settings);
  const drawn = new Map<string, Buffer>();
  const parts = [buildTsplHeader(settings)];
  for (const label of labels) {
    // The key holds the whole text of a label, so equal labels share one buffer, yet each still
    // adds its body in the given order.
    const key = JSON.stringify(label);
    const body = drawn.get(key) ?? buildTsplLabelBody(label, strips, settings);
    drawn.set(key, body);
    parts.push(body);
    await nextTurn();
  }
  return Buffer.concat(parts);
}

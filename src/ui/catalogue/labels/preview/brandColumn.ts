import { wrapTextToWidth } from "#shared/labels/text.ts";
import { labelFont, textWidth } from "../labelFont.ts";
import type { LabelStyle } from "../labelRun.ts";

/** The business's name stands upright at the left of a label. `room` is what its lines take there, in millimetres. */
export function brandColumn({ businessName, height }: LabelStyle) {
  const lines = wrapTextToWidth(businessName, height * 4 - 6, (line) => textWidth(line, labelFont(10, 600)));
  const width = 0.75 + 2.75 * lines.length;
  return { lines, width, room: lines.length > 0 ? width + 1.75 : 0 };
}

import type { Barcode } from "#shared/labels/barcode.ts";
import type { LabelStyle } from "../labelRun.ts";
import { brandColumn } from "../preview/brandColumn.ts";

/** The narrowest bar: as retail codes have it, and the least that an office printer and a hand scanner resolve. */
const MODULE = { usual: 0.33, least: 0.17 };

/** The blank modules that a scanner needs on either side. */
const QUIET_ZONE = 10;

export const isReadable = (module: number) => module >= MODULE.least;

/**
 * How wide a code's narrowest bar may be, in millimetres, where the bars have `room` and stand alone on `blank`.
 * Nothing when no scanner could read it.
 */
export function moduleWidth({ modules }: Barcode, room: number, blank: number): number | undefined {
  const module = Math.min(MODULE.usual, room / modules, blank / (modules + 2 * QUIET_ZONE));
  return isReadable(module) ? module : undefined;
}

/** The same on a label of a roll, as the back end lays it out. */
export function rollModuleWidth(barcode: Barcode, style: LabelStyle): number | undefined {
  const brand = brandColumn(style);
  const blank = style.width - brand.room;
  return moduleWidth(barcode, blank - (brand.room > 0 ? 3 : 6), blank);
}

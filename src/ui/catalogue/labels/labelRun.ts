import type { LabelSettings, LabelSize } from "#shared/labels/labelSettings.ts";
import { A4_MM } from "#shared/printing/paper.ts";
import { type Amount, toFixed2 } from "#shared/values/money.ts";

export interface LabelProduct {
  id: number;
  name: string;
  code: string;
  sale_price: Amount;
  category_id?: number | string | null;
}

export type LabelOutput = "direct" | "a4" | "openLabel";

/** What all labels of a run have in common. */
export interface LabelStyle extends LabelSettings {
  /** Empty when it is not shown. */
  businessName: string;
}

export interface LabelRun {
  products: readonly LabelProduct[];
  copies: number;
  style: LabelStyle;
}

/** One physical label. */
export interface LabelSlot {
  product: LabelProduct;
  copyIndex: number;
}

export const labelTotal = ({ products, copies }: LabelRun) => products.length * copies;

/** A stretch of the run, in which each product's copies follow one another. */
export function expandLabelCopies(
  { products, copies }: Omit<LabelRun, "style">,
  offset = 0,
  count = Infinity,
): LabelSlot[] {
  const slots: LabelSlot[] = [];
  for (let position = offset; slots.length < count; position++) {
    const product = products[Math.floor(position / copies)];
    if (!product) break;
    slots.push({ product, copyIndex: position % copies });
  }
  return slots;
}

/** Paise are shown only where there are any. */
export function priceOf({ sale_price }: Pick<LabelProduct, "sale_price">): string {
  const price = toFixed2(sale_price);
  return Number.isInteger(price) ? String(price) : price.toFixed(2);
}

const MARGIN = 10;

/** In millimetres. */
export const A4 = {
  margin: MARGIN,
  usableWidth: A4_MM.width - 2 * MARGIN,
  usableHeight: A4_MM.height - 2 * MARGIN,
  rowGap: 2,
};

/** The usual 50 × 25 label is laid in a larger cell, so that it fills a sheet of 24. */
export function a4Grid({ width, height }: LabelSize) {
  const { usableWidth, usableHeight, rowGap } = A4;
  const isUsual = width === 50 && height === 25;
  const columns = isUsual ? 3 : Math.floor(usableWidth / width);
  const rows = isUsual ? 8 : Math.floor((usableHeight + rowGap) / (height + rowGap));
  return {
    columns,
    rows,
    capacity: Math.max(1, columns * rows),
    cellWidth: isUsual ? usableWidth / columns : width,
    cellHeight: isUsual ? (usableHeight - rowGap * (rows - 1)) / rows : height,
  };
}

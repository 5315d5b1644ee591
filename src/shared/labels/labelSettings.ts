export const barcodeFormats = ["CODE128", "EAN13"] as const;

export type BarcodeFormat = (typeof barcodeFormats)[number];

/** In millimetres. */
export interface LabelSize {
  width: number;
  height: number;
  /** Between two labels of a roll. */
  gap: number;
}

export interface LabelSettings extends LabelSize {
  format: BarcodeFormat;
}

export const defaultLabelSize: LabelSize = { width: 50, height: 25, gap: 2 };

const labelLimits = {
  width: { min: 20, max: 150 },
  height: { min: 20, max: 500 },
  gap: { min: 0, max: 25 },
};

export function isPrintableSize(size: LabelSize): boolean {
  const fits = (side: keyof LabelSize) => size[side] >= labelLimits[side].min && size[side] <= labelLimits[side].max;
  return fits("width") && fits("height") && fits("gap");
}

export const nameTooLongMessage = "The full product name needs a taller label";

export const codeTooLongMessage = "Barcode is too long for the selected label size";

/** A product that a label of the chosen size cannot hold. The user is told the reason and the product. */
export class LabelMisfit extends Error {
  readonly productName: string;

  constructor(reason: string, productName: string) {
    super(reason);
    this.productName = productName;
  }
}

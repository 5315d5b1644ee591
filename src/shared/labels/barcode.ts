import { code128, type DrawingContext, ean13 } from "bwip-js/generic";
import type { BarcodeFormat } from "./labelSettings.ts";

/** Lengths count modules, the narrowest bars. There are no quiet zones. */
export interface Barcode {
  modules: number;
  bars: { left: number; width: number }[];
}

function hasCheckDigit(digits: string): boolean {
  return [...digits].reduce((sum, digit, place) => sum + Number(digit) * (place % 2 ? 3 : 1), 0) % 10 === 0;
}

/** The encoder would also take add-ons and letters beyond ASCII, which no scanner reads back as the product's code. */
const symbologies = {
  CODE128: { encode: code128, accepts: (code: string) => /^\p{ASCII}{1,200}$/u.test(code) },
  EAN13: {
    encode: ean13,
    // To twelve digits the encoder would add a thirteenth, which the product's code does not have.
    accepts: (code: string) => /^\d{13}$/.test(code) && hasCheckDigit(code),
  },
};

export function isValidBarcode(code: string | null | undefined, format: BarcodeFormat): boolean {
  return symbologies[format].accepts(code ?? "");
}

function barCollector(): DrawingContext<Barcode> {
  const bars: Barcode["bars"] = [];
  const ignore = () => {};
  return {
    scale: () => null,
    measure: () => ({ width: 0, ascent: 0, descent: 0 }),
    // A bar comes as a line down its middle, rounded up to a whole module.
    line: (middle, _top, _x, _bottom, width) => void bars.push({ left: middle - Math.ceil(width / 2), width }),
    end: () => ({ bars, modules: Math.max(...bars.map(({ left, width }) => left + width)) }),
    init: ignore,
    polygon: ignore,
    hexagon: ignore,
    ellipse: ignore,
    fill: ignore,
    text: ignore,
  };
}

export function encodeBarcode(code: string, format: BarcodeFormat): Barcode {
  if (!isValidBarcode(code, format)) throw new Error(`Invalid code for ${format}`);
  return symbologies[format].encode({ bcid: format.toLowerCase(), text: code, scale: 1 }, barCollector());
}

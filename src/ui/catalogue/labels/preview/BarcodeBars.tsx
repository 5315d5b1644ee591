import type { CSSProperties } from "react";
import { encodeBarcode, isValidBarcode } from "#shared/labels/barcode.ts";
import type { BarcodeFormat } from "#shared/labels/labelSettings.ts";
import { translate } from "#ui/i18n/index.ts";

/** A module's width unless the styles give the bars another size. */
export const MODULE_PIXELS = 2;

/** The bars of a code, stretched to the size that the styles give them. */
export function BarcodeBars({ code, format }: { code: string; format: BarcodeFormat }) {
  if (!isValidBarcode(code, format)) {
    return <div className="bulk-barcode-invalid">{`${translate("Invalid code for")} ${format}`}</div>;
  }
  const { modules, bars } = encodeBarcode(code, format);
  return (
    <svg
      role="img"
      aria-label={code}
      width={MODULE_PIXELS * modules}
      height={60}
      style={{ "--modules": modules } as CSSProperties}
      viewBox={`0 0 ${modules} 1`}
      preserveAspectRatio="none"
    >
      <path d={bars.map(({ left, width }) => `M${left} 0h${width}v1h-${width}z`).join("")} />
    </svg>
  );
}

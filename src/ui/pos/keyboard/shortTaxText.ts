import { isUntaxedCode } from "#shared/gst/lineTax.ts";

/** A tax as the narrow cart column names it: "18%" for "GST @ 18%". */
export function shortTaxText(code: string, label: string): string {
  const rate = /(\d+(?:\.\d+)?)\s*%/.exec(label)?.[1];
  if (rate) return `${rate}%`;
  return (!isUntaxedCode(code) && label.replace(/^gst\s*/i, "")) || "0%";
}

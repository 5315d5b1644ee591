import type { ReceiptLine } from "./receiptLines.ts";
import classes from "./ThermalReceipt.module.css";

/** The back end prints this element's text, or its markup without our style sheet: hence the `b`. */
export function ThermalReceipt({ lines, rootId }: { lines: ReceiptLine[]; rootId: string }) {
  return (
    <div id={rootId} className={classes.receipt}>
      {lines.map(({ text, isBold }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line has nothing but its place
        <div key={index}>{isBold ? <b>{text}</b> : text}</div>
      ))}
    </div>
  );
}

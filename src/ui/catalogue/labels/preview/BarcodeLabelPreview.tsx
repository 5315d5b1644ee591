/*
 * Renders one label as HTML, with an optional column for the business name beside the product's
 * name, bars, code and price. On an A4 sheet, the name's type is then shrunk in the page itself
 * until the card holds its content.
 */
import { memo, useLayoutEffect, useRef } from "react";
import { type LabelProduct, type LabelStyle, priceOf } from "../labelRun.ts";
import { BarcodeBars } from "./BarcodeBars.tsx";
import { brandColumn } from "./brandColumn.ts";
import "./labels.css";

function shrinkNameToFit(card: HTMLElement, name: HTMLElement): void {
  // Goes down from 11 pixels in quarter steps and stops at the first size that fits. Each reading
  // of the card's height reflects the size just set. If nothing fits, the name stays at 1 pixel.
  for (let size = 11; size >= 1; size -= 0.25) {
    name.style.fontSize = `${size}px`;
    if (card.scrollHeight <= card.clientHeight) return;
  }
}

interface LabelProps {
  product: LabelProduct;
  style: LabelStyle;
  isA4?: boolean;
}

/** One label. The back end styles the same class names when it prints this markup. */
export const BarcodeLabelPreview = memo(function BarcodeLabelPreview({ product, style, isA4 }: LabelProps) {
  const card = useRef<HTMLDivElement>(null);
  const name = useRef<HTMLDivElement>(null);
  // Has no dependency list, so it measures again after each render, and it does so before the
  // browser paints, so the full-size name does not flash up. Labels of a roll skip it.
  useLayoutEffect(() => {
    if (isA4 && card.current && name.current) shrinkNameToFit(card.current, name.current);
  });

  const brand = brandColumn(style);
  const isBranded = brand.room > 0;
  const classes = ["bulk-barcode-card", isBranded && "bulk-barcode-card-branded", !isA4 && "bulk-barcode-card-compact"];
  return (
    <div ref={card} className={classes.filter(Boolean).join(" ")}>
      {isBranded && (
        <div className="bulk-barcode-brand" style={{ width: `${brand.width}mm` }}>
          {brand.lines.map((line, index) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a line is known only by its place
            <span key={index}>{line}</span>
          ))}
        </div>
      )}
      <div className="bulk-barcode-content" style={isBranded ? { marginLeft: `${brand.room}mm` } : undefined}>
        <div ref={name} className="bulk-barcode-business" title={product.name || "-"}>
          {product.name || "-"}
        </div>
        <BarcodeBars code={product.code} format={style.format} />
        <div className="bulk-barcode-code">{product.code || "-"}</div>
        <div className="bulk-barcode-price">{`₹ ${priceOf(product)}`}</div>
      </div>
    </div>
  );
});

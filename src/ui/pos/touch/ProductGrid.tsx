/*
 * Shows products as a scrolling grid of cards, with the quantity on the bill at each. The measured
 * width sets the number of columns, this sets the number of rows, and the virtualizer picks the
 * rows to draw. Taps on a card dispatch to the store, and the new quantity returns through
 * `lines`.
 */
import { Box } from "@mantine/core";
import { useElementSize } from "@mantine/hooks";
import { IconPhoto } from "@tabler/icons-react";
import { useVirtualizer } from "@tanstack/react-virtual";
import { memo, useRef } from "react";
import type { ProductGraph } from "#shared/records/index.ts";
import { imageSourceOf, ProductImagePreview } from "#ui/catalogue/index.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import type { BillLine } from "#ui/vouchers/index.ts";
import { pickProduct } from "../engine/actions.ts";
import { Stepper } from "./Stepper.tsx";
import { takeOneOff } from "./takeOneOff.ts";
import classes from "./touch.module.css";

/**
 * The least width of a card; the columns share what is left over. A width of 800 gives 4 columns,
 * as 5 would need 950.
 */
const CARD_WIDTH = 190;
/**
 * Rows are not measured once drawn, so this is their real height and has to fit the card's styles.
 */
const ROW_HEIGHT = 124;

/**
 * Drawn again only when its product or its line is another object, so a change to one line need
 * not redraw the other cards.
 */
const ProductCard = memo(function ProductCard({ product, line }: { product: ProductGraph; line?: BillLine }) {
  const dispatch = useAppDispatch();
  const add = () => dispatch(pickProduct(product));
  const image = product.product_images?.[0];
  return (
    <div className={classes.card}>
      <button
        type="button"
        className={classes.face}
        aria-label={product.name}
        aria-pressed={Boolean(line)}
        onClick={add}
      >
        <span className={classes.picture}>
          {imageSourceOf(image) ? (
            <ProductImagePreview image={image} productId={product.id} alt={product.name} />
          ) : (
            <IconPhoto role="img" aria-label={translate("No product image")} size={22} stroke={1.4} />
          )}
        </span>
        <span className={classes.naming}>
          <b>{product.name}</b>
          <small>{product.code}</small>
        </span>
        <PriceText fixed price={product.sale_price} className={classes.price} />
      </button>
      <Stepper
        name={product.name}
        quantity={line?.quantity ?? 0}
        onDecrease={() => line && dispatch(takeOneOff(line.key))}
        onIncrease={add}
      />
    </div>
  );
});

interface ProductGridProps {
  products: ProductGraph[];
  lines: BillLine[];
  /**
   * Clicks bubble up to the grid, so this is called for taps on cards and steppers as well as for
   * the space between.
   */
  onTap(): void;
}

/** Draws only the rows of cards that are in view. */
export function ProductGrid({ products, lines, onTap }: ProductGridProps) {
  const scroller = useRef<HTMLDivElement>(null);
  const { ref: sheet, width } = useElementSize();
  // At least one column, since the width is 0 before measuring and the row count divides by this.
  const columns = Math.max(Math.floor(width / CARD_WIDTH), 1);
  // No rows until the width is known, which avoids drawing everything in one column first. Ten
  // products in 4 columns make 3 rows, the last with two cards; row 1 takes products 4 to 7.
  const rows = useVirtualizer({
    count: width > 0 ? Math.ceil(products.length / columns) : 0,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_HEIGHT,
    overscan: 2,
  });
  // Spares a search through the lines for every card. Of two lines with the same product, the
  // later one is shown.
  const linesByProduct = new Map(lines.map((line) => [line.product_id, line]));
  return (
    <Box ref={scroller} className={classes.grid} onClick={onTap}>
      <div ref={sheet} style={{ position: "relative", height: rows.getTotalSize() }}>
        {rows.getVirtualItems().map(({ index, start, size }) => (
          <div
            key={index}
            className={classes.row}
            style={{ top: start, height: size, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
          >
            {products.slice(index * columns, (index + 1) * columns).map((product) => (
              <ProductCard key={product.id} product={product} line={linesByProduct.get(product.id)} />
            ))}
          </div>
        ))}
      </div>
    </Box>
  );
}

/*
 * Draws the best picture known at the moment and asks for the thumbnail in an effect. The
 * thumbnail lives in a map outside React, so its arrival has to force a redraw.
 */
import { type ComponentProps, useEffect, useReducer } from "react";
import { translate } from "#ui/i18n/index.ts";
import { getProductThumbnail, imageSourceOf, imageVersionOf, knownThumbnail, type ProductImage } from "./thumbnails.ts";

interface ProductThumbnailProps extends Omit<ComponentProps<"img">, "src"> {
  image: ProductImage;
  productId: number;
}

/** A product's picture, in full until its thumbnail is known. Nothing for a product without one. */
export function ProductThumbnail({ image, productId, alt = translate("Product"), ...img }: ProductThumbnailProps) {
  const source = imageSourceOf(image);
  const version = imageVersionOf(image);
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // The job records its thumbnail before this `then` runs, so the redraw already finds it. After
    // a failure the source stays.
    if (source) void getProductThumbnail(productId, source, version).then(redraw);
  }, [productId, source, version]);
  return source ? <img {...img} alt={alt} src={knownThumbnail(productId, source, version) ?? source} /> : null;
}

/*
 * Shows a product's general details, prices and custom attributes in read-only panels. Nearly
 * everything comes from the product that is passed in; only the tax list is read from the store,
 * to turn the product's tax code into a label.
 */
import { SimpleGrid } from "@mantine/core";
import { formatHsn, hasHsn } from "#shared/gst/hsn.ts";
import { USUAL_LOW_STOCK_LIMIT } from "#shared/records/catalogue.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { AttributesPanel } from "#ui/core/kit/figures/AttributesPanel.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PriceWithTaxMode } from "../../PriceWithTaxMode.tsx";
import { selectActiveTaxList, taxLabel } from "../../taxes/store.ts";
import { ProductImagePreview } from "../images/ProductImagePreview.tsx";
import { stockText } from "../stock.ts";

export function ProductDetailsTab({ product }: { product: ProductGraph }) {
  const taxList = useAppSelector(selectActiveTaxList);
  // Only the first image is shown; without one the detail stays empty.
  const image = product.product_images?.[0];
  // The product's own limit goes first, even when it is 0, since `??` passes over null and
  // undefined only. Goods without a limit get the usual one, a service gets none. Further down
  // `alertAt || null` leaves the detail empty for 0, so a limit of 5 shows 5 and a limit of 0
  // shows no figure.
  const alertAt = product.low_stock_limit ?? (product.type === "goods" ? USUAL_LOW_STOCK_LIMIT : null);
  // The sales and the purchase price have separate tax flags, so one may include tax while the
  // other does not. A code without a label in the tax list shows as "None".
  return (
    <SimpleGrid cols={2} spacing="sm">
      <DetailPanel title="General Details">
        <Detail label="Item Name">{product.name}</Detail>
        <Detail label="Item Code">{product.code}</Detail>
        <Detail label="Category">{product.category_product?.name}</Detail>
        <Detail label="Current Stock (Units)">{stockText(product)}</Detail>
        <Detail label="Stock Alert At">{alertAt || null}</Detail>
        <Detail label="Product Image">
          {image && (
            <ProductImagePreview
              previewMode="button"
              image={image}
              productId={product.id}
              alt={product.name}
              width={90}
              height={90}
            />
          )}
        </Detail>
      </DetailPanel>
      <DetailPanel title="Pricing Details">
        <Detail label="Sales Price">
          <PriceWithTaxMode price={product.sale_price} included={product.is_tax_included} />
        </Detail>
        <Detail label="Purchase Price">
          <PriceWithTaxMode price={product.cost_price} included={product.is_tax_included_for_purchase} />
        </Detail>
        <Detail label="HSN">{hasHsn(product.hsn) && formatHsn(product.hsn)}</Detail>
        <Detail label="Tax Rate">{taxLabel(taxList, product.tax_code) || translate("None")}</Detail>
        <Detail label="Item Description">{product.description}</Detail>
      </DetailPanel>
      <AttributesPanel stored={product.custom_attributes} />
    </SimpleGrid>
  );
}

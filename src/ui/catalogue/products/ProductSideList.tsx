/*
 * Shows the products as a list beside the one that is open, each with its stock and what that
 * stock is worth. SideList does the listing; this code tells it how to name, find, link and
 * describe a product.
 */
import { Group, Text } from "@mantine/core";
import type { ProductGraph } from "#shared/records/index.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { SideList, type SideListKind } from "#ui/core/kit/page/SideList.tsx";
import { selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { selectActiveTaxList } from "../taxes/store.ts";
import { openProductDialog } from "./form/openProductDialog.tsx";
import { stockOf, stockText, stockValue } from "./stock.ts";

function StockLine({ product }: { product: ProductGraph }) {
  // With GST off, stockValue is given no tax list.
  const taxes = useAppSelector((state) => (selectIsGstEnabled(state) ? selectActiveTaxList(state) : undefined));
  // Without stock the value is a dash, while the quantity is still written out.
  return (
    <Group component="span" justify="space-between" gap="xs" wrap="nowrap">
      <Text span inherit truncate>
        {translate("Stock Value")}: {stockOf(product) ? <PriceText price={stockValue(product, taxes)} /> : "-"}
      </Text>
      <Text span inherit flex="none">
        {stockText(product)}
      </Text>
    </Group>
  );
}

/**
 * The path ends in the id that ProductViewPage reads back from the address.
 */
const listed: SideListKind<ProductGraph> = {
  nameOf: (product) => product.name,
  keywordOf: (product) => product.code,
  pathOf: (product) => `/catalog/products/view/${product.id}`,
};

/**
 * `current` is missing when the address names no known product; then no row is marked as current.
 */
export function ProductSideList({ products, current }: { products: ProductGraph[]; current?: ProductGraph }) {
  return (
    <SideList
      label="Products"
      kind={listed}
      rows={products}
      currentId={current?.id}
      describe={(product) => <StockLine product={product} />}
      onCreate={openProductDialog}
    />
  );
}

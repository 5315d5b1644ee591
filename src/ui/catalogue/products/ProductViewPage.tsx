/*
 * Shows one product on a page of its own, next to the list of all products. The address gives the
 * id, and the product is looked up in the same query that fills the side list, so opening another
 * one needs no further request for the record.
 */
import { Group, Stack } from "@mantine/core";
import { useNavigate, useParams } from "react-router";
import type { ProductGraph } from "#shared/records/index.ts";
import { RecordHeading } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useProductDetails } from "./details/productDetails.tsx";
import { ProductSideList } from "./ProductSideList.tsx";
import { useProducts } from "./store.ts";

/**
 * Split off because useProductDetails needs a product, and a hook cannot be skipped when none is
 * found.
 */
function ProductPane({ product, onDeleted }: { product: ProductGraph; onDeleted(): unknown }) {
  const { summary, tabs, ...heading } = useProductDetails(product, onDeleted);
  return (
    <Stack gap="sm" flex={1} miw={0}>
      <RecordHeading {...heading} />
      {summary}
      <DetailTabs tabs={tabs} />
    </Stack>
  );
}

export default function ProductViewPage() {
  const navigate = useNavigate();
  const query = useProducts();
  const { productId } = useParams();
  // The parameter is text: "12" finds id 12. Text that is no number becomes NaN, which equals no
  // id, and the page says that the product is not found.
  const product = query.data?.find(({ id }) => id === Number(productId));
  const toList = () => navigate("/catalog/products");
  return (
    <Page title="Manage Products" onBack={toList}>
      <Loaded query={query}>
        {(products) => (
          <Group align="stretch" wrap="nowrap" flex={1} mih={0}>
            <ProductSideList products={products} current={product} />
            {product ? (
              <ProductPane product={product} onDeleted={toList} />
            ) : (
              <EmptyState message="Product not found" />
            )}
          </Group>
        )}
      </Loaded>
    </Page>
  );
}

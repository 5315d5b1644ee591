/*
 * Puts together what is shown of a product: title, badge, buttons, sales figures and tabs. The
 * hook returns these as separate parts and not as a finished screen, so that the list's dialog can
 * pass them on whole while the product page lays them out itself. Whether the user is staff
 * decides which parts are there.
 */
import { Badge } from "@mantine/core";
import { IconBarcode, IconPencil } from "@tabler/icons-react";
import { lazy, Suspense } from "react";
import type { ProductGraph } from "#shared/records/index.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import type { DetailTab } from "#ui/core/kit/page/tabs.tsx";
import { LoadingState } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { openBarcodeDialog } from "../../labels/openBarcodeDialog.tsx";
import { openProductDialog } from "../form/openProductDialog.tsx";
import { stockOf, stockText } from "../stock.ts";
import { deleteProduct } from "../store.ts";
import { ProductDetailsTab } from "./ProductDetailsTab.tsx";
import { ProductStats } from "./ProductStats.tsx";
import { ProductEditHistory, ProductPartywiseReport, ProductStockReport } from "./reportTabs.tsx";

// It brings the chart library with it.
const ProductPriceHistory = lazy(() => import("./ProductPriceHistory.tsx"));

/**
 * A service has no stock to speak of and gets no badge. Goods with 0 or a negative stock count as
 * out of stock.
 */
function StockBadge({ product }: { product: ProductGraph }) {
  if (product.type === "service") return null;
  const isInStock = stockOf(product) > 0;
  return (
    <Badge color={isInStock ? "green" : "red"} flex="none">
      {isInStock ? translate("In Stock") : translate("Out of Stock")}
    </Badge>
  );
}

/** A product's details, the same in the list's dialog and on its own page. Staff neither delete nor see its trade. */
export function useProductDetails(product: ProductGraph, onDeleted: () => unknown) {
  const isStaff = useAppSelector(selectIsStaff);
  const { id } = product;

  // These are only elements so far: a report mounts, and runs its hooks, once its tab is rendered.
  // For staff the tabs are left out below, so that never happens.
  const tradeTabs: DetailTab[] = [
    { key: "stock-info", title: "Stock Report", component: <ProductStockReport productId={id} /> },
    { key: "partywise-report", title: "Partywise Report", component: <ProductPartywiseReport productId={id} /> },
  ];
  // The boundary is inside the tab, so that waiting for the chart's code shows a loader there and
  // leaves the heading and the other tabs standing.
  const priceHistory = (
    <Suspense fallback={<LoadingState />}>
      <ProductPriceHistory productId={id} />
    </Suspense>
  );

  // For staff `summary` is false, which React renders as nothing, so ProductStats does not mount
  // and its query is not sent. The note on deleting names the stock that would be lost, and is
  // empty when there is none. What follows a deletion is up to the caller: the dialog closes, the
  // page returns to the list.
  return {
    title: product.name,
    badge: <StockBadge product={product} />,
    actions: (
      <>
        <ToolButton label="BarCode" icon={IconBarcode} onClick={() => openBarcodeDialog(product)} />
        <ToolButton label="Edit" icon={IconPencil} onClick={() => void openProductDialog({ product })} />
        {!isStaff && (
          <DeleteButton
            named
            action={() => deleteProduct(id)}
            message="Product deleted successfully"
            onDeleted={onDeleted}
            note={async () => (stockOf(product) > 0 ? `${translate("This goes with it:")} ${stockText(product)}` : "")}
          />
        )}
      </>
    ),
    summary: !isStaff && <ProductStats product={product} />,
    tabs: [
      { key: "info", title: "Details", component: <ProductDetailsTab product={product} /> },
      ...(isStaff ? [] : tradeTabs),
      { key: "edit-history", title: "Edit History", component: <ProductEditHistory productId={id} /> },
      { key: "price-history", title: "Price History", component: priceHistory },
    ],
  };
}

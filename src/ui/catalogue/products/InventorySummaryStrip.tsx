/*
 * Shows four figures on the stock and sales of one product type. It asks for them only once the
 * product list has been answered, and the cards stand there with a dash until they arrive, so the
 * strip does not appear late and push the page down.
 */
import { IconAlertTriangle, IconBuildingWarehouse, IconPackageOff, IconTrendingUp } from "@tabler/icons-react";
import type { ProductType } from "#shared/records/index.ts";
import { formatAmount, formatFixedAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { productMetrics, useProducts } from "./store.ts";

export function InventorySummaryStrip({ productType }: { productType: ProductType }) {
  // The figures take in every sale ever made, and the back end does one thing at a time: the list goes first.
  const { data: listed, error } = useProducts();
  // A failed list counts as answered too; otherwise its error would hold back the figures for
  // good. An empty list is still an array and so lets the query go as well.
  const { data } = useQuery(productMetrics, listed || error ? productType : skip);
  // Without data the notes are undefined, so no "from … units" stands beside a dash.
  return (
    <SummaryStrip>
      <MetricCard
        label="Inventory Value"
        icon={IconBuildingWarehouse}
        value={data ? <PriceText price={data.inventoryValue} /> : "-"}
        note={data && `${translate("from")} ${formatAmount(data.inStockQuantity)} ${translate("units")}`}
      />
      <MetricCard
        label="Sales Ratio"
        icon={IconTrendingUp}
        color="green"
        value={data ? `${formatFixedAmount(data.salesRatio)}%` : "-"}
        note={data && `${formatAmount(data.soldQty)} ${translate("sold")}`}
      />
      <MetricCard
        label="Low Stock"
        icon={IconAlertTriangle}
        color="orange"
        value={data ? formatAmount(data.lowStockCount) : "-"}
      />
      <MetricCard
        label="Out of Stock "
        icon={IconPackageOff}
        color="red"
        value={data ? formatAmount(data.outOfStockCount) : "-"}
      />
    </SummaryStrip>
  );
}

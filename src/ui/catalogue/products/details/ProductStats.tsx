/*
 * Shows five sales figures of a product, fetched by its id, or only the error if that fails.
 */
import { Alert } from "@mantine/core";
import type { ProductGraph } from "#shared/records/index.ts";
import { formatAmount, formatFixedAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { productStats } from "./store.ts";

/**
 * A missing quantity and 0 both show as a plain "0", without the fixed decimals that other amounts
 * get.
 */
const units = (quantity = 0) => (quantity ? formatFixedAmount(quantity) : "0");

export function ProductStats({ product }: { product: ProductGraph }) {
  // Until the answer is there `data` is undefined: the cards are drawn already, with 0 for the
  // profit and for the units sold and returned.
  const { data, error } = useQuery(productStats, product.id);
  if (error) return <Alert color="red">{translate(error)}</Alert>;
  return (
    <SummaryStrip>
      <MetricCard label="Life Time Sales" value={formatAmount(data?.lifeTimeSales)} />
      <MetricCard label="Units Sold" value={units(data?.productUnitSold)} />
      <MetricCard label="Total Profit" value={<PriceText price={data?.profit ?? 0} />} />
      <MetricCard label="Units Per Day" value={formatFixedAmount(data?.unitPerDay)} />
      <MetricCard label="Units Returned" value={units(data?.productUnitsReturned)} />
    </SummaryStrip>
  );
}

/*
 * Shows the figures of a voucher list as a row of cards, each with its trend against the previous
 * period where that is known. One table of tiles names the figure to read from both halves of
 * `ListFigures`, so a card always compares like with like.
 */
import { IconCash, IconReceipt, IconShoppingBag, IconTrendingUp } from "@tabler/icons-react";
import type { PeriodKey } from "#shared/time/periods.ts";
import { formatAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { trendOf } from "#ui/core/kit/figures/trend.ts";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import type { ListFigures } from "./useListFigures.ts";

const tiles = [
  { figure: "total", label: "Total", icon: IconCash, color: "blue" },
  { figure: "bills", label: "Transactions", icon: IconReceipt, color: "violet" },
  { figure: "profit", label: "Profit", icon: IconTrendingUp, color: "green" },
  { figure: "avgOrderValue", label: "Avg Order", icon: IconShoppingBag, color: "orange" },
] as const;

export function VoucherSummaryStrip({ figures, period }: { figures?: ListFigures | null; period: PeriodKey }) {
  const currency = useAppSelector(selectCurrency);
  return (
    <SummaryStrip>
      {tiles.map(({ figure, ...tile }) => {
        // The test is for undefined, not for falsy: a total of 0 is shown as a figure, and only an
        // unknown one, or figures that are absent altogether, becomes a dash.
        const value = figures?.current[figure];
        if (value === undefined) return <MetricCard key={figure} {...tile} value="-" />;
        const before = figures?.previous[figure];
        // The number of bills is no money, so it is formatted without `PriceText` and its trend
        // gets no currency.
        const isCount = figure === "bills";
        return (
          <MetricCard
            key={figure}
            {...tile}
            value={isCount ? formatAmount(value) : <PriceText price={value} />}
            trend={before === undefined ? before : trendOf(value, before, period, isCount ? undefined : currency)}
          />
        );
      })}
    </SummaryStrip>
  );
}

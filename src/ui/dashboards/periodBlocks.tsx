/*
 * Holds the parts that dashboards share around one chosen Period: the filter bar, the figures for
 * tiles and the revenue chart. The caller owns the Period and passes it in, so the blocks follow
 * the same choice. The chart reads the sales summary and, when that is empty, looks at the overall
 * counts to choose its message.
 */
import { Group, type PaperProps } from "@mantine/core";
import { IconChartBar } from "@tabler/icons-react";
import { boundedDays } from "#shared/time/periods.ts";
import { formatAmount } from "#shared/values/money.ts";
import { ResetButton } from "#ui/core/kit/buttons.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { trendOf } from "#ui/core/kit/figures/trend.ts";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import type { Period } from "#ui/core/kit/period/usePeriod.ts";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { calendarAxis, fillAxis } from "./charts/axis.ts";
import { ChartCard } from "./charts/ChartCard.tsx";
import { TimeChart } from "./charts/TimeChart.tsx";
import { overviewCount, saleSummaryChart } from "./sales/store.ts";

/**
 * Gives useQuery the skip marker in place of bounds while the period is incomplete.
 */
export const boundsOf = (period: Period) => (period.isComplete ? period.bounds : skip);

export function PeriodBar({ period }: { period: Period }) {
  return (
    <Group justify="space-between">
      <PeriodFilter period={period} />
      <ResetButton label="Reset" onClick={period.reset} />
    </Group>
  );
}

/** The value and trend of a tile, for a count and for money. A figure that is not known reads "-", never 0. */
export function useTileFigures(period: Period) {
  // A missing previous count reaches trendOf as undefined, while a missing previous amount counts
  // as 0. Money is rounded before the comparison so that the trend fits the rounded price: 1499.6
  // against 1200.4 is compared as 1500 against 1200.
  const currency = useAppSelector(selectCurrency);
  const formatPrice = useFormatPrice();
  return {
    count: (current?: number, previous?: number) =>
      current === undefined
        ? { value: "-" }
        : { value: formatAmount(current), trend: trendOf(current, previous, period.key) },
    money: (current?: number, previous = 0) =>
      current === undefined
        ? { value: "-" }
        : {
            value: formatPrice(current, { roundOff: true }),
            trend: trendOf(Math.round(current), Math.round(previous), period.key, currency),
          },
  };
}

function NoRevenue() {
  const { data } = useQuery(overviewCount);
  // Without data, or with a count of 0, the text invites a first transaction; otherwise just the
  // chosen period is empty.
  const message = data?.vouchers ? "No Records Found." : "Please create your first transaction to see the insights.";
  return <EmptyState icon={IconChartBar} message={message} />;
}

export function SalesRevenueChartCard({ period, ...paper }: { period: Period } & PaperProps) {
  const query = useQuery(saleSummaryChart, period.bounds);
  const days = boundedDays(period.bounds);
  // Paper props come after flex, so a caller can override the 7.
  return (
    <ChartCard title="Revenue (paid)" flex={7} {...paper}>
      <Loaded query={query}>
        {({ getResult }) => {
          // NoRevenue is a component of its own, so its query is used just when there is nothing
          // to chart.
          if (getResult.length === 0) return <NoRevenue />;
          const rows = getResult.map((row) => ({ key: row.group_day, value: row.total_value }));
          // Bounds that give no days leave the rows' own days as the axis, labelled with their raw
          // keys and without the days that have no row.
          const axis = days ? calendarAxis(days) : rows.map(({ key }) => ({ key, label: key }));
          return (
            <TimeChart
              points={fillAxis(axis, rows)}
              series={{ label: "Revenue (paid)", shape: "bars", isMoney: true }}
            />
          );
        }}
      </Loaded>
    </ChartCard>
  );
}

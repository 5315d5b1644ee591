import { Alert, Group, SegmentedControl } from "@mantine/core";
import {
  IconCalendar,
  IconChartBar,
  IconCoins,
  IconPackage,
  IconReceipt,
  IconTrendingUp,
  IconUserPlus,
} from "@tabler/icons-react";
import { useState } from "react";
import { formatAmount, toNumber } from "#shared/money.ts";
import { boundedDays } from "#shared/periods.ts";
import { ResetButton } from "#ui/core/kit/buttons.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { trendOf } from "#ui/core/kit/figures/trend.ts";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import type { Period } from "#ui/core/kit/period/usePeriod.ts";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { calendarAxis, fillAxis } from "../charts/axis.ts";
import { ChartCard } from "../charts/ChartCard.tsx";
import { Ranking } from "../charts/Ranking.tsx";
import { TimeChart } from "../charts/TimeChart.tsx";
import { newCustomer, orderAndRevenue, profitBlock, saleSummaryChart, topSellingProducts } from "./store.ts";
import { TodayCards } from "./TodayCards.tsx";

const boundsOf = (period: Period) => (period.isComplete ? period.bounds : skip);

function Tiles({ period }: { period: Period }) {
  const currency = useAppSelector(selectCurrency);
  const formatPrice = useFormatPrice();
  const orders = useQuery(orderAndRevenue, boundsOf(period));
  const profit = useQuery(profitBlock, boundsOf(period));
  const customers = useQuery(newCustomer, boundsOf(period));
  const error = orders.error ?? profit.error ?? customers.error;

  const count = (current?: number, previous?: number) =>
    current === undefined
      ? { value: "-" }
      : { value: formatAmount(current), trend: trendOf(current, previous, period.key) };
  const money = (current?: number, previous = 0) =>
    current === undefined
      ? { value: "-" }
      : {
          value: formatPrice(current, { roundOff: true }),
          trend: trendOf(Math.round(current), Math.round(previous), period.key, currency),
        };

  return (
    <>
      {error && (
        <Alert color="red" flex="none">
          {translate(error)}
        </Alert>
      )}
      <SummaryStrip>
        <MetricCard label="Revenue" icon={IconCoins} {...money(orders.data?.revenue, orders.data?.previousRevenue)} />
        <MetricCard
          label="Profit"
          icon={IconTrendingUp}
          color="green"
          {...money(profit.data?.profit, profit.data?.previousProfit)}
        />
        <MetricCard
          label="Bills"
          icon={IconReceipt}
          color="violet"
          {...count(profit.data?.bills, profit.data?.previousBills)}
        />
        <MetricCard
          label="New Customer"
          icon={IconUserPlus}
          color="orange"
          {...count(customers.data?.currentCount, customers.data?.previousCount)}
        />
      </SummaryStrip>
    </>
  );
}

function SalesRevenueChartCard({ period }: { period: Period }) {
  const query = useQuery(saleSummaryChart, period.bounds);
  const days = boundedDays(period.bounds);
  return (
    <ChartCard title="Sales Revenue" flex={7}>
      <Loaded query={query}>
        {({ getResult }) => {
          if (getResult.length === 0)
            return (
              <EmptyState icon={IconChartBar} message="Please create your first transaction to see the insights." />
            );
          const rows = getResult.map((row) => ({ key: row.group_day, value: row.total_value }));
          const axis = days ? calendarAxis(days) : rows.map(({ key }) => ({ key, label: key }));
          return (
            <TimeChart
              points={fillAxis(axis, rows)}
              series={{ label: "Sales Revenue", shape: "bars", isMoney: true }}
            />
          );
        }}
      </Loaded>
    </ChartCard>
  );
}

const measures = [
  { value: "totalSalesAmount", label: "Revenue" },
  { value: "saleQuantity", label: "Quantity" },
] as const;

function TopSellingProductsCard({ period }: { period: Period }) {
  const query = useQuery(topSellingProducts, period.bounds);
  const [measure, setMeasure] = useState<(typeof measures)[number]["value"]>("totalSalesAmount");
  const controls = (
    <SegmentedControl size="xs" data={translateOptions(measures)} value={measure} onChange={setMeasure} />
  );
  return (
    <ChartCard title="Top 5 Selling Products" controls={controls} flex={5}>
      <Loaded query={query}>
        {(products) =>
          products.length === 0 ? (
            <EmptyState icon={IconPackage} message="No top selling products yet." />
          ) : (
            <Ranking
              isMoney={measure === "totalSalesAmount"}
              points={products.map((product) => ({
                label: product.ProductName || "-",
                value: toNumber(product[measure]),
              }))}
            />
          )
        }
      </Loaded>
    </ChartCard>
  );
}

export function SalesDashboard({ period }: { period: Period }) {
  return (
    <>
      <Group justify="space-between">
        <PeriodFilter period={period} />
        <ResetButton label="Reset" onClick={period.reset} />
      </Group>
      <Tiles period={period} />
      <Group flex={1} mah={520} gap="sm" align="stretch" wrap="nowrap">
        {period.isComplete ? (
          <>
            <SalesRevenueChartCard period={period} />
            <TopSellingProductsCard period={period} />
          </>
        ) : (
          <EmptyState icon={IconCalendar} message="Select dates" />
        )}
      </Group>
      <TodayCards />
    </>
  );
}

/*
 * Lays out the sales dashboard for one period: tiles that compare it with the period before, a
 * revenue chart beside a ranking of products, and a row of counts for today. The period comes in
 * from the caller and is handed down, and the blocks run their own queries for it. Chart and
 * ranking wait until the period is complete, while the tiles and today's cards are rendered
 * regardless.
 */
import { Group, SegmentedControl } from "@mantine/core";
import { IconCalendar, IconCoins, IconPackage, IconReceipt, IconTrendingUp, IconUserPlus } from "@tabler/icons-react";
import { useState } from "react";
import { toNumber } from "#shared/values/money.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import type { Period } from "#ui/core/kit/period/usePeriod.ts";
import { EmptyState, Loaded, ReadFailure } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { ChartCard } from "../charts/ChartCard.tsx";
import { Ranking } from "../charts/Ranking.tsx";
import { boundsOf, PeriodBar, SalesRevenueChartCard, useTileFigures } from "../periodBlocks.tsx";
import { newCustomer, orderAndRevenue, profitBlock, topSellingProducts } from "./store.ts";
import { TodayCards } from "./TodayCards.tsx";

/**
 * Four tiles draw on three reads, since profit and bills come from the same block. The reads are
 * independent, so a tile can fill while another still waits. Errors are chained with `??`: if both
 * orders and customers fail, the message for orders is the one shown.
 */
function Tiles({ period }: { period: Period }) {
  // `count` and `money` turn a current and a previous figure into props for `MetricCard`. Both
  // have to cope with undefined, which the `?.` below passes on until the data is in.
  const { count, money } = useTileFigures(period);
  const orders = useQuery(orderAndRevenue, boundsOf(period));
  const profit = useQuery(profitBlock, boundsOf(period));
  const customers = useQuery(newCustomer, boundsOf(period));
  return (
    <>
      <ReadFailure error={orders.error ?? profit.error ?? customers.error} />
      <SummaryStrip>
        <MetricCard
          label="Revenue (paid)"
          icon={IconCoins}
          {...money(orders.data?.revenue, orders.data?.previousRevenue)}
        />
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

/**
 * The values are field names of a product row, read below as `product[measure]`, so renaming one
 * means renaming the field too.
 */
const measures = [
  { value: "totalSalesAmount", label: "Revenue" },
  { value: "saleQuantity", label: "Quantity" },
] as const;

/**
 * Takes `period.bounds` directly where the tiles go through `boundsOf`, and so relies on being
 * rendered for a complete period.
 */
function TopSellingProductsCard({ period }: { period: Period }) {
  const query = useQuery(topSellingProducts, period.bounds);
  // The measure is no part of the query: switching it redraws the same rows with another field.
  // The choice is lost when the card unmounts, as happens when the period becomes incomplete, and
  // starts at revenue again.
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
      <PeriodBar period={period} />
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

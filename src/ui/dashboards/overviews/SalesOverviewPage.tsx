/*
 * Lays out the sales overview: summary tiles over a grid of four charts over time. Each chart has
 * its own period or day, so changing one leaves the others as they are.
 */
import { SimpleGrid } from "@mantine/core";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { VoucherTypeTabs } from "#ui/vouchers/index.ts";
import { OverviewSummaryTiles } from "./OverviewSummaryTiles.tsx";
import { avgSalesChart, numOfSalesCountChart, salesOverviewBlocks, salesTaxChart } from "./store.ts";
import { HourlySalesCard, PeriodChartCard, VoucherCountCard } from "./timeCards.tsx";

/**
 * figuresOf picks the field to draw from a row; the average also passes the count behind it.
 * HourlySalesCard takes no props because it names its slice itself and asks for a day.
 */
export default function SalesOverviewPage() {
  return (
    <Page title="Overview">
      <VoucherTypeTabs side="sales" />
      <OverviewSummaryTiles slice={salesOverviewBlocks} />
      <SimpleGrid cols={2} spacing="sm">
        <PeriodChartCard
          title="Average Sales"
          slice={avgSalesChart}
          series={{ label: "Avg Sales Amount", shape: "bars", isMoney: true }}
          figuresOf={(row) => ({ value: row.average_value, count: row.count })}
        />
        <VoucherCountCard title="Number Of Sales" slice={numOfSalesCountChart} />
        <HourlySalesCard />
        <PeriodChartCard
          title="Total Tax"
          slice={salesTaxChart}
          series={{ label: "Tax Amount ", shape: "bars", isMoney: true }}
          figuresOf={(row) => ({ value: row.taxTotal })}
        />
      </SimpleGrid>
    </Page>
  );
}

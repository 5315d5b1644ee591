/*
 * Lays out the purchase overview: summary tiles over a grid of two rankings and two charts over
 * time. The page holds no state; it pairs slices with cards and tells them which field to draw,
 * and the cards keep their own period.
 */
import { SimpleGrid } from "@mantine/core";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { VoucherTypeTabs } from "#ui/vouchers/index.ts";
import { OverviewSummaryTiles } from "./OverviewSummaryTiles.tsx";
import { TopPartiesCard, TopProductsCard } from "./rankingCards.tsx";
import {
  avgPurchaseChart,
  numberOfPurchaseChart,
  purchaseOverviewBlocks,
  topTenPurchaseItem,
  topTenPurchaseParty,
} from "./store.ts";
import { PeriodChartCard, VoucherCountCard } from "./timeCards.tsx";

/**
 * The average card is longTerm, so it opens on this month and offers months and years, while the
 * count card opens on this week. Both rankings read purchaseAmount, where the party and product
 * overviews read saleAmount.
 */
export default function PurchaseOverviewPage() {
  return (
    <Page title="Overview">
      <VoucherTypeTabs side="purchase" />
      <OverviewSummaryTiles slice={purchaseOverviewBlocks} />
      <SimpleGrid cols={2} spacing="sm">
        <TopPartiesCard
          title="Top 10 Party (Purchase Amount)"
          slice={topTenPurchaseParty}
          amountOf={(row) => row.purchaseAmount}
        />
        <VoucherCountCard title="Number Of Purchase" slice={numberOfPurchaseChart} />
        <PeriodChartCard
          title="Average Purchase"
          longTerm
          slice={avgPurchaseChart}
          series={{ label: "Avg Purchase Amount", shape: "bars", isMoney: true }}
          figuresOf={(row) => ({ value: row.average_value })}
        />
        <TopProductsCard
          title="Top 10 Product (Purchase Amount)"
          slice={topTenPurchaseItem}
          amountOf={(row) => row.purchaseAmount}
        />
      </SimpleGrid>
    </Page>
  );
}

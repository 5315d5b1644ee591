/*
 * Lays out the party overview: tabs and a summary strip over a ranking by sale amount and a donut
 * of category totals. The two cards keep separate periods and send the period key itself to their
 * slices.
 */
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PartiesTabs, PartySummaryStrip } from "#ui/parties/index.ts";
import { CategoryDonutCard, RankingRow, TopPartiesCard } from "./rankingCards.tsx";
import { partyCategoryChart, partySummaryChart } from "./store.ts";

export default function PartyOverviewPage() {
  return (
    <Page title="Overview">
      <PartiesTabs />
      <PartySummaryStrip />
      <RankingRow>
        <TopPartiesCard
          title="Top 10 Party (Sales Amount)"
          slice={partySummaryChart}
          amountOf={(row) => row.saleAmount}
        />
        <CategoryDonutCard title="Top 5 Categories(Party)" slice={partyCategoryChart} argOf={(period) => period} />
      </RankingRow>
    </Page>
  );
}

/*
 * Lays out the product overview: three stock totals on top, then a ranking by sale amount beside a
 * donut of category totals. The stock figures do not depend on a period, while the two cards below
 * each hold their own. The ranking sends a period key and the donut sends dates, which boundsOf
 * works out.
 */
import { IconStack2 } from "@tabler/icons-react";
import { periodDays } from "#shared/time/periods.ts";
import { formatAmount } from "#shared/values/money.ts";
import { ProductsTabs } from "#ui/catalogue/index.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { CategoryDonutCard, RankingRow, TopProductsCard } from "./rankingCards.tsx";
import { productCategoryFilterChart, productSummaryChart, stockTotals } from "./store.ts";

/** This read takes dates, so it is given those that the card's caption names. */
function boundsOf(period: string) {
  // The week start must stay the same as in periodRangeCaption, or the donut would count other
  // days than its caption shows. When periodDays gives nothing, both dates are sent as undefined.
  const days = periodDays(period, "sunday");
  return { startDate: days?.firstDay, endDate: days?.lastDay };
}

export default function ProductOverviewPage() {
  const stock = useQuery(stockTotals);
  return (
    <Page title="Overview">
      <ProductsTabs />
      <Loaded query={stock}>
        {({ all, inStock, outOfStock }) => (
          <SummaryStrip>
            <MetricCard label="All stock" icon={IconStack2} color="cyan" value={formatAmount(all)} />
            <MetricCard label="In stock" icon={IconStack2} color="green" value={formatAmount(inStock)} />
            <MetricCard label="Out of Stock" icon={IconStack2} color="red" value={formatAmount(outOfStock)} />
          </SummaryStrip>
        )}
      </Loaded>
      <RankingRow>
        <TopProductsCard
          title="Top 10 Product (Sales Amount)"
          slice={productSummaryChart}
          amountOf={(row) => row.saleAmount}
        />
        <CategoryDonutCard title="Top 5 Categories(Product)" slice={productCategoryFilterChart} argOf={boundsOf} />
      </RankingRow>
    </Page>
  );
}

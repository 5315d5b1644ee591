/*
 * Draws the strip of five totals that heads both the sales and the purchase overview. The page
 * passes the slice to read; Loaded hands over its answer, and each amount goes through the money
 * helper.
 */
import { IconArrowBackUp, IconArrowDown, IconArrowUp, IconGauge, IconPackages } from "@tabler/icons-react";
import { toNumber } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import type { salesOverviewBlocks } from "./store.ts";

/** The all-time totals of the sales or of the purchases. */
export function OverviewSummaryTiles({ slice }: { slice: typeof salesOverviewBlocks }) {
  // The prop is typed on the sales slice, so a purchase slice fits as long as its answer has the
  // same fields.
  const query = useQuery(slice);
  const formatPrice = useFormatPrice();
  // An amount of null or 0 is formatted with fixed off, a nonzero one with it on. The average also
  // passes through here: 900 over 4 vouchers gives 225, while a count of 0 yields no finite
  // quotient, which the outer toNumber receives before formatting.
  const money = (amount: number | null) => formatPrice(amount, { fixed: Boolean(amount) });
  return (
    <Loaded query={query}>
      {({ totalAmount, totalCount, paidAmount, unpaidAmount, returnAmount, returnCount }) => (
        <SummaryStrip>
          <MetricCard label={`${translate("All")} (${totalCount})`} icon={IconPackages} value={money(totalAmount)} />
          <MetricCard label="Paid" icon={IconArrowDown} color="green" value={money(paidAmount)} />
          <MetricCard label="Unpaid" icon={IconArrowUp} color="orange" value={money(unpaidAmount)} />
          <MetricCard
            label={`${translate("Returned")} (${returnCount})`}
            icon={IconArrowBackUp}
            color="red"
            value={money(returnAmount)}
          />
          <MetricCard
            label="Avg. Order Value"
            icon={IconGauge}
            color="cyan"
            value={money(toNumber(toNumber(totalAmount) / totalCount))}
          />
        </SummaryStrip>
      )}
    </Loaded>
  );
}

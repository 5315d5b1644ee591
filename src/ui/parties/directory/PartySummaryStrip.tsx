/*
 * Shows the totals over the parties of one type: how many there are, what is to be collected and
 * paid, and the net of it. The figures come from one query, so the cards fill together, and until
 * then they hold dashes.
 */
import { IconArrowDownLeft, IconArrowUpRight, IconScale, IconUsers } from "@tabler/icons-react";
import { formatAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { type ListedType, partyMetrics } from "./store.ts";

interface PartySummaryStripProps {
  type?: ListedType;
  /** Holds the read back: it passes over all the books, and the list's rows would wait behind it. */
  waits?: boolean;
}

export function PartySummaryStrip({ type = "All", waits }: PartySummaryStripProps) {
  // While the list is loading the query is skipped; once `waits` turns false, the next render
  // starts it.
  const { data } = useQuery(partyMetrics, waits ? skip : type);
  // The test is on the data, not on the amount, so a real zero shows as a price and not as a dash.
  const price = (amount: number | undefined) => (data ? <PriceText price={amount} /> : "-");
  // A count of 12 reads "from 12 parties"; before the data is there, the card gets no note.
  const from = (count: number | undefined) =>
    data && `${translate("from")} ${formatAmount(count)} ${translate("parties")}`;
  return (
    <SummaryStrip>
      <MetricCard label="Total Parties" icon={IconUsers} value={data ? formatAmount(data.totalParties) : "-"} />
      <MetricCard
        label="To Collect"
        icon={IconArrowDownLeft}
        color="green"
        value={price(data?.totalToCollect)}
        note={from(data?.toCollectCount)}
      />
      <MetricCard
        label="To Pay"
        icon={IconArrowUpRight}
        color="red"
        value={price(data?.totalToPay)}
        note={from(data?.toPayCount)}
      />
      <MetricCard label="Net Receivable" icon={IconScale} color="grape" value={price(data?.netReceivable)} />
    </SummaryStrip>
  );
}

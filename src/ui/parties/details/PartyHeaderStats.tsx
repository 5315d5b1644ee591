/*
 * Shows a party's key figures in a strip of cards. Each figure comes from its own query, so a card
 * shows a dash until its data is there and doesn't wait for the others. The two balance cards also
 * take in the party's opening balance, which is not part of the queried figures.
 */
import type { PartyRow } from "#shared/records/index.ts";
import { formatAmount, sumMoney, toNumber } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { averageOrder, collectAndPayChart, lastOrder, partySalesTotal } from "./figures.ts";
import { availablePoints, rewardNotes } from "./rewards.ts";

/**
 * Only undefined, meaning not loaded, becomes a dash. An amount of 0 is shown as a price.
 */
const price = (amount: number | undefined) => (amount === undefined ? "-" : <PriceText price={amount} />);

/** The back end words the age of the last order in English, with or without a number of days in front. */
function lastOrderText(age: string): string {
  // "3 days ago" gives 3. "Just now" gives NaN, which is not above 0, so it falls through to the
  // wording below, as does a text without a leading number.
  const days = Number.parseInt(age, 10);
  if (days > 0) return `${days} ${translate(days === 1 ? "day ago" : "days ago")}`;
  return translate(age === "Just now" ? "Just now" : "No Orders Yet");
}

export function PartyHeaderStats({ party }: { party: PartyRow }) {
  const open = useQuery(collectAndPayChart, party.id).data;
  const sales = useQuery(partySalesTotal, party.id).data;
  const lastOrderDays = useQuery(lastOrder, party.id).data;
  const rewards = useQuery(rewardNotes, party.id).data;
  const opening = toNumber(party.opening_balance);
  // A positive opening balance is owed by the party, a negative one to it. With an opening of 500,
  // advancedIn of 300 and advancedOut of 0, settled is min(500, 300) = 300. That sum comes off
  // both cards, so the difference between them doesn't change.
  const [owes, isOwed] = [Math.max(opening, 0), Math.max(-opening, 0)];
  // Payments without a voucher settle the opening balance and each other.
  const settled = open ? Math.min(owes + open.advancedOut, isOwed + open.advancedIn) : 0;
  return (
    <SummaryStrip>
      <MetricCard label="To Collect" value={price(open && sumMoney([open.toCollect, owes, -settled]))} />
      <MetricCard label="To Pay" value={price(open && sumMoney([open.toPay, isOwed, -settled]))} />
      <MetricCard label="Lifetime Value" value={price(sales?.overallTotal)} />
      <MetricCard label="Avg. Order Value" value={price(sales && averageOrder(sales))} />
      <MetricCard label="Last Order" value={lastOrderDays ? lastOrderText(lastOrderDays) : "-"} />
      <MetricCard label="Reward Points" value={rewards ? formatAmount(availablePoints(rewards)) : "-"} />
    </SummaryStrip>
  );
}

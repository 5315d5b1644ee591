/*
 * Sums up a membership in four cards: its plan, what was billed, the due date that matters and how
 * payment stands. The last two come from one call to dueStateOf, fed with the due days of the
 * settings, so they rest on the same bills. The kind it returns picks the icon and colour of the
 * last card.
 */
import { IconAlertTriangle, IconCalendar, IconCash, IconClock, IconReceipt, IconStack2 } from "@tabler/icons-react";
import { isTakenBack } from "#shared/memberships/status.ts";
import type { SubscriptionWithBills } from "#shared/records/index.ts";
import { sumMoney } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { dayText } from "../columns.tsx";
import { dueStateOf } from "../list/dueState.ts";
import { PackageLink } from "./LinkedName.tsx";
import { linesOf } from "./membersAndLines.ts";

/** An edit changes what the next bill charges, not what was billed. */
const billedOn = (membership: SubscriptionWithBills) =>
  isTakenBack(membership) ? 0 : sumMoney(membership.subscription_voucher.map((bill) => bill.grand_total));

/**
 * Keyed by the kind that dueStateOf returns, so a new kind there needs an entry here.
 */
const dueLooks = {
  due: { icon: IconClock, color: "red" },
  overdue: { icon: IconAlertTriangle, color: "red" },
  paid: { icon: IconReceipt, color: "green" },
};

export function SubscriptionSummaryStrip({ membership }: { membership: SubscriptionWithBills }) {
  const { shownDate, status } = dueStateOf(membership, useSettings().due_days);
  // Without a plan line the first card's link gets undefined.
  return (
    <SummaryStrip>
      <MetricCard label="Plan" icon={IconStack2} value={<PackageLink line={linesOf(membership, "plan")[0]} />} />
      <MetricCard label="Billed" icon={IconCash} value={<PriceText roundOff price={billedOn(membership)} />} />
      <MetricCard
        label={membership.status === "pending" ? "Due Date" : "Next Due Date"}
        icon={IconCalendar}
        value={dayText(shownDate, "DD-MM-YY")}
      />
      <MetricCard label={status.label} value={status.value} {...dueLooks[status.kind]} />
    </SummaryStrip>
  );
}

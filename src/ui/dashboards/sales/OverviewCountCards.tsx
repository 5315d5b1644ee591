/*
 * Shows a strip of record counts in which a click on a card opens the matching list. One query
 * brings the counts together, and `Loaded` passes them to the render function once they are there.
 * The card table then picks its number out of the answer by key and supplies the look and the
 * route.
 */
import { Title, UnstyledButton } from "@mantine/core";
import { IconId, IconPackage, IconReceipt, IconUsers } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { formatAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { overviewCount } from "./store.ts";

/**
 * `count` has to be a key of the answer to `overviewCount`; `as const` keeps the keys literal, so
 * the compiler can check `counts[count]`. `to` serves twice: as the route to open and as the one
 * tested for access.
 */
const overviewCards = [
  { count: "parties", label: "Parties", color: "blue", icon: IconUsers, to: "/parties/customer" },
  { count: "catalog", label: "Catalog", color: "grape", icon: IconPackage, to: "/catalog/products" },
  { count: "vouchers", label: "Sales", color: "orange", icon: IconReceipt, to: "/voucher/sales_invoice" },
  { count: "memberships", label: "Subscriptions", color: "green", icon: IconId, to: "/subscription/index" },
] as const;

/** All that staff see of the figures: how many records there are. */
export function OverviewCountCards() {
  const query = useQuery(overviewCount);
  const navigate = useNavigate();
  // A route the user may not open disables its button, yet the number stays visible on the card.
  const mayOpen = useMayOpen();
  return (
    <>
      <Title order={2} size="h3">
        {translate("Overview")}
      </Title>
      <Loaded query={query}>
        {(counts) => (
          <SummaryStrip>
            {overviewCards.map(({ count, to, ...card }) => (
              <UnstyledButton key={count} disabled={!mayOpen(to)} c="inherit" onClick={() => navigate(to)}>
                <MetricCard {...card} value={formatAmount(counts[count])} />
              </UnstyledButton>
            ))}
          </SummaryStrip>
        )}
      </Loaded>
    </>
  );
}

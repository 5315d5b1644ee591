/*
 * Sums up one party in a small panel: closing balance, open amounts and sales. Two queries feed
 * it, and each part appears once its own query has data. Without a party id both are skipped and
 * the panel keeps its layout.
 */
import { Group, SimpleGrid, Stack, Text } from "@mantine/core";
import { IconArrowDownLeft, IconArrowUpRight } from "@tabler/icons-react";
import { MetricCard } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { BalanceText } from "../directory/BalanceText.tsx";
import { averageOrder, partyProfileInfo, partySalesTotal } from "./figures.ts";

/** The content of a pop-up about one party: its open bills and its sales, under the closing balance of its ledger. */
export function PartyQuickGlance({ partyId }: { partyId: number | null | undefined }) {
  // Null and undefined both turn into skip, so nothing is requested while no party is chosen.
  const open = useQuery(partyProfileInfo, partyId ?? skip);
  const sales = useQuery(partySalesTotal, partyId ?? skip);
  // One message is shown at most. If both queries fail, the one for the open amounts wins.
  const error = open.error ?? sales.error;
  // With a party, a missing amount is a dash until it loads. Without one, PriceText is drawn with
  // an undefined price instead.
  const price = (amount: number | undefined) => (partyId && amount === undefined ? "-" : <PriceText price={amount} />);
  return (
    <Stack role="group" aria-label={translate("QUICK GLANCE")} gap="xs" w={340}>
      <Group justify="space-between">
        <Text size="xs" fw={600} c="dimmed">
          {translate("QUICK GLANCE")}
        </Text>
        {open.data && (
          <Text size="xs" fw={500}>
            {translate("partyBalance")}: <BalanceText balance={open.data.balance} />
          </Text>
        )}
      </Group>
      {error && <Text c="red">{translate(error)}</Text>}
      <SimpleGrid cols={2} spacing="xs">
        <MetricCard label="Collect" icon={IconArrowDownLeft} color="green" value={price(open.data?.to_collect)} />
        <MetricCard label="To Pay" icon={IconArrowUpRight} color="red" value={price(open.data?.to_pay)} />
        <MetricCard label="Total Sales" value={price(sales.data?.overallTotal)} />
        <MetricCard label="Avg. Order" value={price(sales.data && averageOrder(sales.data))} />
      </SimpleGrid>
    </Stack>
  );
}

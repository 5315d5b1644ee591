/*
 * Draws the panel of recent sales invoices on the dashboard. LatestTransactionsPanel runs the
 * query and chooses between the empty state and one Transaction per invoice, in the order of the
 * answer.
 */
import { Anchor, Badge, Divider, Group, Stack, Text } from "@mantine/core";
import { IconReceipt } from "@tabler/icons-react";
import { Link } from "react-router";
import { formatDate } from "#shared/time/dates.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { useMayOpen } from "#ui/core/routing/useMayOpen.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { ChartCard } from "../charts/ChartCard.tsx";
import { latestTransaction } from "./store.ts";

/**
 * One constant serves both the permission check and the link, so they cannot drift apart.
 */
const INVOICE_LIST = "/voucher/sales_invoice";

/**
 * Keyed by the invoice's status, so a new status needs an entry here before Transaction can look
 * up its colour and label. Labels are translated when drawn.
 */
const statusLooks = {
  Paid: { label: "Paid", color: "green" },
  Unpaid: { label: "Unpaid", color: "red" },
  Partially: { label: "Partially", color: "yellow" },
};

function Transaction({ invoice }: { invoice: ApiData<"dashboardLatestTransaction">[number] }) {
  // The fallbacks below use ||, so an empty text reads "-" just as null does. An invoice without
  // items also shows "-" and not a count of 0.
  const { voucher_number, items, partyName, grand_total, created_at, status } = invoice;
  return (
    <Stack gap={2}>
      <Divider mb="xs" color="gray.2" />
      <Group justify="space-between" c="dimmed" fz="xs">
        <span># {voucher_number || "-"}</span>
        <span>{items.length > 0 ? `${items.length} ${translate("item(s)")}` : "-"}</span>
      </Group>
      <Group justify="space-between" wrap="nowrap" fw={600}>
        <Text inherit truncate>
          {partyName || "-"}
        </Text>
        <PriceText price={grand_total} />
      </Group>
      <Group justify="space-between" c="dimmed" fz="xs">
        <span>{formatDate(created_at, "YYYY-MM-DD hh:mm A") || "-"}</span>
        <Badge color={statusLooks[status].color}>{translate(statusLooks[status].label)}</Badge>
      </Group>
    </Stack>
  );
}

export function LatestTransactionsPanel() {
  const query = useQuery(latestTransaction);
  // Without the right to open the list this is false, which React draws as nothing.
  const viewAll = useMayOpen()(INVOICE_LIST) && (
    <Anchor component={Link} to={INVOICE_LIST}>
      {translate("View all")}
    </Anchor>
  );
  // The width is fixed and a long list scrolls inside the card.
  return (
    <ChartCard title="Latest Transactions" controls={viewAll} w={340} style={{ overflowY: "auto" }}>
      <Loaded query={query}>
        {(invoices) =>
          invoices.length === 0 ? (
            <EmptyState icon={IconReceipt} message="No Latest Transactions." />
          ) : (
            invoices.map((invoice) => <Transaction key={invoice.id} invoice={invoice} />)
          )
        }
      </Loaded>
    </ChartCard>
  );
}

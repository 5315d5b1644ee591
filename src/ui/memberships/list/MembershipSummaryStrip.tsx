/*
 * Shows what this month brings in and how many members there are, as a strip of cards in two
 * sections. One query delivers both sets of figures. The button only switches between two
 * collections that arrive together, so it needs no new request. Until the metrics are there, the
 * cards show a dash and no note.
 */
import { Box, Button, Group, Stack, Text } from "@mantine/core";
import {
  IconAlertCircle,
  IconCalendarDue,
  IconCash,
  IconCheck,
  IconPlus,
  IconUserCheck,
  IconUsers,
} from "@tabler/icons-react";
import { type ReactNode, useState } from "react";
import { formatAmount } from "#shared/values/money.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { membershipMetrics } from "./store.ts";

/**
 * Each key names a field of the month's collection, and "as const" keeps the keys literal so that
 * month[key] type-checks.
 */
const figures = [
  { key: "pending", label: "Pending", icon: IconAlertCircle, color: "red" },
  { key: "expected", label: "Expected", icon: IconCalendarDue, color: "blue" },
  { key: "collected", label: "Collected", icon: IconCash, color: "green" },
] as const;

/**
 * flex sets the share of the width, here 3 to 1. The fixed height of the header keeps the cards of
 * both sections level, though only one of them has a button.
 */
function Section({
  title,
  flex,
  tool,
  children,
}: {
  title: string;
  flex: number;
  tool?: ReactNode;
  children: ReactNode;
}) {
  return (
    <Stack component="section" aria-label={translate(title)} gap={4} flex={flex} miw={0}>
      <Group justify="space-between" h={24}>
        <Text fw={600}>{translate(title)}</Text>
        {tool}
      </Group>
      <Box display="grid" flex={1}>
        <SummaryStrip>{children}</SummaryStrip>
      </Box>
    </Stack>
  );
}

/**
 * Only a count of exactly 1 takes the singular, so 0 reads as memberships.
 */
const noteOf = (count: number) =>
  `${translate("from")} ${formatAmount(count)} ${count === 1 ? translate("membership") : translate("memberships")}`;

/**
 * The caller sets isListRead once the list has its rows; until then the metrics query is given
 * skip and its data is undefined.
 */
export function MembershipSummaryStrip({ isListRead }: { isListRead: boolean }) {
  const [includePastDues, setIncludePastDues] = useState(false);
  // The back end answers one read at a time, and the list comes first.
  const metrics = useQuery(membershipMetrics, isListRead ? undefined : skip).data;
  const counts = metrics?.current;
  const month = metrics?.collection[includePastDues ? "withPastDues" : "month"];
  const ToggleIcon = includePastDues ? IconCheck : IconPlus;
  const toggle = (
    <Button
      size="compact-xs"
      variant={includePastDues ? "light" : "subtle"}
      leftSection={<ToggleIcon size={13} />}
      title={translate("Include earlier months in this summary")}
      aria-pressed={includePastDues}
      onClick={() => setIncludePastDues(!includePastDues)}
    >
      {translate("Include past dues")}
    </Button>
  );
  return (
    <Group gap="lg" wrap="nowrap" align="stretch">
      <Section title="This Month" flex={3} tool={toggle}>
        {figures.map(({ key, ...card }) => (
          <MetricCard
            key={key}
            {...card}
            value={month ? <PriceText roundOff price={month[key].amount} /> : "-"}
            note={month && noteOf(month[key].memberships)}
          />
        ))}
      </Section>
      <Section title="Members" flex={1}>
        <MetricCard label="Total" icon={IconUsers} value={counts ? formatAmount(counts.bills) : "-"} />
        <MetricCard
          label="Active"
          icon={IconUserCheck}
          color="green"
          value={counts ? formatAmount(counts.members) : "-"}
        />
      </Section>
    </Group>
  );
}

/*
 * Shows the month's membership counts, the share that is paid, and the amounts billed, collected
 * and pending, all from a summary query that the parent hands in. Two tables pair fields of the
 * summary with a label and a colour, and `MonthFigures` turns each row into a small tile.
 */
import { Group, Paper, type PaperProps, Progress, SimpleGrid, Stack, Text } from "@mantine/core";
import { formatAmount } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { ChartCard } from "../charts/ChartCard.tsx";

type Summary = ApiData<"dashboardSubscriptionSummaryChart">;

/**
 * `as const` keeps each `figure` a literal, so the compiler checks `summary[figure]` against the
 * fields of `Summary`. The grid has 4 columns to match these rows; a fifth would wrap.
 */
const counts = [
  { figure: "totalActivation", label: "Active", color: "green" },
  { figure: "totalActivationForcurrentMonth", label: "New", color: "blue" },
  { figure: "reactivation", label: "Reactivated", color: "teal" },
  { figure: "totalCancellation", label: "Cancelled", color: "red" },
] as const;

/**
 * These go in a grid of 3 columns. Each colour is used twice: shade 0 behind the figure and shade
 * 9 for its text.
 */
const collection = [
  { figure: "totalAmountForCurrentMonth", label: "Billed", color: "blue" },
  { figure: "totalPaidAmountForCurrentMonth", label: "Collected", color: "green" },
  { figure: "pendingAmount", label: "Pending", color: "yellow" },
] as const;

/**
 * `color` must be a Mantine colour name, since the shade is appended to it. The remaining props go
 * to the paper, so each grid sets its own background.
 */
function Figure({ label, value, color, ...paper }: { label: string; value: string; color: string } & PaperProps) {
  return (
    <Paper role="group" aria-label={translate(label)} ta="center" {...paper}>
      <Text size="xs" c="dimmed" truncate>
        {translate(label)}
      </Text>
      <Text size="lg" fw={600} c={`${color}.9`}>
        {value}
      </Text>
    </Paper>
  );
}

function MonthFigures({ summary }: { summary: Summary }) {
  const formatPrice = useFormatPrice();
  // `paidPercentage` is read as a fraction: 0.425 gives 42.5, shown as "42.50%". The limits hold
  // both bar and text within 0 to 100, so 1.2 shows as "100.00%".
  const percent = Math.min(Math.max(summary.paidPercentage * 100, 0), 100);
  return (
    <Stack flex={1} gap="xs" justify="space-between">
      <SimpleGrid cols={4} spacing="xs">
        {counts.map(({ figure, ...look }) => (
          <Figure key={figure} {...look} py="sm" bg="gray.0" value={formatAmount(summary[figure])} />
        ))}
      </SimpleGrid>
      <Group gap="sm" wrap="nowrap">
        <Progress flex={1} maw={800} size={22} color="green" value={percent} aria-label={translate("Collected")} />
        <Text fw={600}>{percent.toFixed(2)}%</Text>
      </Group>
      <SimpleGrid cols={3} spacing="xs">
        {collection.map(({ figure, ...look }) => (
          <Figure
            key={figure}
            {...look}
            py="sm"
            bg={`${look.color}.0`}
            value={formatPrice(summary[figure], { roundOff: true })}
          />
        ))}
      </SimpleGrid>
    </Stack>
  );
}

/** The calendar month, whatever period the rest of the dashboard shows. */
export function MembershipsThisMonth({ query, ...paper }: { query: Query<Summary> } & PaperProps) {
  // The card stands outside `Loaded`, so its title and its place in the row stay whatever the
  // state of the query.
  return (
    <ChartCard title="Memberships" controls={<Text c="dimmed">{translate("This Month")}</Text>} flex={5} {...paper}>
      <Loaded query={query}>{(summary) => <MonthFigures summary={summary} />}</Loaded>
    </ChartCard>
  );
}

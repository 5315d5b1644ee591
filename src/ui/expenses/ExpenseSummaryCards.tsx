/*
 * Sums up the expenses of a period in cards: the total, the average and, for periods that have
 * one, a comparison with the period before. The figures come from the summary query or, once
 * filters have removed rows, from the rows that remain. Both ways give the cards the same kind of
 * object. A shared placeholder fills in for figures that aren't there.
 */
import { Group, Paper, SimpleGrid, Skeleton, Text, ThemeIcon } from "@mantine/core";
import { IconArrowDown, IconArrowUp, IconCalculator, IconMinus, IconWallet } from "@tabler/icons-react";
import type { ReactNode } from "react";
import type { Expense, ExpenseSummary } from "#shared/records/index.ts";
import { formatAmount } from "#shared/values/money.ts";
import { MetricCard } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { expenseFigures, figuresOfRows } from "./figures.ts";
import { comparisons, type ExpensePeriodKey, expensePeriods } from "./periods.ts";

/**
 * Follows the return type of `expenseFigures`, so the cards can't drift from what it delivers.
 */
type Figures = ReturnType<typeof expenseFigures>;

/**
 * Spending less is the good case: `saved` of 120 gives a green arrow down, -120 a red arrow up.
 * Zero counts as good.
 */
function DirectionIcon({ figures }: { figures?: Figures }) {
  const compared =
    figures && figures.saved >= 0 ? ([IconArrowDown, "green"] as const) : ([IconArrowUp, "red"] as const);
  // Without a comparison the direction means nothing, so a grey dash replaces the arrow chosen
  // above.
  const [Direction, color] = figures?.isCompared ? compared : [IconMinus, "gray"];
  return (
    <ThemeIcon variant="light" color={color} size={32} radius="md">
      <Direction size={18} stroke={1.7} />
    </ThemeIcon>
  );
}

/**
 * The labels go through `translate` in the card, so they are passed in untranslated.
 */
interface ComparisonCardProps {
  label: string;
  previousLabel: string;
  figures?: Figures;
  /** Stands for a figure that is not known. */
  blank: ReactNode;
}

/**
 * Stays in place without figures, showing the placeholder for both amounts and a grey dash as its
 * icon.
 */
function ComparisonCard({ label, previousLabel, figures, blank }: ComparisonCardProps) {
  // The sign is dropped, so -120 is shown as 120; the icon and the mark carry the direction. The
  // test is for undefined, so an amount of 0 appears as a price and not as `blank`.
  const amount = (price: number | undefined, color: string) => (
    <Text component="div" size="lg" lh={1.3} fw={600} c={color}>
      {price === undefined ? blank : <PriceText price={Math.abs(price)} />}
    </Text>
  );
  return (
    <Paper withBorder role="group" aria-label={translate(label)} px="sm" py={8}>
      <Group gap="sm" wrap="nowrap">
        <DirectionIcon figures={figures} />
        <div style={{ minWidth: 0 }}>
          <Group gap={4} wrap="nowrap" fz="xs">
            <Text inherit c="dimmed" truncate>
              {translate(label)} ·
            </Text>
            <Text inherit fw={600} flex="none" c={figures?.color}>
              {figures?.mark}
            </Text>
          </Group>
          {amount(figures?.saved, figures?.isCompared ? "#16845B" : "#6B7280")}
        </div>
        <div style={{ marginLeft: "auto", textAlign: "right", flex: "none" }}>
          <Text size="xs" c="dimmed">
            {translate(previousLabel)}
          </Text>
          {amount(figures?.previous, "#0B3D91")}
        </div>
      </Group>
    </Paper>
  );
}

interface SummaryCardsProps {
  period: ExpensePeriodKey;
  query: Query<ExpenseSummary>;
  /** The rows that are left, if filters leave only a part of the period's. */
  filtered?: readonly Expense[];
}

/**
 * `filtered` should be left out when no rows are hidden, as passing it blanks the comparison.
 */
export function ExpenseSummaryCards({ period, query, filtered }: SummaryCardsProps) {
  const title = period === "custom" ? "Custom Period" : expensePeriods.labels[period];
  // Undefined for periods without a comparison, which drops the third card and its column.
  const comparison = comparisons[period];
  // The filtered rows win over the query. An empty array is truthy, so filters that leave nothing
  // still give figures, not the placeholder.
  const figures = filtered ? figuresOfRows(filtered) : query.data && expenseFigures(query.data);
  // Used where figures are missing: a skeleton during loading, and a dash if loading is over and
  // nothing came, as after a failure.
  const blank = query.loading ? <Skeleton h={14} w={80} my={3.4} /> : "-";
  // An average of 0 or none at all reads "N/A".
  const average = figures?.average ? <PriceText price={figures.average} /> : translate("N/A");
  // The remaining rows belong to the current period and say nothing about the earlier one, so the
  // comparison gets no figures while filters hide some.
  return (
    <SimpleGrid spacing="sm" style={{ gridTemplateColumns: comparison ? "1fr 1fr 1.9fr" : "1fr 1fr" }}>
      <MetricCard
        label={title}
        icon={IconWallet}
        value={figures ? <PriceText price={figures.total} /> : blank}
        note={figures && `${formatAmount(figures.count)} ${translate("expenses")}`}
      />
      <MetricCard
        label="Average expense"
        icon={IconCalculator}
        value={figures ? average : blank}
        note={figures && translate(figures.count > 0 ? "Per expense" : "No expense")}
      />
      {comparison && <ComparisonCard {...comparison} figures={filtered ? undefined : figures} blank={blank} />}
    </SimpleGrid>
  );
}

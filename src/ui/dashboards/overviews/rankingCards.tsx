/*
 * Builds the ranking and donut cards of the overview pages on one shared frame, RowsCard. The
 * frame holds the chosen period, turns it into the slice's argument through argOf, runs the query
 * and passes a non-empty list of rows to its children. The cards around it supply that conversion
 * and the drawing, so loading and the empty state are handled in one place.
 */
import { DonutChart } from "@mantine/charts";
import { ColorSwatch, Group, Select, SimpleGrid, Stack, Text } from "@mantine/core";
import { upperFirst } from "@mantine/hooks";
import { type ReactNode, useState } from "react";
import { formatDate } from "#shared/time/dates.ts";
import { type PeriodKey, periodDays } from "#shared/time/periods.ts";
import { type Amount, toNumber } from "#shared/values/money.ts";
import type { ApiArgs } from "#ui/core/bridge.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { PriceText, useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { ReportPeriodSelect } from "#ui/core/kit/period/PeriodFilter.tsx";
import { EmptyState, Loaded } from "#ui/core/kit/states.tsx";
import { type QuerySlice, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { ChartCard } from "../charts/ChartCard.tsx";
import { Ranking } from "../charts/Ranking.tsx";

/**
 * Names the days a period covers, or gives undefined when periodDays has none for it.
 */
function periodRangeCaption(period: PeriodKey): string | undefined {
  const days = periodDays(period, "sunday");
  if (!days) return undefined;
  // A key such as "current-year" is shown by its year alone: a first day of "2026-01-01" gives
  // "2026".
  if (period.endsWith("year")) return days.firstDay.slice(0, 4);
  // The Set merges equal ends, so a period of one day reads "10 March 2026" and not the same date
  // twice.
  return [...new Set([days.firstDay, days.lastDay])].map((day) => formatDate(day, "DD MMMM YYYY")).join(" - ");
}

interface RowsCardProps<Row, Arg> {
  title: string;
  slice: QuerySlice<Row[], Arg>;
  /**
   * NoInfer leaves Arg to be inferred from the slice, so an argOf that returns another shape fails
   * to compile.
   */
  argOf(period: PeriodKey): NoInfer<Arg>;
  controls?: ReactNode;
  children(rows: Row[]): ReactNode;
}

/** A card with a period select of its own over a list of the best entries. */
function RowsCard<Row, Arg>({ title, slice, argOf, controls, children }: RowsCardProps<Row, Arg>) {
  const [period, setPeriod] = useState<PeriodKey>("current-week");
  // The argument and the caption both come from period, so they change together.
  const query = useQuery(slice, argOf(period));
  const selects = (
    <>
      <ReportPeriodSelect withoutCustom value={period} onChange={setPeriod} />
      {controls}
    </>
  );
  return (
    <ChartCard title={title} caption={periodRangeCaption(period)} controls={selects}>
      <Loaded query={query}>
        {(rows) => (rows.length > 0 ? children(rows) : <EmptyState message="No Records Found." />)}
      </Loaded>
    </ChartCard>
  );
}

interface RankingCardProps<Row, Arg> {
  title: string;
  slice: QuerySlice<Row[], Arg>;
  amountOf(row: Row): Amount;
}

/**
 * A party without a name is still ranked, under "-".
 */
export function TopPartiesCard<Row extends { PartyName: string | null }>({
  title,
  slice,
  amountOf,
}: RankingCardProps<Row, string>) {
  return (
    <RowsCard title={title} slice={slice} argOf={(period) => period}>
      {(rows) => (
        <Ranking
          isMoney
          seriesLabel="Party Amount"
          points={rows.map((row) => ({ label: upperFirst(row.PartyName ?? "-"), value: toNumber(amountOf(row)) }))}
        />
      )}
    </RowsCard>
  );
}

type ProductRanking = ApiArgs<"productSummaryChart">;

const productFilters = [
  { value: "amount", label: "Amount" },
  { value: "quantity", label: "Quantity" },
] as const;

export function TopProductsCard<Row extends { ProductName: string | null }>({
  title,
  slice,
  amountOf,
}: RankingCardProps<Row, ProductRanking>) {
  // Kept here and not in RowsCard, because it decides the query's argument as well as whether
  // Ranking shows money or plain quantities.
  const [productFilter, setFilter] = useState<ProductRanking["productFilter"]>("amount");
  // Mantine's Select reports null when the chosen option is picked again; the guard drops that, so
  // a filter stays set.
  const filter = (
    <Select
      aria-label={translate("Filter")}
      w={105}
      data={translateOptions(productFilters)}
      value={productFilter}
      onChange={(chosen) => chosen && setFilter(chosen)}
    />
  );
  return (
    <RowsCard title={title} slice={slice} argOf={(reportPeriod) => ({ reportPeriod, productFilter })} controls={filter}>
      {(rows) => (
        <Ranking
          isMoney={productFilter === "amount"}
          seriesLabel={productFilter === "amount" ? "Product Amount" : "Product Quantity"}
          points={rows.map((row) => ({ label: row.ProductName ?? "-", value: toNumber(amountOf(row)) }))}
        />
      )}
    </RowsCard>
  );
}

interface CategoryTotal {
  categoryName: string;
  totalValue: Amount;
}

/**
 * Colours go by rank; from the fifth row on they are gray.
 */
const sliceColors = ["brand.6", "teal.5", "orange.5", "grape.5", "gray.5"];

function CategoryDonut({ rows }: { rows: CategoryTotal[] }) {
  const formatPrice = useFormatPrice();
  // Colours are given out before zero totals are filtered from the ring. With totals of 50, 0 and
  // 20 the ring draws the first and third colours, and the legend still lists all three rows with
  // matching swatches.
  const slices = rows.map((row, index) => ({
    name: upperFirst(row.categoryName),
    value: toNumber(row.totalValue),
    color: sliceColors[index] ?? "gray.5",
  }));
  return (
    <Stack gap="xs">
      <DonutChart
        data={slices.filter(({ value }) => value > 0)}
        size={190}
        thickness={30}
        mx="auto"
        my="sm"
        tooltipDataSource="segment"
        valueFormatter={(value) => formatPrice(value)}
      />
      {slices.map(({ name, value, color }) => (
        <Group key={name} gap="xs" wrap="nowrap">
          <ColorSwatch size={10} withShadow={false} color={`var(--mantine-color-${color.replace(".", "-")})`} />
          <Text truncate>{name}</Text>
          <PriceText price={value} roundOff ml="auto" fw={600} />
        </Group>
      ))}
    </Stack>
  );
}

export function CategoryDonutCard<Arg>(
  card: Omit<RowsCardProps<{ categoryName: string; totalValue: string }, Arg>, "children">,
) {
  return <RowsCard {...card}>{(rows) => <CategoryDonut rows={rows} />}</RowsCard>;
}

/** A ranking beside a narrower donut. */
export function RankingRow({ children }: { children: ReactNode }) {
  // The inline template sets the column widths itself, so the first child gets the wider column
  // and the order of the children matters.
  return (
    <SimpleGrid flex={1} spacing="sm" style={{ gridTemplateColumns: "3fr 2fr" }}>
      {children}
    </SimpleGrid>
  );
}

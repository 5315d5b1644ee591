/*
 * Shows how a product's cost and sale price changed over time, as a chart next to a table. One
 * query brings the product's entries, and the chosen span narrows them here, so choosing another
 * span needs no new query. Chart and table draw on the same narrowed entries and cannot disagree.
 */
import { LineChart } from "@mantine/charts";
import { ColorSwatch, Group, Select, SimpleGrid, Stack, Title, UnstyledButton } from "@mantine/core";
import dayjs from "dayjs";
import { useMemo, useState } from "react";
import { formatDate, toLocalTime } from "#shared/time/dates.ts";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { dateColumn, moneyColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { type PriceHistoryEntry, productPrices } from "./store.ts";

/**
 * "week" and "month" are also handed to dayjs as units, so a new span must be a unit that dayjs
 * knows, or be handled like "all" in isWithin.
 */
const spans = [
  { value: "week", label: "This Week" },
  { value: "month", label: "This Month" },
  { value: "all", label: "All" },
] as const;

type Span = (typeof spans)[number]["value"];

/**
 * The span is counted back from this moment: at noon on the 15th, "week" keeps what was entered
 * from noon on the 8th onwards. An entry without a readable time is kept, because the negation
 * turns undefined into true.
 */
const isWithin = (span: Span) => (entry: PriceHistoryEntry) =>
  span === "all" || !toLocalTime(entry.created_at)?.isBefore(dayjs().subtract(1, span));

const columns = [
  dateColumn<PriceHistoryEntry>("Date", (entry) => entry.created_at),
  moneyColumn<PriceHistoryEntry>("Cost Price", (entry) => entry.cost_price),
  moneyColumn<PriceHistoryEntry>("Sale Price", (entry) => entry.sale_price),
];

/**
 * `name` is the field of an entry that the line is drawn from, so it has to match
 * PriceHistoryEntry. The same object gives the legend its label and colour.
 */
const costPrice = { name: "cost_price", label: "Cost Price", color: "#5459D8" };
const salePrice = { name: "sale_price", label: "Sale Price", color: "#2ECC71" };

/**
 * Made of spans throughout, since one of the two entries sits inside a button, where HTML allows
 * no block elements.
 */
function LegendEntry({ label, color }: typeof costPrice) {
  return (
    <Group component="span" gap={6} fz="sm">
      <ColorSwatch component="span" color={color} size={12} withShadow={false} />
      {translate(label)}
    </Group>
  );
}

/** The cost price, and the sale price once its entry in the legend is pressed. */
function PriceChart({ entries }: { entries: PriceHistoryEntry[] }) {
  const format = useFormatPrice();
  const [showsSalePrice, setShowsSalePrice] = useState(false);
  // The cost price cannot be switched off, so the chart always has at least one line.
  const shown = showsSalePrice ? [costPrice, salePrice] : [costPrice];
  return (
    <Stack gap="xs">
      <LineChart
        h={300}
        data={entries.map((entry) => ({ ...entry, day: formatDate(entry.created_at, "DD/MM/YYYY") }))}
        dataKey="day"
        series={shown.map((series) => ({ ...series, label: translate(series.label) }))}
        valueFormatter={(price) => format(price)}
        xAxisProps={{ padding: { left: 32, right: 32 } }}
        yAxisProps={{ width: 80 }}
      />
      <Group justify="center" gap="lg">
        <LegendEntry {...costPrice} />
        <UnstyledButton
          aria-pressed={showsSalePrice}
          opacity={showsSalePrice ? 1 : 0.45}
          onClick={() => setShowsSalePrice(!showsSalePrice)}
        >
          <LegendEntry {...salePrice} />
        </UnstyledButton>
      </Group>
    </Stack>
  );
}

/**
 * A default export, because productDetails.tsx loads it through lazy(), which takes the module's
 * default.
 */
export default function ProductPriceHistory({ productId }: { productId: number }) {
  const [span, setSpan] = useState<Span>("week");
  const query = useQuery(productPrices, productId);
  // Undefined until the query has data, which is why hasEntries checks for that before the length.
  const entries = useMemo(() => query.data?.filter(isWithin(span)), [query.data, span]);
  const table = useTable(entries, columns);
  // With no entries in the span there is no chart, and the table takes the full width.
  const hasEntries = entries !== undefined && entries.length > 0;
  // Select answers null when the chosen option is clicked again; that is ignored, so a span is
  // always set.
  return (
    <>
      <Group justify="space-between">
        <Title order={3} fz="md">
          {translate("Price History")}
        </Title>
        <Select
          aria-label={translate("Period")}
          w={180}
          data={translateOptions<Span>(spans)}
          value={span}
          onChange={(chosen) => chosen && setSpan(chosen)}
        />
      </Group>
      <SimpleGrid cols={hasEntries ? 2 : 1} style={{ alignItems: "start" }}>
        {hasEntries && <PriceChart entries={entries} />}
        <DataTable label="Price History" table={table} query={query} />
      </SimpleGrid>
    </>
  );
}

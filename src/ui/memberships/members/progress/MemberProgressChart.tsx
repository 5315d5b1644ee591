/*
 * Draws weight and height as two lines over the dates of the entries. It is the default export
 * because `lazy`, through which the progress page loads it, expects one.
 */
import { LineChart } from "@mantine/charts";
import { Paper, Text } from "@mantine/core";
import type { MemberProgressRow } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { translate } from "#ui/i18n/index.ts";

/** The entries come latest first, and are drawn from the oldest. */
export default function MemberProgressChart({ entries, isYear }: { entries: MemberProgressRow[]; isYear: boolean }) {
  // `toReversed` makes a new array, which matters because the page passes its query's data in
  // directly. The keys made here must match `dataKey` and the series names below. Over a year a
  // label holds the month alone, so entries of one month share theirs.
  const points = entries.toReversed().map((entry) => ({
    date: formatDate(entry.measured_at, isYear ? "MMM" : "DD MMM"),
    weight: toNumber(entry.weight_kg),
    height: toNumber(entry.height_cm),
  }));
  return (
    <Paper withBorder p="sm">
      <Text fw={600}>{translate("Member Progress Chart")}</Text>
      <LineChart
        h={300}
        data={points}
        dataKey="date"
        series={[
          { name: "weight", label: translate("Weight (kg)"), color: "#8884d8" },
          { name: "height", label: translate("Height (cm)"), color: "#82ca9d" },
        ]}
        withLegend
        curveType="monotone"
        xAxisLabel={translate("Date")}
        yAxisLabel={translate("Metrics")}
      />
    </Paper>
  );
}

/*
 * Builds the overview cards that plot figures over time. PeriodChartCard keeps a chosen period,
 * queries its slice with that key and sets the rows on an axis made from the same period;
 * VoucherCountCard is that card set up for counts. HourlySalesCard follows the same path for a
 * single day on a fixed axis of hours.
 */
import { Select } from "@mantine/core";
import { useState } from "react";
import { periodDays } from "#shared/time/periods.ts";
import type { Amount } from "#shared/values/money.ts";
import { useChosenDay, useToday } from "#ui/core/kit/calendar/useChosenDay.ts";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { Loaded } from "#ui/core/kit/states.tsx";
import { type QuerySlice, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { calendarAxis, fillAxis, hourAxis } from "../charts/axis.ts";
import { ChartCard } from "../charts/ChartCard.tsx";
import { type Series, TimeChart } from "../charts/TimeChart.tsx";
import { hourlyChart } from "./store.ts";

const months = [
  { value: "current-month", label: "This Month" },
  { value: "previous-month", label: "Last Month" },
];

/**
 * Shares the two month entries with longPeriods, so their wording stays the same in both selects.
 */
const shortPeriods = [
  { value: "current-week", label: "This Week" },
  { value: "previous-week", label: "Last Week" },
  ...months,
];

const longPeriods = [
  ...months,
  { value: "last-three-month", label: "Last Three Month" },
  { value: "last-six-month", label: "Last Six Month" },
  { value: "current-year", label: "This Year" },
  { value: "previous-year", label: "Last Year" },
];

/** The back end's charts count weeks from Sunday. */
function overviewDayAxis(period: string) {
  // A key for which periodDays finds no days gives an empty axis.
  const days = periodDays(period, "sunday");
  // Week keys such as "previous-week" get weekday labels through "ddd"; the other periods leave
  // the label format to calendarAxis.
  const axis = days ? calendarAxis(days, { day: period.endsWith("week") ? "ddd" : undefined }) : [];
  // The key stays untranslated because rows are matched to it by their group_day.
  return axis.map(({ key, label }) => ({ key, label: translate(label) }));
}

interface PeriodChartCardProps<Row> {
  title: string;
  slice: QuerySlice<Row[], string>;
  series: Series;
  /**
   * Leave count out when the rows have none to show beside the value.
   */
  figuresOf(row: Row): { value: Amount; count?: number };
  /** Offers months and years in place of weeks. */
  longTerm?: boolean;
}

export function PeriodChartCard<Row extends { group_day: string }>({
  title,
  slice,
  series,
  figuresOf,
  longTerm,
}: PeriodChartCardProps<Row>) {
  // The starting key must be in the list offered below: longPeriods has no weeks, so the long-term
  // card starts on the month.
  const [period, setPeriod] = useState(longTerm ? "current-month" : "current-week");
  const query = useQuery(slice, period);
  const periods = translateOptions(longTerm ? longPeriods : shortPeriods);
  // Picking the current option again makes Select report null; the guard keeps the old period,
  // since the query and the axis both need one.
  const controls = (
    <Select
      aria-label={translate("Period")}
      w={160}
      data={periods}
      value={period}
      onChange={(key) => key && setPeriod(key)}
    />
  );
  return (
    <ChartCard title={title} controls={controls}>
      <Loaded query={query}>
        {(rows) => (
          <TimeChart
            series={series}
            points={fillAxis(
              overviewDayAxis(period),
              rows.map((row) => ({ key: row.group_day, ...figuresOf(row) })),
            )}
          />
        )}
      </Loaded>
    </ChartCard>
  );
}

/**
 * Passes no longTerm, so it opens on this week and offers weeks and months. The title also serves
 * as the name of the series.
 */
export function VoucherCountCard({
  title,
  slice,
}: {
  title: string;
  slice: QuerySlice<{ group_day: string; count: number }[], string>;
}) {
  return (
    <PeriodChartCard
      title={title}
      slice={slice}
      series={{ label: title, shape: "area", isMoney: false }}
      figuresOf={(row) => ({ value: row.count })}
    />
  );
}

export function HourlySalesCard() {
  // Starts from today. A cleared date field is ignored below, so the query keeps the last chosen
  // day.
  const [day, setDay] = useChosenDay(useToday());
  const query = useQuery(hourlyChart, day);
  const controls = (
    <DateField aria-label={translate("Date")} w={160} value={day} onChange={(picked) => picked && setDay(picked)} />
  );
  return (
    <ChartCard title="Hourly Sales" controls={controls}>
      <Loaded query={query}>
        {(rows) => (
          <TimeChart
            series={{ label: "Hourly Sales Amount", shape: "area", isMoney: true }}
            points={fillAxis(
              hourAxis,
              rows.map(({ group_hour, total_value, count }) => ({ key: group_hour, value: total_value, count })),
            )}
          />
        )}
      </Loaded>
    </ChartCard>
  );
}

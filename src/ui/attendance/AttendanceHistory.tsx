/*
 * Shows a list of visits as three totals above a paged list of day cards. `AttendanceHistory`
 * sorts the visits, groups them by date and cuts the groups into pages, then hands each group to
 * `Day`, which draws one row for each visit. The totals come from all the visits given, not from
 * the page shown. Passing `numberOf` adds a fourth column to the rows.
 */
import { Divider, Pagination, Paper, SimpleGrid, Stack, Text } from "@mantine/core";
import { IconCalendarOff } from "@tabler/icons-react";
import { useState } from "react";
import type { MemberAttendance } from "#shared/records/index.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { formatDate } from "#shared/time/dates.ts";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { EmptyState } from "#ui/core/kit/states.tsx";
import { translate } from "#ui/i18n/index.ts";
import { formatAttendanceMinutes, summariseVisits } from "./lengths.ts";

/**
 * Counts days that have visits, not calendar days or single visits.
 */
const DAYS_PER_PAGE = 30;

interface HistoryProps {
  visits: readonly MemberAttendance[];
  /** For visits under several memberships: gives the number of each. */
  numberOf?(subscriptionId: number): string | undefined;
}

/**
 * With `||` an empty text from the conversion also becomes "N/A", which `??` would let through.
 */
const clock = (time: string | null) => to12HourTime(time, { padHour: false }).toLowerCase() || translate("N/A");

function Day({ visits, numberOf }: HistoryProps) {
  const day = formatDate(visits[0]?.attendance_date, "DD MMM YY");
  // The visits arrive latest first, so red marks the day's latest visit and green its earliest.
  // Three visits get red, gray and green; a single one gets red, because index 0 is tested first.
  const barOf = (index: number) => (index === 0 ? "red-6" : index === visits.length - 1 ? "green-6" : "gray-3");
  return (
    <Paper withBorder component="section" aria-label={day} p="xs" flex="none">
      <Text fw={600}>{day}</Text>
      <Divider mt={4} />
      {visits.map((visit, index) => (
        <SimpleGrid
          key={visit.id}
          cols={numberOf ? 4 : 3}
          mt="xs"
          pl="xs"
          style={{ borderLeft: `3px solid var(--mantine-color-${barOf(index)})` }}
        >
          {numberOf && <Detail label="Subscription No">{numberOf(visit.subscription_id) ?? translate("N/A")}</Detail>}
          <Detail label="Check In">{clock(visit.time_in)}</Detail>
          <Detail label="Check Out">{clock(visit.time_out)}</Detail>
          <Detail label="Total">{formatAttendanceMinutes(visit.hours)}</Detail>
        </SimpleGrid>
      ))}
    </Paper>
  );
}

/** One member's visits under their totals, day by day and latest first. */
export function AttendanceHistory({ visits, numberOf }: HistoryProps) {
  // Pages count from 1, hence the `page - 1` in the slice: of 65 days, page 3 takes 60 to 90 and
  // shows the last 5.
  const [page, setPage] = useState(1);
  const { total, average } = summariseVisits(visits);
  // Date and time in one text, which sorts in order of time when both are zero-padded and the year
  // comes first. A null `time_in` is written as "null" and sorts after digits, so that visit
  // counts as the latest of its day.
  const arrival = (visit: MemberAttendance) => `${visit.attendance_date} ${visit.time_in}`;
  const latestFirst = visits.toSorted((a, b) => arrival(b).localeCompare(arrival(a)));
  // `Map.groupBy` keeps the order in which the dates first appear, so the sort above must come
  // first: it puts both the days and the visits within each day in order.
  const days = [...Map.groupBy(latestFirst, (visit) => visit.attendance_date)];
  return (
    <>
      <section aria-label={translate("Summary")}>
        <SummaryStrip>
          <MetricCard label="Entries" value={visits.length} />
          <MetricCard label="Hours" value={total} />
          <MetricCard label="Avg Hours" value={average} />
        </SummaryStrip>
      </section>
      <Stack gap="xs" flex={1} mih={0} style={{ overflowY: "auto" }}>
        {days.length === 0 && <EmptyState icon={IconCalendarOff} message="No attendance records available." />}
        {days.slice((page - 1) * DAYS_PER_PAGE, page * DAYS_PER_PAGE).map(([day, ofDay]) => (
          <Day key={day} visits={ofDay} numberOf={numberOf} />
        ))}
      </Stack>
      <Pagination
        size="sm"
        hideWithOnePage
        total={Math.ceil(days.length / DAYS_PER_PAGE)}
        value={page}
        onChange={setPage}
      />
    </>
  );
}

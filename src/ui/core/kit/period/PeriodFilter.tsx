import { Group, Select, Text } from "@mantine/core";
import { formatDate, today } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, type PeriodBounds, periodLabels } from "#shared/time/periods.ts";
import { translate } from "#ui/i18n/index.ts";
import { DateField } from "../fields/DateField.tsx";
import type { Period } from "./usePeriod.ts";

interface ReportPeriodSelectProps<Key> {
  value: Key;
  onChange(key: NoInfer<Key>): void;
  labels?: Record<string, string>;
  /** What a screen reader calls it. */
  label?: string;
  /** For a card that has no room for date pickers. */
  withoutCustom?: boolean;
}

export function ReportPeriodSelect<Key extends string>(props: ReportPeriodSelectProps<Key>) {
  const { value, onChange, labels = periodLabels, label = "Period", withoutCustom } = props;
  const options = Object.entries(labels)
    .filter(([key]) => !(withoutCustom && key === "custom"))
    .map(([key, name]) => ({ value: key as Key, label: translate(name) }));
  return (
    <Select
      aria-label={translate(label)}
      w={140}
      maxDropdownHeight={340}
      data={options}
      value={value}
      onChange={(key) => key && onChange(key)}
    />
  );
}

export function ReportDateRangePicker({
  value,
  onChange,
  allowsFuture,
}: {
  value: PeriodBounds;
  allowsFuture?: boolean;
  onChange(days: PeriodBounds): void;
}) {
  // The calendar greys out the days to come, but a whole month or year may be typed before it is over.
  const getDayProps = (day: string) => (!allowsFuture && day > today() ? { disabled: true } : {});
  const field = (side: keyof PeriodBounds, name: string) => ({
    w: 150,
    clearable: true,
    getDayProps,
    "aria-label": name,
    placeholder: name,
    value: value[side] ?? null,
    onChange: (day: string | null) => onChange({ ...value, [side]: day }),
  });
  return (
    <Group gap="xs" wrap="nowrap">
      <DateField {...field("startDate", translate("Start Date"))} maxDate={value.endDate ?? undefined} />
      <DateField {...field("endDate", translate("End Date"))} minDate={value.startDate ?? undefined} />
    </Group>
  );
}

function DateRangeText({ days, label = "Date Range" }: { days: DayRange | null; label?: string }) {
  return (
    <Text textWrap="nowrap">
      <Text span inherit c="dimmed" mr="xs">
        {translate(label)}
      </Text>
      {days ? `${formatDate(days.firstDay)} – ${formatDate(days.lastDay)}` : translate("All Time")}
    </Text>
  );
}

interface PeriodFilterProps<Key extends string> {
  period: Period<Key>;
  /** Stands before the days. */
  label?: string;
  selectLabel?: string;
}

/** The period select with, beside it, the days that it stands for or the pickers of a custom range. */
export function PeriodFilter<Key extends string>({ period, label, selectLabel }: PeriodFilterProps<Key>) {
  const days = boundedDays(period.bounds);
  return (
    <Group gap="sm" wrap="nowrap">
      <ReportPeriodSelect label={selectLabel} labels={period.labels} value={period.key} onChange={period.choose} />
      {period.key === "custom" ? (
        <ReportDateRangePicker value={period.custom} onChange={period.setCustom} allowsFuture={period.allowsFuture} />
      ) : (
        <DateRangeText days={days} label={label} />
      )}
    </Group>
  );
}

/*
 * Edits a day and a time as one value held by the parent. A change in either field reports a copy
 * of the value with only that part replaced, so choosing another day keeps the time. The time is
 * cut to its first five characters, which turns "14:30:00" into "14:30".
 */
import { TimePicker } from "@mantine/dates";
import { DateField } from "#ui/core/kit/fields/DateField.tsx";
import { translate } from "#ui/i18n/index.ts";
import type { Moment } from "./times.ts";

interface MomentFieldsProps {
  dayLabel: string;
  timeLabel: string;
  value: Moment;
  onChange(value: Moment): void;
  /**
   * These three limits reach the day field only. The time picker does not get them, so any hour
   * can be chosen on the first or last day allowed.
   */
  minDate?: string;
  maxDate?: string;
  clearable?: boolean;
}

/** A day and its time, as two cells of a form's grid. */
export function MomentFields({ dayLabel, timeLabel, value, onChange, ...limits }: MomentFieldsProps) {
  const time = translate(timeLabel);
  return (
    <>
      <DateField
        {...limits}
        label={translate(dayLabel)}
        value={value.day}
        onChange={(day) => onChange({ ...value, day })}
      />
      <TimePicker
        label={time}
        format="12h"
        withDropdown
        minutesStep={15}
        hoursInputLabel={`${time}: hh`}
        minutesInputLabel={`${time}: mm`}
        amPmInputLabel={`${time}: AM/PM`}
        value={value.time}
        onChange={(typed) => onChange({ ...value, time: typed.slice(0, 5) })}
      />
    </>
  );
}

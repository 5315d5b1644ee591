/*
 * Joins a day field and a time field into one controlled value: no moment is kept here, and a
 * change in either field hands the caller a whole new one to pass back as `value`.
 */
import type { DateInputProps } from "@mantine/dates";
import { translate } from "#ui/i18n/index.ts";
import { DateField } from "./DateField.tsx";
import type { Moment } from "./moment.ts";
import { TimeField } from "./TimeField.tsx";

interface MomentFieldsProps
  extends Pick<DateInputProps, "minDate" | "maxDate" | "clearable" | "withAsterisk" | "error"> {
  dayLabel: string;
  timeLabel: string;
  value: Moment | null | undefined;
  /** What the fields show while nobody has chosen a moment. */
  usual: Moment;
  /**
   * Gets both halves at each change, the time cut to five characters: "10:15:00" arrives as
   * "10:15".
   */
  onChange(value: Moment): void;
}

/** A day and its time, as two cells of a form's grid. */
export function MomentFields({ dayLabel, timeLabel, value, usual, onChange, ...dayField }: MomentFieldsProps) {
  // With no value, choosing just a time also stores the usual day. A held moment whose day is null
  // still counts as held, so the usual day does not come back.
  const moment = value ?? usual;
  return (
    <>
      <DateField
        {...dayField}
        label={translate(dayLabel)}
        value={value?.day ?? null}
        usual={moment.day}
        onChange={(day) => onChange({ ...moment, day })}
      />
      <TimeField
        label={translate(timeLabel)}
        withAsterisk={dayField.withAsterisk}
        minutesStep={15}
        value={moment.time}
        onChange={(time) => onChange({ ...moment, time: time.slice(0, 5) })}
      />
    </>
  );
}

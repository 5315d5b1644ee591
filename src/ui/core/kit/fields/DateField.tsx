import { DateInput, type DateInputProps } from "@mantine/dates";
import { useUncontrolled, useWindowEvent } from "@mantine/hooks";
import { IconCalendar } from "@tabler/icons-react";
import dayjs from "dayjs";
import { type FocusEvent, type InputEvent, type Ref, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { translate } from "#ui/i18n/index.ts";
import { monthName, monthTitle, weekdayName } from "../calendar/monthDays.ts";
import { refusing, shownError } from "./refusal.ts";
import { dayWhileTyping, typedDay } from "./typedDay.ts";

interface DateFieldProps extends Omit<DateInputProps, "value" | "defaultValue"> {
  value?: string | null;
  defaultValue?: string | null;
  ref?: Ref<HTMLInputElement>;
}

/** Whether the field can hold the day. */
function isAllowed(day: string, { minDate, maxDate, excludeDate }: DateFieldProps): boolean {
  const isOutside = (minDate && dayjs(day).isBefore(minDate, "day")) || (maxDate && dayjs(day).isAfter(maxDate, "day"));
  return !isOutside && !excludeDate?.(day);
}

/**
 * Holds what was typed until the field takes it: a full date at once, one with a short year when the field is left.
 * A text that names no day, or one that the field cannot hold, stays and is refused.
 */
function useTypedDay(props: DateFieldProps) {
  const { value: held, defaultValue, onChange, error, onInput, onBlur } = props;
  const [value, setValue] = useUncontrolled({ value: held, defaultValue, finalValue: null, onChange });
  const [typed, setTyped] = useState<{ text: string; over: string | null } | null>(null);
  const [isLeft, setLeft] = useState(false);

  // A day that is set after the field was left takes the place of the text, which must not come back with the earlier day.
  // Whoever still types goes on, also when the usual day changes overnight.
  if (typed && typed.over !== value) setTyped(isLeft ? null : { ...typed, over: value });
  const text = typed?.text.trim();
  // The day that is held already may stay, whatever is allowed today.
  const accepted = (day: string | null) => (day && (day === value || isAllowed(day, props)) ? day : null);
  const day = text ? accepted(typedDay(text)) : null;
  const message = text ? translate("Please enter a valid date") : null;

  function settle() {
    if (!day) return;
    setTyped(null);
    setValue(day);
  }

  // The other end of a range may have refused a day that it now allows.
  useEffect(() => {
    if (isLeft) settle();
  });

  // Enter may save the form, so the typed day is taken first. One that is refused must show it, as when the field is left.
  useWindowEvent("keydown", ({ key }) => key === "Enter" && (day ? flushSync(settle) : setLeft(true)), {
    capture: true,
  });

  return {
    ...refusing(day && day === value ? null : message),
    value,
    defaultValue: undefined,
    error: shownError(error, !day && message, isLeft),
    fixOnBlur: !text || day !== null,
    dateParser: (typing: string) => accepted(dayWhileTyping(typing)),
    onChange(chosen: string | null) {
      setTyped(null);
      setValue(chosen);
    },
    onInput(event: InputEvent<HTMLInputElement>) {
      setTyped({ text: event.currentTarget.value, over: value });
      setLeft(false);
      onInput?.(event);
    },
    onBlur(event: FocusEvent<HTMLInputElement>) {
      settle();
      setLeft(true);
      onBlur?.(event);
    },
  };
}

/**
 * A calendar day, picked or typed. Its value is "YYYY-MM-DD" or null. The calendar speaks the chosen language; the
 * field's own text does not, so that it reads like every other date on screen and can be typed over.
 */
export function DateField(props: DateFieldProps) {
  const typing = useTypedDay(props);
  return (
    <DateInput
      valueFormat="DD MMM YYYY"
      leftSection={<IconCalendar size={15} />}
      highlightToday
      // A click on the day that is held confirms it.
      allowDeselect={false}
      styles={{ weekday: { fontSize: 11 } }}
      weekdayFormat={weekdayName}
      monthsListFormat={monthName}
      monthLabelFormat={monthTitle}
      getDayAriaLabel={(day) => `${Number(day.slice(8))} ${monthTitle(day)}`}
      ariaLabels={{
        previousMonth: translate("Previous month"),
        nextMonth: translate("Next month"),
        previousYear: translate("Previous year"),
        nextYear: translate("Next year"),
        previousDecade: translate("Earlier years"),
        nextDecade: translate("Later years"),
      }}
      {...props}
      {...typing}
    />
  );
}

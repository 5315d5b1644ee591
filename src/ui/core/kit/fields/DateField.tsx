import { DateInput, type DateInputProps } from "@mantine/dates";
import { useUncontrolled, useWindowEvent } from "@mantine/hooks";
import { IconCalendar } from "@tabler/icons-react";
import dayjs from "dayjs";
import { type FocusEvent, type InputEvent, type Ref, useEffect, useState } from "react";
import { flushSync } from "react-dom";
import { translate } from "#ui/i18n/index.ts";
import { monthName, monthTitle, weekdayName } from "../calendar/monthDays.ts";
import { refusing, shownError } from "./refusal.ts";
import { selectFigure } from "./selectFigure.ts";
import { dayWhileTyping, typedDay } from "./typedDay.ts";

interface DateFieldProps extends Omit<DateInputProps, "value" | "defaultValue"> {
  value?: string | null;
  /** What the field shows while nobody has chosen a day. It may change overnight, which leaves a typed text as it is. */
  usual?: string | null;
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
  const { value: held, usual, defaultValue, onChange, error, onInput, onBlur } = props;
  const [chosen, setChosen] = useUncontrolled({ value: held, defaultValue, finalValue: null, onChange });
  const value = chosen || usual || null;
  const [typed, setTyped] = useState<{ text: string; over: string | null; shown: string | null } | null>(null);
  const [isLeft, setLeft] = useState(false);

  // Another day that is set takes the place of the text, which must not come back with the earlier one. The usual one is
  // none: it may be held along with a time that was chosen.
  if (typed && typed.over !== chosen && usual !== chosen) setTyped(null);
  const text = typed?.text.trim();
  // The day that is held already may stay, whatever is allowed today.
  const accepted = (day: string | null) => (day && (day === value || isAllowed(day, props)) ? day : null);
  const day = text ? accepted(typedDay(text)) : null;
  const message = text ? translate("Please enter a valid date") : null;

  function settle() {
    if (!day) return;
    setTyped(null);
    setChosen(day);
  }

  // The other end of a range may have refused a day that it now allows.
  useEffect(() => {
    if (isLeft) settle();
  });

  // Enter may save the form, and the day may bring another field for Tab to lead to, so the typed one is taken first. One
  // that is refused must show it, as when the field is left.
  useWindowEvent("keydown", ({ key }) => /^(Enter|Tab)$/.test(key) && (day ? flushSync(settle) : setLeft(true)), {
    capture: true,
  });

  return {
    ...refusing(day && day === value ? null : message),
    // The field would write a new one over the text.
    value: text ? typed?.shown : value,
    defaultValue: undefined,
    error: shownError(error, !day && message, isLeft),
    fixOnBlur: !text || day !== null,
    dateParser: (typing: string) => accepted(dayWhileTyping(typing)),
    onChange(picked: string | null) {
      setTyped(null);
      setChosen(picked);
    },
    onInput(event: InputEvent<HTMLInputElement>) {
      setTyped({ text: event.currentTarget.value, over: chosen, shown: value });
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
  const { usual: _, ...input } = props;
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
      {...selectFigure}
      {...input}
      {...typing}
    />
  );
}

import { DateInput, type DateInputProps } from "@mantine/dates";
import { IconCalendar } from "@tabler/icons-react";
import dayjs from "dayjs";
import customParseFormat from "dayjs/plugin/customParseFormat.js";
import type { Ref } from "react";
import { translate } from "#ui/i18n/index.ts";
import { monthName, monthTitle, weekdayName } from "../calendar/monthDays.ts";

dayjs.extend(customParseFormat);

// Day first, as dates are written in India; the browser's own reading would take 05/03 for the third of May.
const typedForms = ["DD MMM YYYY", "D MMM YYYY", "DD-MM-YYYY", "D-M-YYYY", "YYYY-MM-DD"];

function parseTypedDay(text: string): string | null {
  const day = dayjs(text.trim().replace(/[/.]/g, "-"), typedForms, true);
  return day.isValid() ? day.format("YYYY-MM-DD") : null;
}

/**
 * A calendar day, picked or typed. Its value is "YYYY-MM-DD" or null. The calendar speaks the chosen language; the
 * field's own text does not, so that it reads like every other date on screen and can be typed over.
 */
export function DateField(props: DateInputProps & { ref?: Ref<HTMLInputElement> }) {
  return (
    <DateInput
      valueFormat="DD MMM YYYY"
      dateParser={parseTypedDay}
      leftSection={<IconCalendar size={15} />}
      highlightToday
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
      clearButtonProps={{ "aria-label": translate("Clear") }}
      {...props}
    />
  );
}

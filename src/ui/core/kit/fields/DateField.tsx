import { DateInput, type DateInputProps } from "@mantine/dates";
import { IconCalendar } from "@tabler/icons-react";
import dayjs from "dayjs";
import customParseFormat from "dayjs/plugin/customParseFormat.js";
import type { Ref } from "react";

dayjs.extend(customParseFormat);

// Day first, as dates are written in India; the browser's own reading would take 05/03 for the third of May.
const typedForms = ["DD MMM YYYY", "D MMM YYYY", "DD-MM-YYYY", "D-M-YYYY", "YYYY-MM-DD"];

function parseTypedDay(text: string): string | null {
  const day = dayjs(text.trim().replace(/[/.]/g, "-"), typedForms, true);
  return day.isValid() ? day.format("YYYY-MM-DD") : null;
}

/** A calendar day, picked or typed. Its value is "YYYY-MM-DD" or null. */
export function DateField(props: DateInputProps & { ref?: Ref<HTMLInputElement> }) {
  return (
    <DateInput
      valueFormat="DD MMM YYYY"
      dateParser={parseTypedDay}
      leftSection={<IconCalendar size={15} />}
      highlightToday
      {...props}
    />
  );
}

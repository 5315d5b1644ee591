import dayjs from "dayjs";
import customParseFormat from "dayjs/plugin/customParseFormat.js";
import { readText } from "#shared/values/texts.ts";

dayjs.extend(customParseFormat);

// Day first, as dates are written in India; the browser's own reading would take 05/03 for the third of May.
const fullForms = ["DD-MM-YYYY", "DD-MMM-YYYY", "DD-MMMM-YYYY", "YYYY-MM-DD"];
const finishedForms = [...fullForms, "DD-MM-YY", "DD-MMM-YY", "DD-MMMM-YY", "DDMMYYYY", "DDMMYY"];

function dayIn(text: string, forms: string[]): string | null {
  const written = readText(text)
    .trim()
    .toLowerCase()
    .replace(/[\s/.-]+/g, "-")
    .replace(/\b\d\b/g, "0$&")
    .replace(/\b[a-z]/, (letter) => letter.toUpperCase());
  const day = dayjs(written, forms, true);
  return day.isValid() ? day.format("YYYY-MM-DD") : null;
}

/** The day that a text names while it is still being typed: 10/02/2026 passes through 10/02/20. */
export const dayWhileTyping = (text: string) => dayIn(text, fullForms);

/** The day that a finished text names. Its year may have two digits, and it may be one of digits alone. */
export const typedDay = (text: string) => dayIn(text, finishedForms);

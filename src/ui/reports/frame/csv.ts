import { type CsvCell, toCsv } from "#shared/files/csv.ts";
import { boundedDays } from "#shared/time/periods.ts";
import type { Choice, Sheet } from "./report.ts";

export const periodText = ({ period }: Choice) => `Period: ${period}`;

export function periodTexts(choice: Choice): string[] {
  const days = boundedDays(choice.bounds);
  return [periodText(choice), `Date Range: ${days ? `${days.firstDay} to ${days.lastDay}` : "All Time"}`];
}

/** Each cell after the texts holds one more blank, for programs that take the first line for column names, all unlike. */
function filterLine(texts: string[], width: number, blank: string): CsvCell[] {
  const line = ["FILTERS:", ...texts];
  return [...line, ...Array.from({ length: width - line.length }, (_, index) => blank.repeat(index + 1))];
}

/** A sheet's file, with the rows in the order in which they were read; null when there are none. */
export function csvOf<Data, Row, Filters>(sheet: Sheet<Data, Row, Filters>, choice: Choice<Filters>, data: Data) {
  const { columns: given = sheet.columns, filterTexts, quotesAll } = sheet.csv;
  const rows = sheet.rowsOf(data);
  if (rows.length === 0) return null;
  const columns = typeof given === "function" ? given(rows) : given;
  const lines = [
    ...(filterTexts ? [filterLine(filterTexts(choice, data), columns.length, quotesAll ? "" : " ")] : []),
    columns.map((column) => column.csvHeader),
    ...rows.map((row) => columns.map((column) => column.csvValue(row))),
  ];
  return toCsv(lines, { quotesAll });
}

export type CsvCell = string | number | boolean | null | undefined;

const FORMULA_START = /^[=+@\-\t\r]/;
const HARMLESS = /^-(\d[\d,]*(\.\d+)?%?)?$/;

function cellText(cell: CsvCell, guardFormulas: boolean, isQuoted: boolean): string {
  let text = String(cell ?? "");
  if (guardFormulas && typeof cell === "string" && FORMULA_START.test(text) && !HARMLESS.test(text)) text = `'${text}`;
  return isQuoted || /[",\r\n]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/**
 * Writes rows as CSV. Text that a spreadsheet would run as a formula gets a leading apostrophe,
 * unless `guardFormulas` is off for a file that another program reads.
 */
export function toCsv(
  rows: readonly (readonly CsvCell[])[],
  { guardFormulas = true, lineEnd = "\n", quotesAll = false } = {},
): string {
  return rows.map((row) => row.map((cell) => cellText(cell, guardFormulas, quotesAll)).join(",")).join(lineEnd);
}

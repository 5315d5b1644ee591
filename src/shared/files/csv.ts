import Papa from "papaparse";
import { decodeText } from "./decodeText.ts";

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

export interface CsvTable {
  header: string[];
  /** Each with its place below the header, counted from 1 as a spreadsheet shows it. */
  rows: { line: number; cells: string[] }[];
}

export const unreadableCsvMessage = "Unable to parse CSV file";

/** Only the header is asked: names in the rows may be full of commas. */
function delimiterOf(text: string): string {
  const header = /^.*\w.*$/m.exec(text)?.[0] ?? "";
  const count = (sign: string) => header.split(sign).length;
  return [",", ";", "\t"].reduce((best, sign) => (count(sign) > count(best) ? sign : best));
}

/** A file's header and rows, composed like all stored texts. Rows of empty cells are left out, but count. Null for a workbook or an open quote. */
export function readCsv(bytes: Uint8Array): CsvTable | null {
  const text = decodeText(bytes).normalize().replace(/\r\n?/g, "\n");
  if (text.includes("\0")) return null;
  const { data, errors } = Papa.parse<string[]>(text, {
    delimiter: delimiterOf(text),
    newline: "\n",
    skipEmptyLines: true,
  });
  if (errors.length > 0) return null;
  const [header, ...rows] = data
    .map((cells, line) => ({ line, cells }))
    .filter(({ cells }) => cells.some((cell) => cell.trim()));
  const top = header?.line ?? 0;
  return { header: header?.cells ?? [], rows: rows.map(({ line, cells }) => ({ line: line - top, cells })) };
}

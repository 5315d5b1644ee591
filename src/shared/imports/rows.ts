import { isNumberedByParty, type VoucherType } from "../documents/voucherTypes.ts";
import type { CsvTable } from "../files/csv.ts";
import { financialYearOf } from "../time/dates.ts";
import { matchKey, PHONE_PATTERN, phoneDigits } from "../values/identifiers.ts";
import { readText } from "../values/texts.ts";
import type { ImportKind } from "./kinds.ts";
import { illegibleMessage, isFigure, isOnlyQuestionMarks, isYes, type Template, templates } from "./templates.ts";

export interface ImportErrorRow {
  /** The row's place below the headings, from 1. */
  Line: number;
  Field: string;
  Message: string;
}

export type Cells<Kind extends ImportKind> = Record<keyof (typeof templates)[Kind]["columns"], string>;

export interface CheckedRow<Kind extends ImportKind> {
  line: number;
  /** Names are as the file has them, and all else as `readText` reads it, without the last zeros of figures. A column that it lacks reads as empty. */
  cells: Cells<Kind>;
  errors: ImportErrorRow[];
}

/** The places of a lead's columns notes, notes1, notes2 and so on, in the order of their numbers. */
export function notePlaces(header: string[]): number[] {
  return header
    .map(matchKey)
    .flatMap((name, at) => (/^notes\d*$/.test(name) ? { at, number: Number(name.slice("notes".length) || -1) } : []))
    .sort((one, other) => one.number - other.number)
    .map(({ at }) => at);
}

/** The headings that name no column of a kind. What stands below them stays out of the books. */
export function unknownHeadings(kind: ImportKind, header: string[]): string[] {
  const known: string[] = Object.values(templates[kind].columns);
  const notes = kind === "lead" ? notePlaces(header) : [];
  return header.filter((heading, at) => heading.trim() && !known.includes(matchKey(heading)) && !notes.includes(at));
}

/** A spreadsheet writes the same figure as 99.90 or 99.9, as the cell is formatted. */
const withoutLastZeros = (text: string) => text.replace(/^(\d+)(?:(\.\d*[1-9])0*|\.0+)$/, "$1$2");

/** A name is stored as it is written; everything else is a code, a figure, a date or a word of ours. */
export function readCell(field: string, written: string): string {
  if (/name$|^category$/.test(field)) return written.normalize();
  // With the format "Number", a spreadsheet shows a barcode as 8901234567890.00.
  const text = readText(written).replace(/^(\s*\d+)\.0+(?=\s*$)/, "$1");
  if (!/phone|^mobile$/.test(field)) return text;
  const digits = phoneDigits(text);
  return PHONE_PATTERN.test(digits) ? digits : text;
}

/** What lists say for nothing, without its marks: "N.A.", "#N/A", "-", 0, or URP for a person who is not registered. */
const FILLER = /^(0*|na|nil|none|null|nocode|urp|unregistered)$/;

/** The text of a cell, if it has one. As a code, a filler would gather many products on one. */
export function filledIn(cell: string): string {
  const text = cell.trim();
  return FILLER.test(text.toLowerCase().replace(/[^\p{L}\p{N}]/gu, "")) ? "" : text;
}

/** One row of a file after another, under its field names and with the rules that it breaks. */
export function* checkEachRow<Kind extends ImportKind>(
  kind: Kind,
  { header, rows }: CsvTable,
): Generator<CheckedRow<Kind>> {
  const { columns, rules, trimmed = [] }: Template = templates[kind];
  const headings = header.map(matchKey);
  const places = Object.entries(columns).map(([field, column]) => ({
    field,
    at: headings.indexOf(column),
    isTrimmed: trimmed.includes(field),
    holdsFigure: rules.some((rule) => rule.field === field && rule.passes === isFigure),
  }));

  const notes = kind === "lead" ? notePlaces(header) : [];

  for (const { line, cells: row } of rows) {
    const cells: Record<string, string> = {};
    for (const { field, at, isTrimmed, holdsFigure } of places) {
      const written = (isTrimmed ? row[at]?.trim() : row[at]) ?? "";
      const text = readCell(field, written);
      cells[field] = holdsFigure ? withoutLastZeros(text) : text;
    }
    const broken = rules.filter(({ field, passes, optional }) => {
      const text = cells[field] ?? "";
      return !(optional && !text.trim()) && !passes(text);
    });
    const errors = broken.map(({ field, shownAs = field, Message }) => ({ Line: line, Field: shownAs, Message }));
    if (notes.some((at) => isOnlyQuestionMarks(row[at] ?? ""))) {
      errors.push({ Line: line, Field: "notes", Message: illegibleMessage });
    }
    yield { line, cells: cells as Cells<Kind>, errors };
  }
}

export const checkRows = <Kind extends ImportKind>(kind: Kind, table: CsvTable) => [...checkEachRow(kind, table)];

export function addError(row: Omit<CheckedRow<ImportKind>, "cells">, Field: string, Message: string): void {
  row.errors.push({ Line: row.line, Field, Message });
}

export const isValid = (row: { errors: unknown[] }) => row.errors.length === 0;

/** What the rows of one voucher must agree on. */
const voucherTerms = [
  { field: "voucher_date", name: "Date", read: matchKey },
  { field: "party_name", name: "Party Name", read: matchKey },
  { field: "party_phone", name: "Party Phone Number", read: matchKey },
  { field: "is_paid", name: "Is paid", read: isYes },
] as const;

/** For numbers that restart. */
export const prefixAdvice = (period: "month" | "year") => `Give the numbers of each ${period} a prefix of their own`;

type VoucherRow = CheckedRow<"voucher">;

const groupedBy = (rows: VoucherRow[] = [], field: keyof VoucherRow["cells"]) =>
  Object.values(Object.groupBy(rows, (row) => row.cells[field])).map((group = []) => group);

function compareTerms(row: VoucherRow, first: VoucherRow): void {
  if (financialYearOf(row.cells.voucher_date) !== financialYearOf(first.cells.voucher_date)) {
    addError(
      row,
      "voucher_date",
      `Row ${first.line} has this number in another financial year. ${prefixAdvice("year")}`,
    );
    return;
  }
  for (const { field, name, read } of voucherTerms) {
    if (read(row.cells[field]) !== read(first.cells[field])) {
      addError(row, field, `${name} differs from row ${first.line} of the same voucher`);
    }
  }
}

/** The rows of each voucher: those with whole numbers by rising number, then the others as they come. */
export function checkVouchers(allRows: VoucherRow[], type: VoucherType): VoucherRow[][] {
  const byNumber = groupedBy(allRows, "voucher_number");
  const vouchers = isNumberedByParty(type) ? byNumber.flatMap((rows) => groupedBy(rows, "party_phone")) : byNumber;
  for (const rows of vouchers) {
    const [first, ...others] = rows.filter(isValid);
    if (first) for (const row of others) compareTerms(row, first);
  }
  return vouchers;
}

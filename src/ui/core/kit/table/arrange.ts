import { localDay } from "#shared/time/dates.ts";
import { searchedText } from "#shared/values/identifiers.ts";
import { plainFigure } from "#shared/values/money.ts";
import { searchKey } from "../fields/matching.ts";
import type { CellValue, Column } from "./columns.tsx";

/** By column header: the typed text, the picked day, or the chosen values. */
export type Filters = Record<string, string | string[] | undefined>;

export interface Sort {
  header: string;
  descending: boolean;
}

const textOf = (value: CellValue) => String(value ?? "");
const contains = (value: CellValue, wanted: string) => searchKey(value).includes(wanted);

/** Whether an amount holds a typed one, as it is stored or as it is shown. */
export function holdsFigure(amount: number, typed: string): boolean {
  const figure = plainFigure(typed);
  return String(amount).includes(figure) || (figure.includes(".") && amount.toFixed(2).includes(figure));
}

function testOf<Row>({ filter, value }: Column<Row>, wanted: Filters[string]): ((row: Row) => boolean) | null {
  if (!filter || !value || !wanted?.length) return null;
  if (Array.isArray(wanted)) return (row) => wanted.includes(textOf(value(row)));
  if (filter.kind === "day") return (row) => localDay(value(row)) === wanted;
  const text = searchKey(searchedText(wanted));
  return (row) => {
    const held = value(row);
    if (filter.kind === "beginning") return textOf(held).startsWith(plainFigure(text));
    return typeof held === "number" ? holdsFigure(held, text) : contains(held, text);
  };
}

/** The rows that pass every column's filter and hold the search text in one of their text columns. */
export function filterRows<Row>(
  rows: readonly Row[],
  columns: readonly Column<Row>[],
  filters: Filters,
  search: string,
): readonly Row[] {
  const tests = columns.flatMap((column) => testOf(column, filters[column.header]) ?? []);
  const text = searchKey(searchedText(search));
  if (text) {
    const isHit = (value: CellValue) => typeof value === "string" && contains(value, text);
    tests.push((row) => columns.some((column) => isHit(column.value?.(row))));
  }
  return tests.length === 0 ? rows : rows.filter((row) => tests.every((test) => test(row)));
}

const collator = new Intl.Collator("en", { numeric: true, sensitivity: "base" });

function compareValues(a: CellValue, b: CellValue): number {
  return typeof a === "number" && typeof b === "number" ? a - b : collator.compare(textOf(a), textOf(b));
}

export function sortRows<Row>(
  rows: readonly Row[],
  columns: readonly Column<Row>[],
  sorts: readonly Sort[],
): readonly Row[] {
  // Each value is worked out once, not once for each comparison.
  const keys = sorts.flatMap(({ header, descending }) => {
    const column = columns.find((each) => each.header === header);
    const value = column?.sortKey ?? column?.value;
    return value ? [{ values: rows.map((row) => value(row)), sign: descending ? -1 : 1 }] : [];
  });
  if (keys.length === 0) return rows;

  function compare(a: number, b: number): number {
    for (const { values, sign } of keys) {
      const order = compareValues(values[a], values[b]);
      if (order !== 0) return sign * order;
    }
    return 0;
  }
  return [...rows.keys()].sort(compare).map((index) => rows[index] as Row);
}

/** A click on a heading goes from ascending to descending to unsorted; `keepOthers` adds the column to the sort. */
export function toggleSort(sorts: readonly Sort[], header: string, keepOthers: boolean): Sort[] {
  const current = sorts.find((sort) => sort.header === header);
  const kept = keepOthers ? sorts : current ? [current] : [];
  if (!current) return [...kept, { header, descending: false }];
  if (current.descending) return kept.filter((sort) => sort !== current);
  return kept.map((sort) => (sort === current ? { header, descending: true } : sort));
}

export function moveRecordToFront<Row extends { id: number }>(rows: readonly Row[], id: number | undefined) {
  const record = id && rows.find((row) => row.id === id);
  return record ? [record, ...rows.filter((row) => row !== record)] : rows;
}

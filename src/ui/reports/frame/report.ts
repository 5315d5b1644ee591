import type { ComponentType, ReactNode } from "react";
import type { PeriodBounds } from "#shared/time/periods.ts";
import type { PeriodSet } from "#ui/core/kit/period/usePeriod.ts";
import { type Query, type QuerySlice, skip, useQuery } from "#ui/core/store/querySlice.ts";
import type { CsvColumn, ReportColumn } from "./columns.tsx";

/** What the user has chosen in the action bar. */
export interface Choice<Filters = unknown> {
  period: string;
  bounds: PeriodBounds;
  filters: Filters;
  /** What is still to be chosen. Until it is, this shows in place of the rows and nothing is read. */
  prompt?: string;
}

export interface FilterProps<Value> {
  value: Value;
  onChange(value: Value): void;
}

export interface ReportFilter<Value> {
  initial: Value;
  draw(props: FilterProps<Value>): ReactNode;
  survivesReset?: boolean;
  /** Makes the filter a required one, and asks for it. */
  prompt?: string;
}

export type FilterSet<Filters> = { [Name in keyof Filters]: ReportFilter<Filters[Name]> };

/** A total above the table. */
export interface Figure<Data, Filters = unknown> {
  label: string;
  /** A text is shown as it is. */
  value(data: Data, filters: Filters): number | string;
  /** A count or a quantity, not money. */
  isPlain?: boolean;
  /** `bySign` is green above zero and red below. */
  color?: FigureColor | ((filters: Filters) => FigureColor);
  hasArrow?: boolean;
}

export type FigureColor = "green" | "red" | "bySign";

/** One read, with the totals, the table and the CSV file that are made of it. */
export interface Sheet<Data, Row, Filters = unknown> {
  title: string;
  useData(choice: Choice<Filters>): Query<Data>;
  rowsOf(data: Data): readonly Row[];
  columns: readonly ReportColumn<Row>[];
  figures?: Figure<Data, Filters>[];
  /** Explains the sheet, beside its figures. */
  hint?: { message: string }[];
  empty?: string;
  /** Stands below the table. */
  subtext?: string;
  pageSize?: number;
  /** Its headings and names are too long for one line, few as the columns are. */
  isDense?: boolean;
  /** Draws the rows in place of the one table. */
  Body?: ComponentType<{ rows: readonly Row[] }>;
  csv: {
    baseName: string;
    /** The texts of the file's first line. Without them the file begins with the headings. */
    filterTexts?(choice: Choice<Filters>, data: Data): string[];
    /** Where the file has other columns than the table. */
    columns?: readonly CsvColumn<Row>[] | ((rows: readonly Row[]) => readonly CsvColumn<Row>[]);
    /** Every cell stands in quotes, and the first line ends in empty ones. */
    quotesAll?: boolean;
  };
}

export type ReportPeriods = PeriodSet<string> & { initial: string };

export interface Report<Data, Row, Filters = unknown> extends Sheet<Data, Row, Filters> {
  /** The report shows how things stand today, and has neither period nor filters. */
  isUndated?: boolean;
  filters?: FilterSet<Filters>;
  /** Where it has other periods than the usual ones. */
  periods?: ReportPeriods;
}

/** The hook that reads a slice for the chosen period and filters. */
export function readerOf<Data, Filters>(slice: QuerySlice<Data, PeriodBounds & Filters>) {
  // biome-ignore lint/correctness/noComponentHookFactories: called once for each report, as its module loads
  return function useData({ bounds, filters, prompt }: Choice<Filters>): Query<Data> {
    return useQuery(slice, prompt ? skip : { ...bounds, ...filters });
  };
}

/** The source of a sheet whose rows are simply what a slice holds. */
export function rowsFrom<Row, Filters>(slice: QuerySlice<Row[], PeriodBounds & Filters>) {
  return { useData: readerOf<Row[], Filters>(slice), rowsOf: (rows: Row[]) => rows };
}

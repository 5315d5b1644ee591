import type { z } from "zod";
import type { CsvTable } from "#shared/files/csv.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import type { CheckedRow } from "#shared/imports/rows.ts";
import type { Member } from "../frame/access.ts";
import type { Books } from "../frame/books/books.ts";
import { matching, type RecordKey } from "../frame/books/matching.ts";
import type { Database } from "../frame/database.ts";
import { dayField, LARGEST_FIGURE } from "../frame/fields.ts";

/** Why a record is not imported. Nothing of it stays behind. */
export class RowFault extends Error {
  readonly field: string;
  /** The record's first row by default. */
  line?: number;

  constructor(field: string, message: string, line?: number) {
    super(message);
    this.field = field;
    this.line = line;
  }
}

/** One record of a file. */
export interface ImportRecord {
  rows: (Omit<CheckedRow<ImportKind>, "cells"> & { cells: object })[];
  /** What no two records of a file may share, and the field that holds it. */
  key?: { field: string; value: string };
  /** Makes or updates the record, and answers its id. */
  store(books: Books, author: Member): number;
  /** What the sender has settled for this record. It is done even if the rows say nothing new. */
  settle?(books: Books, author: Member): void;
}

export interface Importer<Kind extends ImportKind, Metadata = unknown> {
  metadata: z.ZodType<Metadata>;
  /** The same file always gives the same records in the same order, so a count is enough to carry on from. */
  recordsOf(rows: CheckedRow<Kind>[], metadata: Metadata, table: CsvTable): ImportRecord[];
}

/** As long as a bill's number may be. */
const MOST_DIGITS = 16;

/** A spreadsheet takes 007 for 7. Refuses what would come in a second time, since only its leading zeros differ. */
export function refuseOtherZeros<Data>(
  db: Database,
  key: RecordKey,
  { field, number }: { field: string; number: string },
  isSame: (record: Data) => boolean,
): void {
  if (!/^\d+$/.test(number)) return;
  for (let other = number.replace(/^0+(?=\d)/, ""); other.length <= MOST_DIGITS; other = `0${other}`) {
    if (!matching<Data>(db, key, other).some(isSame)) continue;
    throw new RowFault(field, `This is ${other} in the books. Format the column as text, so that leading zeros stay.`);
  }
}

/** A cell that the row rules have found to be a figure, or blank for 0. */
export function figureOf<Field extends string>(cells: Record<Field, string>, field: Field): number {
  const figure = Number(cells[field]);
  if (figure > LARGEST_FIGURE) throw new RowFault(field, "The number is too large.");
  return figure;
}

/** A cell that the row rules have found to be a day. A slip in its year would hide the record from every report. */
export function dayOf<Field extends string>(cells: Record<Field, string>, field: Field): string {
  const { error } = dayField.safeParse(cells[field]);
  if (error) throw new RowFault(field, `${error.issues[0]?.message}.`);
  return cells[field];
}

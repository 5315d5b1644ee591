// A terminal forgets a deleted record, so what must be its own may have been given to another since.

import type { Books } from "../frame/books/books.ts";
import { type RecordData, type RecordType, selectRecords } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { Refusal } from "../frame/refusal.ts";

interface OwnValue {
  type: RecordType;
  column: string;
  /** Records that differ in this column may share the value. */
  within?: string;
  takenMessage: string;
}

/** A family may share a phone, as imports and the public form allow, so a person is known by name and number together. */
const ownValues: OwnValue[] = [
  {
    type: "member",
    column: "member_id",
    takenMessage: "Another member now has this member number. Change that number first.",
  },
  {
    type: "member",
    column: "mobile",
    within: "member_name",
    takenMessage: "Another member now has this name and mobile number. Change that member first.",
  },
  {
    type: "enquiry",
    column: "mobile",
    within: "name",
    takenMessage: "Another lead now has this name and mobile number. Change that lead first.",
  },
  {
    type: "catalog_product",
    column: "code",
    within: "sub_type",
    takenMessage: "Another item now has this code. Change that code first.",
  },
];

const textOf = (record: Row, column = "") => String(record[column] ?? "").trim();

function hasTwin(db: Database, record: RecordData, { type, column, within }: OwnValue): boolean {
  const value = textOf(record, column);
  const condition = "type = ? AND state = 'live' AND id <> ? AND trim(data ->> ?) = ?";
  const holders = value ? selectRecords(db, condition, type, record.id, column, value) : [];
  return holders.some(({ data }) => textOf(data, within).toLowerCase() === textOf(record, within).toLowerCase());
}

/** Looks at all the records of a type that have just come back: a package brings its items, and an item its package. */
export function refuseTwins({ db, stamp }: Books, type: RecordType): void {
  const restored = selectRecords(db, "type = ? AND stamp = ? AND state = 'live'", type, stamp);
  const taken = ownValues.find((own) => own.type === type && restored.some(({ data }) => hasTwin(db, data, own)));
  if (taken) throw new Refusal(409, `${taken.column}.in_use`, taken.takenMessage);
}

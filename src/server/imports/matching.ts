import { nowTimestamp } from "#shared/dates.ts";
import { serverSeries } from "../documents/series.ts";
import type { Books } from "../frame/books/books.ts";
import type { RecordType } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";

/** What the rows of a file find their records by. A new key needs its index in a new migration. */
export const recordKeys = {
  productCode: ["catalog_product", "code"],
  productName: ["catalog_product", "name"],
  partyPhone: ["party", "phone_number"],
  categoryName: ["category", "name"],
  voucherNumber: ["voucher", "voucher_number"],
  membershipNumber: ["subscription", "subscription_number"],
  memberNumber: ["member", "member_id"],
  memberMobile: ["member", "mobile"],
  leadMobile: ["enquiry", "mobile"],
  noteLead: ["enquiry_notes", "enquiry_id"],
} satisfies Record<string, [RecordType, string]>;

export type RecordKey = keyof typeof recordKeys;

const keyValue = (key: RecordKey) => `lower(trim(data ->> '${recordKeys[key][1]}'))`;

// With `=` here, SQLite would plan every query that says `type = ?` anew at each use.
const ofItsType = (key: RecordKey) => `type IS '${recordKeys[key][0]}'`;

export const keyIndexes = (Object.keys(recordKeys) as RecordKey[])
  .map((key) => `CREATE INDEX records_${key} ON records (${keyValue(key)}) WHERE ${ofItsType(key)};`)
  .join("\n");

/** The live records with a key, or those in the recycle bin, oldest first. Case and outer blanks do not count. */
export function matching<Data>(
  db: Database,
  key: RecordKey,
  value: string | number,
  state: "live" | "deleted" = "live",
): Data[] {
  const sql = `SELECT state, data FROM records INDEXED BY records_${key}
               WHERE ${ofItsType(key)} AND ${keyValue(key)} = lower(?) ORDER BY seq`;
  const found = db.all<{ state: string; data: string }>(sql, String(value).trim());
  return found.filter((record) => record.state === state).map(({ data }) => JSON.parse(data));
}

export function addRecord(books: Books, type: RecordType, columns: Row): number {
  const id = serverSeries(books.db).nextId();
  const [by, at] = [books.user.id, nowTimestamp()];
  books.save(type, { id, created_by: by, updated_by: by, created_at: at, updated_at: at, ...columns });
  return id;
}

/**
 * Writes nothing when the record already says the same. A column that is undefined keeps its value. A sample record that
 * the file names becomes the business's own, as by an edit on its form.
 */
export function updateRecord(books: Books, type: RecordType, stored: { id: number }, columns: Row): number {
  const own = "is_sample_data" in stored && { is_sample_data: 0 };
  const changes = Object.entries({ ...columns, ...own }).filter(
    ([column, value]) => value !== undefined && String(value) !== String((stored as Row)[column]),
  );
  if (changes.length > 0) {
    books.save(type, {
      ...stored,
      ...Object.fromEntries(changes),
      updated_by: books.user.id,
      updated_at: nowTimestamp(),
    });
  }
  return stored.id;
}

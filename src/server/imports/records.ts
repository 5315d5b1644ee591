import { nowTimestamp } from "#shared/time/dates.ts";
import { serverSeries } from "../documents/series.ts";
import type { Books } from "../frame/books/books.ts";
import type { RecordType } from "../frame/books/records.ts";
import type { Row } from "../frame/database.ts";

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

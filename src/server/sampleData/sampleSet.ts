import dayjs, { type Dayjs } from "dayjs";
import { documentPrefixes } from "#shared/documents/prefixes.ts";
import type { DocumentType } from "#shared/records/index.ts";
import type { Series } from "../documents/series.ts";
import type { Books } from "../frame/books/books.ts";
import type { RecordType } from "../frame/books/records.ts";

/** Stores sample records and hands out what they need: ids, document numbers and repeatable chance. */
export class SampleSet implements Series {
  books: Books;
  readonly now = dayjs();
  readonly #sequences = new Map<DocumentType, number>();
  readonly #isSample: boolean;
  #lastId: number;
  #seed = 20_240_401;
  #lastPhone = 9_090_900_000;

  constructor(books: Books, firstId: number, isSample = true) {
    this.#isSample = isSample;
    this.books = books;
    this.#lastId = firstId;
  }

  nextId(): number {
    return ++this.#lastId;
  }

  /** The columns that every row starts with. */
  row(at: Dayjs) {
    return { id: this.nextId(), created_at: at.toISOString(), updated_at: at.toISOString() };
  }

  add<Fields extends object>(type: RecordType, at: Dayjs, fields: (id: number) => Fields) {
    const row = this.row(at);
    const authors = { created_by: this.books.user.id, updated_by: this.books.user.id };
    const record = {
      ...row,
      ...authors,
      is_sample_data: Number(this.#isSample),
      queued_for_delete: 0,
      ...fields(row.id),
    };
    this.books.save(type, record);
    return record;
  }

  /** A series of its own, so that samples leave no gap in the business's real numbers. */
  nextNumber(type: DocumentType): string {
    const sequence = (this.#sequences.get(type) ?? 0) + 1;
    this.#sequences.set(type, sequence);
    return `${documentPrefixes[type]}/DEMO${String(sequence).padStart(4, "0")}`;
  }

  phone(): string {
    return String(++this.#lastPhone);
  }

  /** A whole number from `least` to `most`, both included. */
  between(least: number, most: number): number {
    this.#seed = (this.#seed * 48_271) % 2_147_483_647;
    return least + (this.#seed % (most - least + 1));
  }

  pick<Item>(items: readonly Item[]): Item {
    const item = items[this.between(0, items.length - 1)];
    if (item === undefined) throw new Error("There is nothing to pick from");
    return item;
  }
}

import { nowTimestamp } from "#shared/time/dates.ts";
import { isBlank, isPlain } from "#shared/values/json.ts";
import { toNumber, toPaise } from "#shared/values/money.ts";
import type { User } from "../frame/access.ts";
import type { Effect } from "../frame/books/books.ts";
import { findRecord, type RecordType } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { invalid } from "../frame/refusal.ts";

/** Columns that change without the user having edited anything that they can see. */
const BOOKKEEPING = new Set([
  "created_at",
  "created_by",
  "updated_at",
  "updated_by",
  "default_address_id",
  "is_invoice_preview",
  "is_sample_data",
  "metadata",
  "queued_for_delete",
  "terminal_number",
]);

/** The plain columns of a record, with its category by name. */
function snapshot(db: Database, data: Row): Row {
  const columns = Object.entries(data).filter(([column, value]) => !BOOKKEEPING.has(column) && isPlain(value));
  const category = data.category_id ? findRecord(db, "category", data.category_id) : undefined;
  return {
    ...Object.fromEntries(columns),
    ...("category_id" in data && { category_name: category?.data.name ?? null }),
  };
}

type Edited = RecordType | "expense";

export function logEdit({ db, user }: { db: Database; user: User }, type: Edited, id: number, old: Row, current: Row) {
  db.run(
    "INSERT INTO edits (type, record_id, old_data, new_data, created_by_name, created_at) VALUES (?, ?, ?, ?, ?, ?)",
    type,
    id,
    JSON.stringify(old),
    JSON.stringify(current),
    user.name,
    nowTimestamp(),
  );
}

export function editsOf(db: Database, type: Edited, id: number): Row[] {
  return db.all(
    "SELECT id, old_data, new_data, created_by_name, created_at FROM edits WHERE type = ? AND record_id = ? ORDER BY id",
    type,
    id,
  );
}

export function forgetEdits(db: Database, type: Edited, id: number): void {
  db.run("DELETE FROM edits WHERE type = ? AND record_id = ?", type, id);
}

/**
 * An amount that came as a list would leave no trace here, and nor would the one that replaces it. Terminals send their
 * columns as they are stored, though what is stored as JSON text may come read.
 */
function requirePlain(old: Row, data: Row): void {
  const isJson = (value: unknown) => isBlank(value) || /^[[{]/.test(String(value));
  const disguised = Object.keys(old).filter((column) => !isPlain(data[column]) && !isJson(old[column]));
  if (disguised.length > 0) throw invalid(`Must be a figure or a text: ${disguised.join(", ")}`);
}

export const recordEdit: Effect = ({ db, user }, { type, id, before, state, data }) => {
  if (state === "purged") forgetEdits(db, type, id);
  if (state !== "live" || !before || before.state === "purged") return;

  const old = snapshot(db, before.data);
  requirePlain(old, data);
  // Records that the server made lack some columns. A terminal's push adds them, which is no edit.
  const current = Object.entries(snapshot(db, data)).filter(([column]) => column in old);
  if (current.every(([column, value]) => String(value ?? "") === String(old[column] ?? ""))) return;
  logEdit({ db, user }, type, id, old, Object.fromEntries(current));
};

/** A product's first prices, and each change of them. */
export const recordPrices: Effect = ({ db }, { id, before, state, data }) => {
  if (state === "purged") {
    db.run("DELETE FROM prices WHERE product_id = ?", id);
    return;
  }
  const isSame = (column: string) => toPaise(toNumber(data[column])) === toPaise(toNumber(before?.data[column]));
  if (before && isSame("cost_price") && isSame("sale_price")) return;
  db.run(
    "INSERT INTO prices (product_id, cost_price, sale_price, created_at) VALUES (?, ?, ?, ?)",
    id,
    toNumber(data.cost_price),
    toNumber(data.sale_price),
    before ? nowTimestamp() : String(data.created_at),
  );
};

import type { Combo } from "#shared/records/combos.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { toNumber } from "#shared/values/money.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";

type Held = { combo_items: string };

export const pastCombos = `
  CREATE TABLE past_combos (id INTEGER NOT NULL, code TEXT NOT NULL, combo_items TEXT NOT NULL, until TEXT NOT NULL)`;

/** Before a combo is changed or deleted: what was sold by then may arrive later. */
export function keepContents(db: Database, id: number): void {
  const sql = "INSERT INTO past_combos SELECT id, code, combo_items, :now FROM combos WHERE id = :id";
  db.run(sql, { id, now: nowTimestamp() });
}

/**
 * A terminal sells a combo through a stand-in product, which names the combo's id. The line carries its code, and the
 * time of the sale. A combo that was deleted before then still held what it held last.
 */
function contentsWhenSold(db: Database, line: Row): Held | undefined {
  const product = findRecord(db, "catalog_product", line.product_id)?.data;
  if (product && product.sub_type !== "combo") return undefined;
  return db.get<Held>(
    `SELECT combo_items FROM (
       SELECT id, code, combo_items, '9999-12-31' AS until FROM combos UNION ALL SELECT * FROM past_combos)
     WHERE id = :id OR code = :code COLLATE NOCASE
     ORDER BY id = :id DESC, until > :soldAt DESC, abs(julianday(until) - julianday(:soldAt))`,
    {
      id: toNumber(product?.external_id),
      code: String(line.product_code ?? ""),
      soldAt: String(line.created_at ?? nowTimestamp()),
    },
  );
}

/**
 * The products inside one unit of a voucher's line, when that is a combo. They are remembered with the voucher,
 * so changing or deleting the combo later moves no stock for what was sold before.
 */
export function componentsOf(db: Database, voucherId: number, line: Row): Combo["combo_items"] | undefined {
  const ids = [voucherId, toNumber(line.product_id)];
  const held =
    db.get<Held>("SELECT combo_items FROM sold_combos WHERE voucher_id = ? AND product_id = ?", ...ids) ??
    contentsWhenSold(db, line);
  if (!held) return undefined;
  db.run(
    "INSERT INTO sold_combos (voucher_id, product_id, combo_items) VALUES (?, ?, ?) ON CONFLICT DO NOTHING",
    ...ids,
    held.combo_items,
  );
  return JSON.parse(held.combo_items);
}

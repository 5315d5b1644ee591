import { toNumber } from "#shared/money.ts";
import type { Combo } from "#shared/records/combos.ts";
import { findRecord } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";

type Held = { combo_items: string };

/** A terminal sells a combo through a stand-in product, which names the combo's id. The line carries its code. */
function presentContents(db: Database, line: Row): Held | undefined {
  const product = findRecord(db, "catalog_product", line.product_id)?.data;
  if (product && product.sub_type !== "combo") return undefined;
  return db.get<Held>(
    "SELECT combo_items FROM combos WHERE id = :id OR code = :code COLLATE NOCASE ORDER BY id = :id DESC",
    {
      id: toNumber(product?.external_id),
      code: String(line.product_code ?? ""),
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
    presentContents(db, line);
  if (!held) return undefined;
  db.run(
    "INSERT INTO sold_combos (voucher_id, product_id, combo_items) VALUES (?, ?, ?) ON CONFLICT DO NOTHING",
    ...ids,
    held.combo_items,
  );
  return JSON.parse(held.combo_items);
}

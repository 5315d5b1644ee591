import { isVoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import { WAREHOUSE_ID } from "#shared/records/catalogue.ts";
import { isEnteredSince } from "#shared/sampleData.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { recordsIn } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { componentsOf } from "../combos/components.ts";
import type { Books, Change, Effect } from "../frame/books/books.ts";
import { isFromBeforeLoss, lostUntil } from "../frame/books/lostHistory.ts";
import type { RecordData } from "../frame/books/records.ts";
import type { Database, Row } from "../frame/database.ts";
import { invalid } from "../frame/refusal.ts";
import { logEdit } from "../history/history.ts";
import { announceLowStock } from "../notifications/notices.ts";

interface Movement {
  productId: number;
  quantity: number;
  remarks: unknown;
  createdAt: unknown;
  voucherId?: number;
  voucherType?: unknown;
  /** Identifies an adjustment, so that it counts once however often it is sent. */
  key?: string;
}

/** A terminal that the server had forgotten has another number since, which is the first part of its keys. */
function isCountedUnderOtherNumber(db: Database, { productId, key = "" }: Movement): boolean {
  const sql = `SELECT 1 FROM stock_log INDEXED BY stock_log_adjustments
               WHERE product_id = ? AND key IS NOT NULL AND substr(key, instr(key, '|')) = ?`;
  return key.includes("|") && lostUntil(db) > 0 && db.get(sql, productId, key.slice(key.indexOf("|"))) !== undefined;
}

/**
 * Adds a line to the stock log, which is never rewritten, and carries it into the product's balance. Answers the balance
 * before and after, unless nothing has moved.
 */
function moveStock(books: Books, movement: Movement): { was: number; left: number } | undefined {
  const { db, stamp } = books;
  const { productId, voucherId = null, voucherType = null, key = null } = movement;
  // With the decimals that the balance keeps.
  const quantity = Number(movement.quantity.toFixed(6));
  if (quantity === 0 || isCountedUnderOtherNumber(db, movement)) return undefined;
  // Added to the balance, such a number would wipe out its digits for good.
  if (!(Math.abs(quantity) <= Number.MAX_SAFE_INTEGER)) throw invalid("The quantity is too large.");

  const isNew = db.run(
    `INSERT INTO stock_log (product_id, voucher_id, type, key, quantity, remarks, created_at, stamp)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?) ON CONFLICT (key) DO NOTHING`,
    productId,
    voucherId,
    voucherType,
    key,
    quantity,
    String(movement.remarks ?? ""),
    String(movement.createdAt ?? nowTimestamp()),
    stamp,
  );
  if (!isNew) return undefined;

  const left = db.one<{ quantity: number }>(
    `INSERT INTO stock (product_id, quantity, stamp) VALUES (:productId, :quantity, :stamp)
     ON CONFLICT DO UPDATE SET quantity = round(quantity + :quantity, 6), stamp = :stamp RETURNING quantity`,
    { productId, quantity, stamp },
  ).quantity;
  const was = Number((left - quantity).toFixed(6));
  if (quantity < 0) announceLowStock(books, productId, was, left);
  return { was, left };
}

/** The opening stock and the adjustments that a product's push carries. The product's history tells who adjusted it. */
export const applyAdjustments: Effect = (books, { id, before, payload }) => {
  for (const entry of recordsIn(payload.inventories_log ?? payload.inventories)) {
    const moved = moveStock(books, {
      productId: id,
      quantity: toNumber(entry.quantity),
      remarks: entry.remarks,
      createdAt: entry.created_at,
      // A terminal numbers its movements itself, and starts again at 1 when its data is cleared.
      key: [books.terminalId, entry.id, id, entry.created_at, entry.quantity].join("|"),
    });
    if (before && moved) logEdit(books, "catalog_product", id, { stock: moved.was }, { stock: moved.left });
  }
};

/** A product's latest adjustments. Terminals keep them, since no record tells of them if the server loses them. */
export function presentAdjustments(db: Database, productId: number): Row {
  // Left to itself, SQLite reads through every sale of the product.
  const sql = `SELECT key, product_id, quantity, remarks, created_at, stamp
               FROM stock_log INDEXED BY stock_log_adjustments
               WHERE product_id = ? AND key IS NOT NULL ORDER BY id DESC LIMIT 200`;
  return { stock_adjustments: db.all(sql, productId) };
}

/** Adjustments that the server has lost come back under their keys, so each counts once however many send it. */
export function takeAdjustmentsBack(books: Books, productId: number, adjustments: unknown): void {
  for (const { key, stamp, quantity, remarks, created_at: createdAt } of recordsIn(adjustments)) {
    if (isFromBeforeLoss(books.db, toNumber(stamp)))
      moveStock(books, { productId, key: String(key), quantity: toNumber(quantity), remarks, createdAt });
  }
}

/** What a voucher does to each product's stock. Goods go out exactly when the party is charged for them. */
function stockEffectOf(db: Database, voucherId: number, voucher: Row): Map<number, number> {
  const direction = isVoucherType(voucher.type) ? -voucherRules[voucher.type].balance : 0;
  const effect = new Map<number, number>();
  for (const line of recordsIn(voucher.voucher_items)) {
    const productId = toNumber(line.product_id);
    if (!productId || line.type === "service") continue;
    const parts = componentsOf(db, voucherId, line) ?? [{ component_product_id: productId, quantity: 1 }];
    for (const { component_product_id: id, quantity } of parts) {
      effect.set(id, (effect.get(id) ?? 0) + direction * toNumber(line.quantity) * quantity);
    }
  }
  return effect;
}

function describe({ before, state, data }: Change): string {
  if (!before) return String(data.voucher_number ?? "");
  const event = state !== "live" ? "deleted" : before.state === "live" ? "edited" : "restored";
  return `${data.voucher_number ?? before.data.voucher_number ?? "Voucher"} ${event}`;
}

/** Logs the difference between what the voucher should have moved and what it has moved so far. */
export const applyVoucherLines: Effect = (books, change) => {
  const { id, before, state, data } = change;
  // A product that outlives the sample data keeps its stock: it was counted after the installed bills.
  if (state === "purged" && isFlagOn(before?.data.is_sample_data) && !isEnteredSince(id)) return;
  const due = stockEffectOf(books.db, id, state === "live" ? data : {});
  const moved = books.db.all<{ product_id: number; quantity: number }>(
    "SELECT product_id, quantity FROM stock_log WHERE voucher_id = ?",
    id,
  );
  for (const { product_id, quantity } of moved) due.set(product_id, (due.get(product_id) ?? 0) - quantity);

  for (const [productId, quantity] of due) {
    moveStock(books, {
      productId,
      quantity,
      voucherId: id,
      voucherType: data.type ?? before?.data.type,
      remarks: describe(change),
      // A bill may have been entered long before it arrives.
      createdAt: before ? nowTimestamp() : data.created_at,
    });
  }
};

export function presentStock(db: Database, product: RecordData): Row {
  const stock = db.get<{ quantity: number }>("SELECT quantity FROM stock WHERE product_id = ?", product.id);
  if (!stock && product.type === "service") return { inventories: [] };
  const { id, created_at, created_by } = product;
  return {
    ...presentAdjustments(db, id),
    inventories: [
      { id, product_id: id, warehouse_id: WAREHOUSE_ID, quantity: stock?.quantity ?? 0, created_at, created_by },
    ],
  };
}

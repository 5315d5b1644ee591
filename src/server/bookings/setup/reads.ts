/*
 * Builds complete blocks from their table rows, for the other modules to read. `withParts` loads
 * seats first, as slots take their capacity and price from them, and then slots, as the
 * maintenance figures need those. Nothing is cached, so a block held across a write is out of date
 * and has to be read again.
 */
import { basePriceOf } from "#shared/bookings/pricing.ts";
import { maintenanceFigures } from "#shared/bookings/schedule.ts";
import type { Block, BlockRow, BlockSeat, BlockSlot, MaintenanceWindow, PriceRule } from "#shared/records/bookings.ts";
import type { Flag } from "#shared/records/index.ts";
import type { Database } from "../../frame/database.ts";
import { notFound } from "../../frame/refusal.ts";

export type StoredBlock = Block & { is_sample_data: Flag };

/**
 * The three omitted fields are not columns: they are derived from the seats, the block's price and
 * `is_used`.
 */
type StoredSlot = Omit<BlockSlot, "capacity" | "product" | "has_reservations"> & { product_id: number; is_used: Flag };

/**
 * The lists are stored as JSON text and the flag as 0 or 1; `rulesOf` turns them back.
 */
type StoredRule = Omit<PriceRule, "slot_ids" | "days_of_week" | "is_active"> & {
  slot_ids: string;
  days_of_week: string;
  is_active: Flag;
};

/**
 * Capacity is the number of seats, so 2 rows of 3 give 6, and a block without seats gives 1. The
 * sale price is worked out from the block and not read from the product's record.
 */
function slotsOf(db: Database, block: BlockRow & Pick<Block, "block_seats">): BlockSlot[] {
  return db
    .all<StoredSlot>(
      `SELECT *, EXISTS (SELECT 1 FROM reserved_places WHERE slot_id = slots.id) AS is_used
       FROM slots WHERE block_id = ? ORDER BY start_time`,
      block.id,
    )
    .map(({ product_id, is_used, ...slot }) => ({
      ...slot,
      capacity: block.block_seats.length || 1,
      has_reservations: is_used === 1,
      product: { id: product_id, sale_price: basePriceOf(block) },
    }));
}

function rulesOf(db: Database, blockId: number): PriceRule[] {
  return db.all<StoredRule>("SELECT * FROM block_price_rules WHERE block_id = ? ORDER BY id", blockId).map((rule) => ({
    ...rule,
    slot_ids: JSON.parse(rule.slot_ids),
    days_of_week: JSON.parse(rule.days_of_week),
    is_active: rule.is_active === 1,
  }));
}

/** Capacities and the figures of maintenance are worked out here, so they always follow seats, slots and price. */
function withParts(db: Database, row: BlockRow & { is_sample_data: Flag }): StoredBlock {
  // `writeGrid` relies on this order to read the grid's size from the last seat.
  const block_seats = db.all<BlockSeat>(
    'SELECT * FROM block_seats WHERE block_id = ? ORDER BY "row", "column"',
    row.id,
  );
  const block_slots = slotsOf(db, { ...row, block_seats });
  const maintenances = db
    .all<MaintenanceWindow>("SELECT * FROM maintenances WHERE block_id = ? ORDER BY start_date, id", row.id)
    .map((window) => ({ ...window, ...maintenanceFigures(block_slots, window) }));
  return { ...row, block_seats, block_slots, price_rules: rulesOf(db, row.id), maintenances };
}

export function listBlocks(db: Database): StoredBlock[] {
  return db.all<StoredBlock>("SELECT * FROM blocks ORDER BY id").map((row) => withParts(db, row));
}

export function requireBlock(db: Database, id: number): StoredBlock {
  const row = db.get<StoredBlock>("SELECT * FROM blocks WHERE id = ?", id);
  if (!row) throw notFound("Block");
  return withParts(db, row);
}

/**
 * Looks up the slot's block first and then picks the slot out of it, so the slot carries its
 * derived fields and belongs to the very block returned. An unknown id skips both steps and ends
 * in the same refusal.
 */
export function requireSlot(db: Database, id: number): { slot: BlockSlot; block: StoredBlock } {
  const row = db.get<{ block_id: number }>("SELECT block_id FROM slots WHERE id = ?", id);
  const block = row && requireBlock(db, row.block_id);
  const slot = block?.block_slots.find((each) => each.id === id);
  if (!block || !slot) throw notFound("Slot");
  return { slot, block };
}

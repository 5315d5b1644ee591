/*
 * Serves the routes that list, add, change and delete blocks and their seat grids. A body is first
 * checked by a zod schema, and its fields then pass through `checkedColumns` before they reach the
 * `blocks` table. Changes to an existing block run through `changeBlock`, which writes first, then
 * updates the slots' products and reads the block again. Removing seats or a whole block is
 * refused once one of its slots has been reserved.
 */
import { z } from "zod";
import { LONGEST_GRID_SIDE } from "#shared/bookings/schedule.ts";
import { findTax } from "#shared/gst/lineTax.ts";
import type { Block } from "#shared/records/bookings.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { type Books, changeBooks } from "../../frame/books/books.ts";
import type { Database } from "../../frame/database.ts";
import { flagField, idField, numberField, optionalText } from "../../frame/fields.ts";
import { conflict, invalid } from "../../frame/refusal.ts";
import { businessRoute } from "../../frame/route.ts";
import { listTaxes } from "../../taxes/area.ts";
import { priceField } from "../fields.ts";
import { listBlocks, requireBlock } from "./reads.ts";
import { updateSlotProducts } from "./slotProducts.ts";

/**
 * The test for 26 columns expects a refusal, so the limit is below 26 and row letters stay within
 * A to Z.
 */
const sideField = numberField.pipe(z.int().min(1).max(LONGEST_GRID_SIDE));
const gridField = z.object({ num_rows: sideField, num_columns: sideField, seat_price: priceField });

/**
 * A missing or empty tax code becomes `GST_NONE`, so later steps always have a code to look up.
 */
const commonFields = z.object({
  name: z.string().trim().min(1),
  description: optionalText,
  tax_code: optionalText.transform((code) => code || "GST_NONE"),
  is_tax_included: flagField,
});

/**
 * The value of `block_seat_type` picks the branch, and zod drops keys the branch does not name. A
 * `block_price` sent with `fixed_seats` therefore never gets further than here.
 */
const blockField = z.discriminatedUnion("block_seat_type", [
  commonFields.extend({ block_seat_type: z.literal("fixed_seats"), ...gridField.shape }),
  commonFields.extend({
    block_seat_type: z.literal("no_seats"),
    block_price: priceField,
    per_person_cost: priceField.nullish(),
  }),
]);

type BlockFields = z.infer<typeof blockField>;

/**
 * The flag comes from rows in `reserved_places`, whatever the state of the reservation, so a
 * cancelled booking still locks the block.
 */
function requireNoReservations(block: Block): void {
  if (block.block_slots.some((slot) => slot.has_reservations)) {
    throw conflict("This block has reservations and cannot be edited or deleted.");
  }
}

/**
 * The check must come before the delete, because reservations name these seats.
 */
function removeSeats(db: Database, block: Block): void {
  requireNoReservations(block);
  db.run("DELETE FROM block_seats WHERE block_id = ?", block.id);
}

/** A grid of the same size keeps its seats, which reservations name, and only takes the new price. */
function writeGrid(db: Database, block: Block, { num_rows, num_columns, seat_price }: z.infer<typeof gridField>) {
  // Seats are read in order of row and column, so the last one is the far corner and gives the
  // size of the grid. For 2 rows of 3 it is B3, with row 2 and column 3. A block without seats has
  // no last one and gets a full grid below.
  const last = block.block_seats.at(-1);
  if (last?.row === num_rows && last.column === num_columns) {
    db.run("UPDATE block_seats SET seat_price = ? WHERE block_id = ?", seat_price, block.id);
    return;
  }
  // This refuses a new size when there are reservations, and otherwise clears the old seats so
  // that none is left beside the new ones.
  removeSeats(db, block);
  for (let row = 1; row <= num_rows; row++) {
    // Row 1 gives A and row 2 gives B, so row 2 with column 3 is stored as B3.
    const letter = String.fromCharCode("A".charCodeAt(0) + row - 1);
    for (let column = 1; column <= num_columns; column++) {
      db.run(
        "INSERT INTO block_seats (block_id, seat_number, row, column, seat_price) VALUES (?, ?, ?, ?, ?)",
        block.id,
        letter + column,
        row,
        column,
        seat_price,
      );
    }
  }
}

/**
 * Checks the name and tax, then shapes the fields for the table. For a new block the parameter is
 * null, and SQLite's `IS NOT` then matches every stored block, where `<>` would match none.
 */
function checkedColumns(db: Database, fields: BlockFields, before?: Block) {
  const others = db.all<{ name: string }>("SELECT name FROM blocks WHERE id IS NOT ?", before?.id ?? null);
  // Names are compared by key and not letter by letter: the tests expect " vip court " to clash
  // with the court block.
  if (others.some(({ name }) => matchKey(name) === matchKey(fields.name))) {
    throw conflict("Block name already exists");
  }
  // An unchanged code is not looked up again, so a block can still be edited after its tax has
  // left the list.
  if (fields.tax_code !== before?.tax_code && !findTax(listTaxes(db), fields.tax_code)) throw invalid("Tax not found.");
  // Spread after the fields, these values win. Fixed seats get null for both prices, as their
  // price is on each seat, and a missing cost per person becomes 0.
  const prices =
    fields.block_seat_type === "no_seats"
      ? { per_person_cost: fields.per_person_cost ?? 0 }
      : { block_price: null, per_person_cost: null };
  return { ...fields, ...prices, is_tax_included: Number(fields.is_tax_included) };
}

/**
 * Inserts the row first, since the seats need its id. The block read back has neither seats nor
 * slots, so `writeGrid` finds no size to match, passes the reservation check and inserts the whole
 * grid.
 */
export function addBlock({ db, user }: Pick<Books, "db" | "user">, fields: BlockFields, isSample = false): number {
  const { id } = db.one<{ id: number }>(
    `INSERT INTO blocks (name, description, block_seat_type, block_price, per_person_cost, tax_code, is_tax_included,
        is_sample_data, created_by, created_at)
      VALUES (:name, :description, :block_seat_type, :block_price, :per_person_cost, :tax_code, :is_tax_included,
        :isSample, :userId, :now) RETURNING id`,
    { ...checkedColumns(db, fields), isSample: Number(isSample), userId: user.id, now: nowTimestamp() },
  );
  if (fields.block_seat_type === "fixed_seats") writeGrid(db, requireBlock(db, id), fields);
  return id;
}

/**
 * Applies new fields to a block given as it was before the edit. The row is updated before
 * `writeGrid` can refuse a new size. The tests expect such a refusal to leave the block as it was,
 * so the caller must run this where a thrown error undoes earlier writes.
 */
function editBlock(db: Database, block: Block, fields: BlockFields): void {
  if (fields.block_seat_type !== block.block_seat_type) {
    removeSeats(db, block);
    // A rule's price was set for one seat or for the whole block, and would now be charged for the other.
    db.run("UPDATE block_price_rules SET is_active = 0 WHERE block_id = ?", block.id);
  }
  // Any edit also clears the sample mark, so the block counts as the business's own from then on.
  db.run(
    `UPDATE blocks SET name = :name, description = :description, block_seat_type = :block_seat_type,
       block_price = :block_price, per_person_cost = :per_person_cost, tax_code = :tax_code,
       is_tax_included = :is_tax_included, is_sample_data = 0
     WHERE id = :id`,
    { ...checkedColumns(db, fields, block), id: block.id },
  );
  if (fields.block_seat_type === "fixed_seats") writeGrid(db, block, fields);
}

/** Changes a block, and its slots' products with it. Answers the block as it then is. */
function changeBlock(call: Parameters<typeof changeBooks>[0], id: number, change: (block: Block) => void): Block {
  // The order matters: `updateSlotProducts` is given only the id, so the change must already be in
  // the database. The block handed to `change` is the old one, hence the second read for the
  // answer.
  change(requireBlock(call.db, id));
  changeBooks(call, (books) => updateSlotProducts(books, id));
  return requireBlock(call.db, id);
}

export const blockRoutes = [
  businessRoute("GET blocks", {}, ({ db }) => ({ blocks: listBlocks(db) })),

  businessRoute("POST blocks", { body: blockField }, (call) => ({
    block: requireBlock(call.db, addBlock(call, call.body)),
  })),

  businessRoute("PUT blocks/:id", { body: blockField }, (call) => ({
    block: changeBlock(call, call.pathId(), (block) => editBlock(call.db, block, call.body)),
  })),

  businessRoute("DELETE blocks/:id", { notForStaff: true }, (call) => {
    // Read before the delete, because the product ids of its slots are needed once the row is
    // gone.
    const block = requireBlock(call.db, call.pathId());
    requireNoReservations(block);
    call.db.run("DELETE FROM blocks WHERE id = ?", block.id);
    // The products are purged, and the tests expect them to be missing from the list of deleted
    // products too.
    changeBooks(call, (books) => {
      for (const { product } of block.block_slots) books.purge("catalog_product", product.id);
    });
    return { message: "Block deleted successfully" };
  }),

  // The id in these addresses is the block's.
  businessRoute("GET block-seat/:id", {}, ({ db, pathId }) => ({ block: requireBlock(db, pathId()).block_seats })),

  businessRoute("POST block-seat", { body: gridField.extend({ block_id: idField }) }, (call) => {
    // The type is checked inside the callback, where the stored block is known; the body carries
    // only the grid and the block's id.
    const { block_seats } = changeBlock(call, call.body.block_id, (block) => {
      if (block.block_seat_type === "no_seats") throw invalid("Seat layout is not available for No Seats blocks.");
      writeGrid(call.db, block, call.body);
    });
    return { seats: block_seats };
  }),

  businessRoute("DELETE block-seat/:id", { notForStaff: true }, (call) => {
    // Going through `changeBlock` updates the slots' products after the seats are gone.
    changeBlock(call, call.pathId(), (block) => removeSeats(call.db, block));
    return { message: "Seat deleted successfully" };
  }),
];

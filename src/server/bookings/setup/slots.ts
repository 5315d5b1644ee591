/*
 * Serves the slots of the blocks to be listed, added, changed and deleted. The body schema first
 * brings times into one form, the checks then compare them with the block's other slots, and the
 * writes run inside changeBooks, since a slot's product lives in the books and has to follow it. A
 * slot row holds its product's id from the start, and the product is written from the row
 * afterwards, so rows are changed before products are brought in step. Adding and changing end
 * with a fresh read of the slot for the answer.
 */
import { z } from "zod";
import { overlapsAny, typedSpan } from "#shared/bookings/schedule.ts";
import type { Block, BlockSlot, ReservationRow, Slot } from "#shared/records/bookings.ts";
import { parseClockMinutes, to24HourTime } from "#shared/time/clockTime.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { serverSeries } from "../../documents/series.ts";
import type { Entry } from "../../documents/vouchers.ts";
import { type Books, changeBooks } from "../../frame/books/books.ts";
import type { Database } from "../../frame/database.ts";
import { dayField, flagField, idField } from "../../frame/fields.ts";
import { conflict, invalid } from "../../frame/refusal.ts";
import { businessRoute } from "../../frame/route.ts";
import { listReservationRows } from "../reservations/reads.ts";
import { dropSlotFromRules } from "./priceRules.ts";
import { listBlocks, requireBlock, requireSlot } from "./reads.ts";
import { keepBlock, updateSlotProducts } from "./slotProducts.ts";

/**
 * A text that is no time of day is refused before it is converted. The stored form has its seconds
 * as zero, such as 06:00:00, so editSlot can tell a changed time by comparing texts.
 */
const timeField = z
  .string()
  .refine((time) => parseClockMinutes(time) !== null, "Must be a time of day")
  .transform((time) => `${to24HourTime(time)}:00`);

// The capacity that is sent does not count: it is the block's.
const slotField = z.object({ block_id: idField, start_time: timeField, end_time: timeField, is_flexible: flagField });

type SlotFields = z.infer<typeof slotField>;

/**
 * Equal times are refused too, so a slot has some length. An edit passes its own id, because a
 * slot whose end moves from 07:30 to 08:00 would otherwise clash with its own stored row.
 */
function checkTimes(db: Database, fields: SlotFields, ownId?: number): void {
  const span = typedSpan(fields);
  if (span.end <= span.start) throw invalid("End time must be after start time.");
  const others = requireBlock(db, fields.block_id).block_slots.filter(({ id }) => id !== ownId);
  if (overlapsAny(span, others)) throw conflict("Slot is already present for this time.");
}

function requireNoReservations(slot: BlockSlot): void {
  if (slot.has_reservations) throw conflict("Slots with reservations cannot be edited/deleted");
}

/**
 * Draws the product's id before that product exists. The row goes in first because the product
 * takes its name from the slot's times and its code from the slot's id, so slot 12 gets SLOT12. A
 * caller may give its own time and id series through the entry.
 */
export function addSlot(books: Books, fields: SlotFields, entry: Entry = {}): number {
  const { at = nowTimestamp(), series = serverSeries(books.db) } = entry;
  checkTimes(books.db, fields);
  const { id } = books.db.one<{ id: number }>(
    `INSERT INTO slots (block_id, start_time, end_time, is_flexible, product_id, created_at)
      VALUES (:block_id, :start_time, :end_time, :is_flexible, :productId, :at) RETURNING id`,
    { ...fields, is_flexible: Number(fields.is_flexible), productId: series.nextId(), at },
  );
  updateSlotProducts(books, fields.block_id);
  return id;
}

function editSlot(books: Books, slot: BlockSlot, fields: SlotFields): void {
  if (fields.block_id !== slot.block_id) throw invalid("A slot cannot move to another block.");
  // Only a change of times is barred by reservations, so is_flexible can still be switched on a
  // reserved slot.
  if (fields.start_time !== slot.start_time || fields.end_time !== slot.end_time) requireNoReservations(slot);
  checkTimes(books.db, fields, slot.id);
  books.db.run(
    "UPDATE slots SET start_time = :start_time, end_time = :end_time, is_flexible = :is_flexible WHERE id = :id",
    { ...fields, is_flexible: Number(fields.is_flexible), id: slot.id },
  );
  // Comes after the update, since the product's name is built anew from the stored times.
  keepBlock(books, slot.block_id);
}

/** The slots of some blocks, each with those of the given reservations that hold it. */
function presentSlots(blocks: Block[], reservations: ReservationRow[], withSeats = true): Slot[] {
  // A reservation without a slot of its own falls under the key undefined, which matches no slot.
  // One that lists slots 3 and 4 in reservation_slots is paired with both below, and so shows
  // under each.
  const ofSeats = Map.groupBy(reservations, ({ slot }) => slot?.id);
  const ofWhole = Map.groupBy(
    reservations.flatMap((reservation) =>
      reservation.reservation_slots.map(({ slot_id }) => ({ slot_id, reservation })),
    ),
    ({ slot_id }) => slot_id,
  );
  return blocks.flatMap(({ block_slots, block_seats, price_rules: _, ...block }) =>
    block_slots.map((slot) => ({
      ...slot,
      block: withSeats ? { ...block, block_seats } : block,
      reservations: ofSeats.get(slot.id) ?? [],
      multi_slot_reservation: ofWhole.get(slot.id)?.map(({ reservation }) => reservation) ?? [],
    })),
  );
}

function presentSlot(db: Database, id: number): Slot | undefined {
  const { slot, block } = requireSlot(db, id);
  return presentSlots([{ ...block, block_slots: [slot] }], listReservationRows(db, { slot_id: id }))[0];
}

/** A `day` keeps only that day's reservations, and `light` none. Both leave the seats out. */
const listQuery = z.object({ day: dayField.optional(), light: flagField });

export const slotRoutes = [
  businessRoute("GET slots", { query: listQuery }, ({ db, query: { day, light } }) => {
    // With both set, the day wins and its reservations are listed.
    const reservations = light && !day ? [] : listReservationRows(db, { day });
    return { slots: presentSlots(listBlocks(db), reservations, !light && !day) };
  }),

  businessRoute("POST slots", { body: slotField }, (call) => {
    const id = changeBooks(call, (books) => {
      // Runs before the slot is added, so that the new product is written from a block that no
      // longer counts as a sample.
      keepBlock(books, call.body.block_id);
      return addSlot(books, call.body);
    });
    return { slot: presentSlot(call.db, id) };
  }),

  businessRoute("PUT slots/:id", { body: slotField }, (call) => {
    const { slot } = requireSlot(call.db, call.pathId());
    changeBooks(call, (books) => editSlot(books, slot, call.body));
    return { slot: presentSlot(call.db, slot.id) };
  }),

  businessRoute("DELETE slots/:id", { notForStaff: true }, (call) => {
    const { slot, block } = requireSlot(call.db, call.pathId());
    requireNoReservations(slot);
    // Price rules hold slot ids in a text column that no foreign key covers, so the id is taken
    // out of them here.
    dropSlotFromRules(call.db, block, slot.id);
    call.db.run("DELETE FROM slots WHERE id = ?", slot.id);
    changeBooks(call, (books) => books.purge("catalog_product", slot.product.id));
    return { message: "Slot deleted successfully" };
  }),
];

/*
 * Turns a booking request into an `Order` that can be written, or refuses it. `bookingField`
 * parses the form, and `checkOrder` then goes through the party, the places, the membership and at
 * last the price, ending at the first failure. The price is reckoned here anew, and the totals in
 * the request only show whether the desk worked with the same figures. Places are read but not yet
 * taken, so no other booking may come between this check and the writing.
 */
import { z } from "zod";
import { isSlotOver, isUnderMaintenance } from "#shared/bookings/schedule.ts";
import { admitsOn } from "#shared/memberships/status.ts";
import { type Block, NOT_PUSHED_YET } from "#shared/records/bookings.ts";
import type { ProductRow } from "#shared/records/index.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { toNumber, toPaise } from "#shared/values/money.ts";
import { paymentModeField } from "../../documents/payments.ts";
import { readRecord } from "../../frame/books/records.ts";
import type { Database } from "../../frame/database.ts";
import { dayField, flagField, idField, numberField, optionalText } from "../../frame/fields.ts";
import { conflict, invalid, Refusal } from "../../frame/refusal.ts";
import { findMembership } from "../../memberships/membership.ts";
import { requireSlot } from "../setup/reads.ts";
import { type Order, priceOrder } from "./book.ts";
import { heldSeats } from "./reads.ts";

const MOST_PERSONS = 100_000;

/**
 * The price goes by the number of seat ids, so [1, 1] would be billed as two seats. A list that is
 * absent counts as empty.
 */
const idsField = z
  .array(idField)
  .refine((ids) => new Set(ids).size === ids.length, "Must not name one twice")
  .default([]);

/** Of the figures, only the two totals are read, and only to be compared. */
export const bookingField = z.object({
  slot_id: idField.nullish(),
  multi_slots_ids: idsField,
  seat_id: idsField,
  reservation_time: z
    .string()
    .transform((day) => day.replace(/^(\d\d)-(\d\d)-(\d{4})$/, "$3-$2-$1"))
    .pipe(dayField),
  reserved_by: idField,
  reserved_persons: numberField.pipe(z.int().min(1).max(MOST_PERSONS)).nullable().default(null),
  subscription_id: idField.nullish(),
  is_slot_membership_discounted: flagField,
  discount_type: z.enum(["rate", "amount"]).default("rate"),
  discount_value: numberField.pipe(z.number().min(0)).default(0),
  grand_total: numberField,
  paid_amount: numberField,
  payment_mode: paymentModeField.default("cash"),
  reference_number: optionalText,
});

type Booking = z.infer<typeof bookingField>;

/**
 * For blocks with fixed seats: one slot, at least one seat and no number of persons. Other seats
 * of the same slot may be taken already, as only the chosen ones are compared.
 */
function checkSeats(db: Database, block: Block, { slot_id, seat_id, multi_slots_ids, ...booking }: Booking): number[] {
  if (!slot_id || multi_slots_ids.length > 0) throw invalid("Please select a slot!");
  if (seat_id.length === 0 || booking.reserved_persons) throw invalid("Please select seats");
  const seats = new Set(block.block_seats.map(({ id }) => id));
  if (!seat_id.every((id) => seats.has(id))) throw invalid("This seat does not belong to the block.");
  const held = heldSeats(db, slot_id, booking.reservation_time);
  if (seat_id.some((id) => held.includes(id))) throw conflict("This seat is not available");
  return [slot_id];
}

/**
 * For all other blocks, where a slot goes to one booking as a whole. A single held place in one of
 * the slots refuses the entire request: with slot 5 taken, asking for 4 and 5 fails although 4 is
 * free.
 */
function checkWholeSlots(db: Database, block: Block, { multi_slots_ids: slotIds, ...booking }: Booking): number[] {
  if (slotIds.length === 0) throw invalid("Please select at least one slot!");
  if (booking.seat_id.length > 0) throw invalid("This seat does not belong to the block.");
  if (booking.reserved_persons && !block.per_person_cost) throw invalid("This block has no price per person.");
  if (slotIds.some((id) => heldSeats(db, id, booking.reservation_time).length > 0)) {
    throw conflict("This slot is already booked.");
  }
  return slotIds;
}

function checkPlaces(db: Database, booking: Booking): Pick<Order, "block" | "slotIds"> {
  // The block is found by one slot alone; whether the others belong to it is tested below.
  const firstSlotId = booking.multi_slots_ids[0] ?? booking.slot_id;
  if (!firstSlotId) throw invalid("Please select a slot!");
  const { block } = requireSlot(db, firstSlotId);
  const slotIds = (block.block_seat_type === "fixed_seats" ? checkSeats : checkWholeSlots)(db, block, booking);
  // Slots of another block drop out here, so a shorter list gives them away: of 4 and 1 only 4
  // remains, one instead of two. This holds because the ids contain no duplicates.
  const slots = block.block_slots.filter(({ id }) => slotIds.includes(id));
  if (slots.length < slotIds.length) throw invalid("All slots must belong to one block.");
  if (slots.some((slot) => isSlotOver(slot, booking.reservation_time))) throw conflict("This slot is already over.");
  if (isUnderMaintenance(block, booking.reservation_time)) throw conflict("Block is under maintenance");
  return { block, slotIds: slots.map(({ id }) => id) };
}

function checkMembership(db: Database, booking: Booking): Order["membership"] {
  const { subscription_id: id, reserved_by, is_slot_membership_discounted: isFree } = booking;
  // A booking that claims to be free goes on without an id, so as to be refused below and not
  // silently billed.
  if (!id && !isFree) return null;
  const membership = findMembership(db, id);
  // An id that the server does not know gets its own type of refusal, which tells the desk that
  // the record may still arrive.
  if (id && !membership) throw new Refusal(409, NOT_PUSHED_YET, "This membership has not reached the server yet.");
  // The day that counts is the booked one, not today.
  const isHeld = toNumber(membership?.party_id) === reserved_by && admitsOn(membership, booking.reservation_time);
  // A desk that does not know of a membership's end names it also for a guest who pays.
  if (!isHeld && !isFree) return null;
  if (!id || !isHeld) throw conflict("This party has no active membership.");
  const items = membership?.subscription_items ?? [];
  // Falls back to the first item if none is marked as the plan; if no product is found either, the
  // name is null.
  const plan = items.find(({ type }) => type === "plan") ?? items[0];
  return { id, planName: readRecord<ProductRow>(db, "catalog_product", plan?.product_id)?.name ?? null };
}

/** Refuses a booking that the form should not have let through, or that another desk has overtaken. */
export function checkOrder(db: Database, booking: Booking): Order {
  const partyId = booking.reserved_by;
  // The walk-in party is let through without a record.
  if (partyId !== WALK_IN_PARTY_ID && !readRecord(db, "party", partyId)) {
    throw new Refusal(409, NOT_PUSHED_YET, "This party has not reached the server yet.");
  }
  // The properties are evaluated in this order, so a request with both a taken place and an unfit
  // membership is refused for the place.
  const order: Order = {
    ...checkPlaces(db, booking),
    day: booking.reservation_time,
    seatIds: booking.seat_id,
    persons: booking.reserved_persons,
    partyId,
    membership: checkMembership(db, booking),
    isFree: booking.is_slot_membership_discounted,
    discount: { type: booking.discount_type, value: booking.discount_value },
    mode: booking.payment_mode,
    reference: booking.reference_number,
  };

  const { base, grand_total, payable } = priceOrder(db, order);
  // Stands before the comparison so that an unpaid form is told to take the payment and not that
  // the price has changed. A form that shows a total of 0 skips this and fails below.
  if (payable > 0 && booking.paid_amount === 0 && booking.grand_total > 0) {
    throw invalid("Please mark as fully paid to confirm this reservation");
  }
  // `grand_total` is the sum before GST and `payable` the one with it, 500 and 590 for one studio
  // seat in the tests. Comparing whole paise ignores rounding noise, yet 590.01 is refused.
  if (toPaise(booking.grand_total) !== toPaise(grand_total) || toPaise(booking.paid_amount) !== toPaise(payable)) {
    throw conflict("The price has changed. Please check the total and save again.");
  }
  const { type, value } = order.discount;
  // The limit for an amount is the base, which is known only after pricing. A rate of 500 with
  // totals of 0 agrees with the price reckoned above and is stopped only here.
  if (value > (type === "rate" ? 100 : base)) throw invalid("The number is too large.");
  return order;
}

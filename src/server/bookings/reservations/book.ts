/*
 * Prices a booking, writes it with its invoice, payment and reward points, and cancels it by a
 * credit note. `writeBooking` bills first, because the reservation row takes its total and voucher
 * id from the invoice, and then adds a row for each place taken. Nothing here tests whether places
 * are free, so an `Order` has to be checked beforehand. A cancellation deletes neither the
 * reservation nor its places, but marks them as cancelled and no longer held.
 */
import { type BookingTerms, dayKindOf, priceBooking } from "#shared/bookings/pricing.ts";
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import type { Block, Reservation } from "#shared/records/bookings.ts";
import type { PartyRow, PaymentMode } from "#shared/records/index.ts";
import { pointsEarned } from "#shared/rewards.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn, isFlagOnByDefault } from "#shared/values/flags.ts";
import { writePayment } from "../../documents/payments.ts";
import { readHomeState } from "../../documents/pricing.ts";
import { takeBack } from "../../documents/setOff.ts";
import { type Entry, requireVoucher, writeVoucher } from "../../documents/vouchers.ts";
import type { Books } from "../../frame/books/books.ts";
import { readRecord } from "../../frame/books/records.ts";
import type { Database } from "../../frame/database.ts";
import { conflict } from "../../frame/refusal.ts";
import { creditPoints, takeBackPoints } from "../../rewards/rewards.ts";
import { readSetting } from "../../settings/settings.ts";
import { holidayDays } from "../../staff/holidays.ts";
import { listTaxes } from "../../taxes/area.ts";
import { requireListedTax } from "../../taxes/uses.ts";

/** A booking whose places are known to be free. */
export interface Order extends Pick<BookingTerms, "slotIds" | "persons" | "discount" | "isFree"> {
  block: Block;
  day: string;
  /**
   * Empty when the slots are taken whole.
   */
  seatIds: readonly number[];
  partyId: number;
  /**
   * Can be set while `isFree` is false: a member who pays keeps the link to the membership, but
   * the plan's name is stored only for a free booking.
   */
  membership: { id: number; planName: string | null } | null;
  mode: PaymentMode;
  reference: string;
}

/**
 * Runs twice for a booking, once to check the totals that were sent and once to write the invoice,
 * so both rest on the same calculation.
 */
export function priceOrder(db: Database, order: Order) {
  const { isSameState } = supplyTo(readRecord<PartyRow>(db, "party", order.partyId), readHomeState(db));
  const [taxList, isGstEnabled] = [listTaxes(db), isFlagOnByDefault(readSetting(db, "gst_enable"))];
  // With GST switched off the block's tax code is not looked at, so a code that is no longer
  // listed does not stop a booking.
  if (isGstEnabled) requireListedTax(taxList, order.block.tax_code);
  return priceBooking({
    ...order,
    day: dayKindOf(order.day, holidayDays(db)),
    seatCount: order.seatIds.length,
    tax: { taxList, isGstEnabled, isSameState },
  });
}

/**
 * Bookings earn by the rule for sales invoices, but only while `rp_slot_reservation` is on as
 * well. In the tests a rate of 10 gives 106 points for 1062.
 */
function pointsFor(db: Database, total: number): number {
  const keys = ["rp_enabled", "rp_rate", "rp_min_sale_amt"];
  const settings = Object.fromEntries(keys.map((key) => [key, readSetting(db, key)]));
  return isFlagOn(readSetting(db, "rp_slot_reservation")) ? pointsEarned("sales_invoice", total, settings) : 0;
}

function writePaidInvoice(books: Books, order: Order, entry: Entry) {
  const { lines, payable } = priceOrder(books.db, order);
  // Each line is billed under the product of its slot. The slots must therefore belong to
  // `order.block`; for a foreign one the lookup finds nothing and the product id becomes NaN.
  const productOf = new Map(order.block.block_slots.map((slot) => [slot.id, slot.product.id]));
  const invoice = writeVoucher(books, {
    ...entry,
    type: "sales_invoice",
    partyId: order.partyId,
    lines: lines.map(({ slot_id, price, quantity, discount, taxes }) => ({
      product_id: Number(productOf.get(slot_id)),
      quantity,
      item_price: price,
      discount_type: "amount",
      item_discount_amount: discount,
      cess_rate: 0,
      figures: { ...taxes, grand_total: taxes.net_total },
    })),
    dueDays: 0,
    columns: { is_slot: 1, due_date: null },
  });
  // A free booking keeps its invoice of 0 but gets neither payment nor points. Otherwise the whole
  // amount is paid at once, which is why the invoice has no due date.
  if (payable > 0) {
    const { mode, reference } = order;
    writePayment(books, { ...entry, voucherId: invoice.id, amount: payable, mode, reference });
    creditPoints(books.db, invoice, pointsFor(books.db, payable));
  }
  return invoice;
}

/** Takes the places and bills them. Answers the reservation's id, which is also its number. */
export function writeBooking(books: Books, order: Order, entry: Entry = {}): number {
  const { db } = books;
  const { block, day, seatIds, membership, isFree } = order;
  const invoice = writePaidInvoice(books, order, entry);
  // The total is read from the invoice and not reckoned again, so the two records cannot differ.
  // An empty plan name is stored as null.
  const { id } = db.one<{ id: number }>(
    `INSERT INTO reservations (block_id, day, status, seats_reserved, reserved_persons, reserved_by, subscription_id,
        is_slot_membership_discounted, membership_plan_name, grand_total, voucher_id, created_at)
      VALUES (:blockId, :day, 'booked', :seats, :persons, :partyId, :membershipId, :isFree, :planName, :total,
        :invoiceId, :at) RETURNING id`,
    {
      blockId: block.id,
      day,
      seats: seatIds.length,
      persons: order.persons,
      partyId: order.partyId,
      membershipId: membership?.id ?? null,
      isFree: Number(isFree),
      planName: (isFree && membership?.planName) || null,
      total: invoice.grand_total,
      invoiceId: invoice.id,
      at: entry.at ?? nowTimestamp(),
    },
  );
  for (const slotId of order.slotIds) {
    // Without seats the loop runs once with null, so that a slot taken whole also leaves a row. An
    // empty list would write none, and the slot would still look free. Slots 4 and 5 taken whole
    // give two rows, as do seats 1 and 2 of one slot.
    for (const seatId of seatIds.length > 0 ? seatIds : [null]) {
      db.run(
        "INSERT INTO reserved_places (reservation_id, slot_id, seat_id, day, is_held) VALUES (?, ?, ?, ?, 1)",
        id,
        slotId,
        seatId,
        day,
      );
    }
  }
  return id;
}

/** Invoice and payment stay, so that a filed month never changes. A credit note owes the party what was paid. */
export function cancelBooking(books: Books, { id, status, voucher_id }: Reservation): void {
  if (status === "cancelled") throw conflict("This reservation is already cancelled.");
  const invoice = requireVoucher(books, voucher_id);
  // The invoice of a free booking is 0, so there is nothing to give back and `credit_note_id`
  // stays null.
  const note = invoice.grand_total > 0 ? takeBack(books, invoice) : null;
  takeBackPoints(books.db, invoice);
  // The other terminals hear of the cancellation by its invoice, also when there is no note.
  books.touch("voucher", invoice.id);
  books.db.run("UPDATE reservations SET status = 'cancelled', credit_note_id = ? WHERE id = ?", note?.id ?? null, id);
  // `heldSeats` and the revenue report read only held rows, so this frees the places. The rows
  // remain because the cancelled reservation still lists its slots and seats from them.
  books.db.run("UPDATE reserved_places SET is_held = 0 WHERE reservation_id = ?", id);
}

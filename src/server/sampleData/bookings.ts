/*
 * Sets up two facilities for booking, fills the days around today with reservations and takes them
 * away again. A facility is built as a block, then its slots, weekend price and closure, and is
 * read back so that the bookings can pick from its slots and seats. Customers come from the
 * parties made earlier, and times and random picks from the shared SampleSet. Removal goes by the
 * sample invoice for reservations and by the sample mark for blocks.
 */
import { addDays, localDay, today } from "#shared/time/dates.ts";
import { type Order, writeBooking } from "../bookings/reservations/book.ts";
import { addBlock } from "../bookings/setup/blocks.ts";
import { saveWindow } from "../bookings/setup/maintenance.ts";
import { saveRule } from "../bookings/setup/priceRules.ts";
import { listBlocks, requireBlock } from "../bookings/setup/reads.ts";
import { addSlot } from "../bookings/setup/slots.ts";
import type { Database } from "../frame/database.ts";
import type { Party } from "./masters.ts";
import type { SampleSet } from "./sampleSet.ts";

/**
 * The terms are spread into the block as they stand, so their keys must be fields of a block. Each
 * entry in hours starts a slot of one hour: 6 becomes 06:00:00 to 07:00:00.
 */
const facilities = [
  {
    name: "Spin Studio",
    description: "Indoor cycling, one bike for each rider",
    terms: { block_seat_type: "fixed_seats", num_rows: 3, num_columns: 6, seat_price: 250 },
    weekendPrice: 300,
    hours: [6, 7, 18, 19],
    upkeep: { inDays: 6, notes: "Servicing the bikes" },
  },
  {
    name: "Badminton Court",
    description: "Wooden court for singles or doubles",
    terms: { block_seat_type: "no_seats", block_price: 600, per_person_cost: 175 },
    weekendPrice: 750,
    hours: [6, 7, 8, 17, 18, 19],
    upkeep: { inDays: 12, notes: "Polishing the floor" },
  },
] as const;

/** Bookings lie on the days from this many before today to as many after it. */
const DAYS_AROUND = 3;

/**
 * Pads to two digits, so 7 gives "07:00:00".
 */
const fullHour = (hour: number) => `${String(hour).padStart(2, "0")}:00:00`;

function addFacility(set: SampleSet, facility: (typeof facilities)[number], tax_code: string) {
  const { books } = set;
  const { name, description, terms, weekendPrice, hours, upkeep } = facility;
  const block_id = addBlock(books, { name, description, ...terms, tax_code, is_tax_included: true }, true);
  // Dates the slots four days back, the same moment at which the earliest booking below is
  // written, so no slot is younger than its booking.
  const entry = { at: set.now.subtract(DAYS_AROUND + 1, "day").toISOString(), series: set };
  for (const hour of hours) {
    addSlot(books, { block_id, start_time: fullHour(hour), end_time: fullHour(hour + 1), is_flexible: false }, entry);
  }
  const rule = { slot_ids: [], days_of_week: [], label: "Weekend rate", is_active: true };
  saveRule(books.db, requireBlock(books.db, block_id), { ...rule, rule_type: "weekends", price: weekendPrice });
  // The closure starts 6 or 12 days ahead. The last sample booking lies 3 days ahead, so none
  // falls into it.
  const start_date = addDays(today(), upkeep.inDays);
  saveWindow(books.db, { block_id, start_date, end_date: addDays(start_date, 1), notes: upkeep.notes });
  // Read again because the slots were added after the block, and addBookings picks from
  // block_slots.
  return requireBlock(books.db, block_id);
}

/** A studio with seats and a court without, each booked once a day around today and closed for two days later on. */
export function addBookings(set: SampleSet, parties: Party[]): void {
  // Parties without a GSTIN are the private customers. The suppliers all have one, so this leaves
  // them out too.
  const customers = parties.filter(({ gstin }) => !gstin);
  // A block of the same name, in whatever case, is left alone: the facility is skipped, and as
  // blocks holds just the new ones, it gets no bookings either.
  const taken = listBlocks(set.books.db).map(({ name }) => name.toLowerCase());
  const blocks = facilities
    .filter(({ name }) => !taken.includes(name.toLowerCase()))
    .map((facility) => addFacility(set, facility, "GST_18"));

  for (let offset = -DAYS_AROUND; offset <= DAYS_AROUND; offset++) {
    // Steps by half a day from four days ago: the booking for three days ago is written four days
    // ago, today's two and a half days ago, and the one for three days ahead yesterday. So none is
    // written in the future or after its own day.
    const at = set.now.subtract(DAYS_AROUND + 1, "day").add((offset + DAYS_AROUND) * 12, "hour");
    for (const block of blocks) {
      // The studio has 3 × 6 = 18 seats. Starting at 12 at the latest and taking at most 4 stays
      // within them, and a block without seats yields an empty list.
      const firstSeat = set.between(0, 12);
      const order: Order = {
        block,
        day: localDay(set.now.add(offset, "day").toDate()),
        slotIds: [set.pick(block.block_slots).id],
        seatIds: block.block_seats.slice(firstSeat, firstSeat + set.between(1, 4)).map(({ id }) => id),
        persons: null,
        partyId: set.pick(customers).id,
        membership: null,
        isFree: false,
        discount: { type: "rate", value: set.pick([0, 0, 10]) },
        mode: set.pick(["cash", "upi"] as const),
        reference: "",
      };
      writeBooking(set.books, order, { at: at.toISOString(), series: set });
    }
  }
}

/** To be called while the sample records still stand: a booking for a sample party is known by its invoice. */
export function removeBookings(db: Database): void {
  // Goes by the invoice and not by the block, so it also reaches a sample booking in a block that
  // the business has made its own.
  db.run("DELETE FROM reservations WHERE voucher_id IN (SELECT id FROM records WHERE is_sample AND type = 'voucher')");
  db.run("DELETE FROM blocks WHERE is_sample_data");
}

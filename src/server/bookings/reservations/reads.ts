/*
 * Reads reservations at two depths and tells which places are taken. `listReservationRows` finds
 * the rows by a filter and adds slots and party names from lookups in memory. `listReservations`
 * takes those rows and runs several more queries for each, for its block, seats, links and
 * invoice, and `requireReservation` picks a single one that way. These lists include cancelled
 * reservations, whereas `heldSeats` sees only places that are still held.
 */
import type { BlockRow, BlockSeat, Reservation, ReservationRow, ReservationVoucher } from "#shared/records/bookings.ts";
import type { PartyRow } from "#shared/records/index.ts";
import { toFixed2 } from "#shared/values/money.ts";
import { presentVoucher } from "../../documents/allocations.ts";
import { findLiveRecord, nameFinder, partyName, readRecord } from "../../frame/books/records.ts";
import type { Database } from "../../frame/database.ts";
import { notFound } from "../../frame/refusal.ts";

/**
 * Only these fixed texts enter the query; the values of a filter are bound by name. Several
 * conditions must all hold.
 */
const conditions = {
  id: "id = :id",
  day: "day = :day",
  slot_id: "id IN (SELECT reservation_id FROM reserved_places WHERE slot_id = :slot_id)",
  /** Its invoice or its credit note. */
  voucher_id: "(voucher_id = :voucher_id OR credit_note_id = :voucher_id)",
};

export type ReservationFilter = Partial<Record<keyof typeof conditions, number | string>>;

type BookedSlot = NonNullable<ReservationRow["slot"]>;

type SelectedRow = Omit<ReservationRow, "party" | "slot" | "reservation_slots" | "guest_name"> & { slot_ids: string };

/** Light rows, oldest first. The paid amount sums the allocations, since terminals change those, but no set-off. */
export function listReservationRows(db: Database, filter: ReservationFilter): ReservationRow[] {
  // A name whose value is undefined does not filter. If none is left, the leading `true` keeps the
  // WHERE clause valid and all reservations are listed.
  const tests = Object.entries(conditions).filter(([name]) => Reflect.get(filter, name) !== undefined);
  // A set-off is a payment allocated to both the invoice and the credit note, and the NOT IN
  // leaves it out. An invoice of 590 with 500 paid and 90 set off thus shows 500. Without a credit
  // note the inner query is empty and every allocation counts.
  const rows = db.all<SelectedRow>(
    `SELECT id, CAST(id AS TEXT) AS reservation_number, reserved_by, day AS reservation_time, seats_reserved,
       reserved_persons, status, grand_total, created_at,
       (SELECT total(data ->> 'amount') FROM allocations WHERE voucher_id = r.voucher_id AND payment_id NOT IN
         (SELECT payment_id FROM allocations WHERE voucher_id = r.credit_note_id)) AS paid_amount,
       (SELECT json_group_array(DISTINCT slot_id) FROM reserved_places WHERE reservation_id = r.id) AS slot_ids
     FROM reservations r WHERE ${["true", ...tests.map(([, test]) => test)].join(" AND ")} ORDER BY id`,
    filter,
  );
  const slots = new Map(
    db.all<BookedSlot>("SELECT id, block_id, start_time, end_time FROM slots").map((slot) => [slot.id, slot]),
  );
  const nameOf = nameFinder(db, "party");
  return rows.map(({ slot_ids, ...row }) => {
    // Slots are put in order of their start and not of their ids. An id without a slot row is
    // dropped.
    const held = (JSON.parse(slot_ids) as number[])
      .flatMap((id) => slots.get(id) ?? [])
      .sort((a, b) => a.start_time.localeCompare(b.start_time));
    // A booking of seats has one slot, given as `slot`. A booking of whole slots fills
    // `reservation_slots` instead, even when it is only one.
    const hasSeats = row.seats_reserved > 0;
    return Object.assign(row, {
      paid_amount: toFixed2(row.paid_amount),
      guest_name: null,
      party: { name: nameOf(row.reserved_by) ?? (partyName(db, row.reserved_by) as string | null) },
      slot: hasSeats ? (held[0] ?? null) : null,
      reservation_slots: hasSeats ? [] : held.map((slot) => ({ slot_id: slot.id, slot })),
    });
  });
}

type Links = Pick<
  Reservation,
  "subscription_id" | "is_slot_membership_discounted" | "membership_plan_name" | "voucher_id" | "credit_note_id"
> & { block_id: number };

function withDetails(db: Database, row: ReservationRow): Reservation {
  const { block_id, ...links } = db.one<Links>(
    `SELECT block_id, subscription_id, is_slot_membership_discounted, membership_plan_name, voucher_id, credit_note_id
     FROM reservations WHERE id = ?`,
    row.id,
  );
  // A reservation lies within one block, so this one row serves all its slots.
  const block = db.one<BlockRow>("SELECT * FROM blocks WHERE id = ?", block_id);
  // Places without a seat find no partner in the join, so a booking of whole slots gets an empty
  // list. `is_held` is not tested, and a cancelled booking therefore still shows its seats.
  const seats = db.all<BlockSeat>(
    `SELECT block_seats.* FROM reserved_places JOIN block_seats ON id = seat_id
     WHERE reservation_id = ? ORDER BY "row", "column"`,
    row.id,
  );
  // The name comes from the light row, so it is there even if the party's record cannot be read.
  const party = { ...readRecord<PartyRow>(db, "party", row.reserved_by), name: row.party?.name ?? "" };
  const invoice = findLiveRecord(db, "voucher", links.voucher_id);
  return {
    ...row,
    ...links,
    party,
    slot: row.slot && { ...row.slot, block },
    reservation_slots: row.reservation_slots.map(({ slot_id, slot }) => ({ slot_id, slot: { ...slot, block } })),
    slot_seat_reservation: seats.map((seat) => ({ seat })),
    voucher: invoice ? ({ ...presentVoucher(db, invoice), party } as ReservationVoucher) : null,
  };
}

export function listReservations(db: Database, filter: ReservationFilter): Reservation[] {
  return listReservationRows(db, filter).map((row) => withDetails(db, row));
}

export function requireReservation(db: Database, id: number): Reservation {
  const [reservation] = listReservations(db, { id });
  if (!reservation) throw notFound("Reservation");
  return reservation;
}

/** The seats that are taken in a slot on a day. A slot that is taken whole has the one entry null. */
export function heldSeats(db: Database, slotId: number, day: string): (number | null)[] {
  // The length alone tells whether a slot is taken at all, since the null entry counts too.
  // `checkWholeSlots` relies on that.
  return db
    .all<{ seat_id: number | null }>(
      "SELECT seat_id FROM reserved_places WHERE day = ? AND slot_id = ? AND is_held",
      day,
      slotId,
    )
    .map(({ seat_id }) => seat_id);
}

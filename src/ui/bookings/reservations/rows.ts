/*
 * Answers common questions about reservation rows: the day, the customer, the slots held and the
 * seats taken. A reservation keeps its slots in one of two places, a single slot or a list of
 * entries, and these helpers hide that difference from their callers.
 */
import type { ReservationRow, Slot } from "#shared/records/bookings.ts";
import { slotTimesText } from "../slots/times.ts";

/** The booked day is local already, whatever time follows it. */
export const dayOf = ({ reservation_time }: Pick<ReservationRow, "reservation_time">) => reservation_time.slice(0, 10);

/**
 * Everything except cancelled counts, so a partially paid reservation is live too.
 */
export const isLive = ({ status }: Pick<ReservationRow, "status">) => status !== "cancelled";

/**
 * An empty party name falls through to the guest name, just as a missing party does.
 */
export const customerOf = ({ party, guest_name }: ReservationRow) => party?.name || guest_name;

/**
 * The single slot takes precedence; the entries are read only when it is absent.
 */
export function heldSlotsOf<Held>({ slot, reservation_slots }: ReservationRow<Held>): Held[] {
  return slot ? [slot] : reservation_slots.map((entry) => entry.slot);
}

/**
 * Compares the slot_id of each entry and not its nested slot, and looks in both places.
 */
export function holdsSlot({ slot, reservation_slots }: ReservationRow, slotId: number): boolean {
  return slot?.id === slotId || reservation_slots.some(({ slot_id }) => slot_id === slotId);
}

export function reservationSlotTimesText(reservation: ReservationRow): string {
  return heldSlotsOf(reservation)
    .map((slot) => slotTimesText(slot))
    .join(", ");
}

/**
 * Cancelled reservations are still included here; seatsTaken leaves them out when it counts.
 */
export function reservationsOn(slot: Slot, day: string): ReservationRow[] {
  return [...slot.reservations, ...slot.multi_slot_reservation].filter((reservation) => dayOf(reservation) === day);
}

/**
 * With 2 seats booked, 3 cancelled and 1 partially paid, the sum is 3. No reservations give 0.
 */
export function seatsTaken(reservations: readonly ReservationRow[]): number {
  return reservations.filter(isLive).reduce((sum, { seats_reserved }) => sum + seats_reserved, 0);
}

export const invoicePath = ({ id }: { id: number }) => `/reservation/invoice/${id}`;

import { isSlotOver, isUnderMaintenance, spanOf } from "#shared/bookings/schedule.ts";
import type { ReservationRow, Slot, SlotTimes } from "#shared/records/bookings.ts";
import { isLive, reservationsOn } from "../reservations/rows.ts";

export type SlotState = "available" | "booked" | "cancelled" | "maintenance" | "over";

/** A booking of the whole block takes its one place. */
const placesOf = (reservation: ReservationRow) => reservation.reserved_persons || reservation.seats_reserved || 1;

/** How a slot stands on a day. */
export function slotDayOf(slot: Slot, day: string) {
  const reservations = reservationsOn(slot, day);
  const booked = reservations.filter(isLive).reduce((sum, reservation) => sum + placesOf(reservation), 0);
  const isOver = isSlotOver(slot, day);
  const isClosed = isUnderMaintenance(slot.block, day);
  const available = Math.max(slot.capacity - booked, 0);

  function state(): SlotState {
    if (booked > 0) return "booked";
    if (isOver && !isClosed) return "over";
    if (reservations.length > 0) return "cancelled";
    return isClosed ? "maintenance" : "available";
  }

  return {
    slot,
    day,
    reservations,
    booked,
    available,
    isOver,
    isClosed,
    isBookable: !isOver && !isClosed && available > 0,
    countsPersons: reservations.some(({ reserved_persons }) => reserved_persons),
    state: state(),
  };
}

export type SlotDay = ReturnType<typeof slotDayOf>;

/** A reservation that holds several slots counts once. */
export function dayCounts(slotDays: readonly SlotDay[]) {
  const distinct = [
    ...new Map(slotDays.flatMap(({ reservations }) => reservations.map((row) => [row.id, row]))).values(),
  ];
  const bookings = distinct.filter(isLive).length;
  return {
    available: slotDays.filter(({ booked, isBookable }) => isBookable && booked === 0).length,
    booked: slotDays.filter(({ booked }) => booked > 0).length,
    maintenance: slotDays.filter(({ isClosed }) => isClosed).length,
    bookings,
    cancellations: distinct.length - bookings,
  };
}

/** The whole hours that hold every slot, both ends included. Past midnight they count on from 24. */
export function timelineHours(slots: readonly SlotTimes[]): number[] {
  const spans = slots.length > 0 ? slots.map(spanOf) : [{ start: 0, end: 24 * 60 }];
  const first = Math.floor(Math.min(...spans.map(({ start }) => start)) / 60);
  const last = Math.ceil(Math.max(...spans.map(({ end }) => end)) / 60);
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

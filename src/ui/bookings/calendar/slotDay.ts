import { isSlotOver, isUnderMaintenance, spanOf } from "#shared/bookings/schedule.ts";
import type { ReservationRow, Slot } from "#shared/records/bookings.ts";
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

/** In pixels. */
const CELL_WIDTH = { usual: 130, forThreeDigits: 155 };
const WIDEST_HOUR = 520;

/** An hour is as wide as its shortest slot needs to be readable, up to a limit. The others keep their width. */
function hourWidth(slots: readonly Slot[], hour: number): number {
  const widths = slots.map((slot) => {
    const { start, end } = spanOf(slot);
    if (end <= hour * 60 || start >= (hour + 1) * 60) return 0;
    return (CELL_WIDTH[slot.capacity > 99 ? "forThreeDigits" : "usual"] * 60) / Math.min(end - start, 60);
  });
  return Math.min(Math.max(CELL_WIDTH.usual, ...widths), WIDEST_HOUR);
}

/** The whole hours that hold every slot, both ends included. Past midnight they count on from 24. */
export function timelineOf(slots: readonly Slot[]) {
  const spans = slots.length > 0 ? slots.map(spanOf) : [{ start: 0, end: 24 * 60 }];
  const first = Math.floor(Math.min(...spans.map(({ start }) => start)) / 60);
  const last = Math.ceil(Math.max(...spans.map(({ end }) => end)) / 60);
  const hours = Array.from({ length: last - first + 1 }, (_, index) => {
    const hour = first + index;
    return { hour, width: hourWidth(slots, hour) };
  });
  /** Where a minute of the day is drawn. */
  const leftOf = (minute: number) =>
    hours.reduce((left, { hour, width }) => left + width * Math.min(Math.max(minute / 60 - hour, 0), 1), 0);
  return { hours, leftOf };
}

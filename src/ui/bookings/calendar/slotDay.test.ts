/*
 * Pins the rules of slotDay.ts with hand-made slots. One test fixes the clock and runs a table of
 * slots through slotDayOf, dayCounts and timelineOf; the other needs no clock and checks the pixel
 * arithmetic of the timeline.
 */
import { afterEach, expect, test, vi } from "vitest";
import type { ReservationRow, Slot } from "#shared/records/bookings.ts";
import { dayCounts, slotDayOf, timelineOf } from "./slotDay.ts";

// Runs after a failed test too, so a fixed clock cannot leak into the next one.
afterEach(() => {
  vi.useRealTimers();
});

const DAY = "2027-01-06";

/**
 * With seats_reserved at 0, a booking counts as one place unless a case overrides it.
 */
const booking = (id: number, fields: Partial<ReservationRow> = {}) =>
  ({ id, reservation_time: `${DAY} 00:00:00`, status: "booked", seats_reserved: 0, ...fields }) as ReservationRow;

function slot(
  start_time: string,
  end_time: string,
  reservations: ReservationRow[] = [],
  { capacity = 1, isClosed = false } = {},
) {
  // Start and end on the same date close exactly that day.
  const maintenances = isClosed ? [{ start_date: DAY, end_date: DAY }] : [];
  return {
    start_time,
    end_time,
    capacity,
    block: { maintenances },
    reservations,
    multi_slot_reservation: [],
  } as unknown as Slot;
}

test("how slots stand late in the evening, and what the day counts", () => {
  vi.setSystemTime(`${DAY}T22:30:00+05:30`);
  // Each row holds a slot, its expected state and whether it can be booked.
  const cases: [Slot, string, boolean][] = [
    [slot("22:00", "01:00"), "available", true],
    [slot("22:00", "23:00", [booking(9, { reservation_time: "2027-01-07" })]), "available", true],
    [slot("22:00", "23:00", [booking(1, { seats_reserved: 5 })], { capacity: 6 }), "booked", true],
    [slot("22:00", "23:00", [booking(2)]), "booked", false],
    [slot("09:30", "22:00", [booking(2)]), "booked", false],
    [slot("22:00", "23:00", [booking(3, { status: "cancelled" })]), "cancelled", true],
    [slot("21:00", "22:00", [booking(3, { status: "cancelled" })]), "over", false],
    [slot("22:00", "23:00", [], { isClosed: true }), "maintenance", false],
    [slot("21:00", "22:00", [], { isClosed: true }), "maintenance", false],
  ];
  const days = cases.map(([each]) => slotDayOf(each, DAY));
  expect(days.map(({ state, isBookable }) => [state, isBookable])).toEqual(cases.map(([, ...expected]) => expected));
  // Booking 2 stands in two slots but counts once, and booking 9 falls on another day.
  expect(dayCounts(days)).toEqual({ available: 3, booked: 3, maintenance: 2, bookings: 2, cancellations: 1 });

  const { hours } = timelineOf(cases.map(([each]) => each));
  expect([hours[0]?.hour, hours.at(-1)?.hour]).toEqual([9, 25]);
});

test("a short slot widens only its own hour", () => {
  const slots = [slot("09:00", "10:00"), slot("10:30", "10:45"), slot("11:00", "12:00"), slot("11:30", "13:00")];
  const { hours, leftOf } = timelineOf(slots);
  expect(hours.map(({ width }) => width)).toEqual([130, 520, 130, 130, 130]);
  // A quarter of an hour asks for 130 * 60 / 15 = 520. Half past ten is then 130 + 520 / 2 = 390.
  expect([leftOf(10 * 60 + 30), leftOf(10 * 60 + 45), leftOf(12 * 60)]).toEqual([390, 520, 780]);
});

import type { Dayjs } from "dayjs";
import { byStartTime, spanOf } from "#shared/bookings/schedule.ts";
import type { SlotTimes } from "#shared/records/bookings.ts";

export type SlotStatus = "available" | "booked" | "running" | "over";
export type SlotTile = "total" | "booked" | "available";

/** Today's slots as they stand at this minute, in the order of their start. */
export function slotsNow<Slot extends SlotTimes>(
  slots: readonly Slot[],
  isBookedToday: (slot: Slot) => boolean,
  now: Dayjs,
) {
  const minute = now.hour() * 60 + now.minute();
  const all = slots.toSorted(byStartTime).map((slot) => {
    const { start, end } = spanOf(slot);
    const isBooked = isBookedToday(slot);
    const beforeStart = isBooked ? "booked" : "available";
    const status: SlotStatus = minute < start ? beforeStart : minute < end ? "running" : "over";
    return { slot, isBooked, status };
  });
  const lists: Record<SlotTile, typeof all> = {
    total: all,
    booked: all.filter(({ isBooked }) => isBooked),
    available: all.filter(({ isBooked, status }) => !isBooked && status !== "over"),
  };
  // Once the last slot has ended the tiles read 0, though they still open their lists.
  const isDayOver = all.every(({ status }) => status === "over");
  return { lists, countOf: (tile: SlotTile) => (isDayOver ? 0 : lists[tile].length) };
}

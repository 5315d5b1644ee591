import { byStartTime, includesSlot, overlapsAny, spanOf, typedSpan } from "#shared/bookings/schedule.ts";
import type { Block, SlotTimes } from "#shared/records/bookings.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import type { SlotFields } from "./store.ts";

const LATE_EVENING = 23 * 60;

type SlottedBlock = Pick<Block, "id"> & { block_seats: readonly unknown[]; block_slots: readonly SlotTimes[] };

export function slotFields(block: SlottedBlock, start: string | number, end: string | number): SlotFields {
  const times = { start_time: to12HourTime(start), end_time: to12HourTime(end) };
  return { block_id: block.id, ...times, capacity: block.block_seats.length || 1, is_flexible: false };
}

/**
 * Cuts a range into slots of so many minutes, and drops a shorter rest. Throws why it cannot. Some of the slots may be
 * there already, from a run that broke off.
 */
export function generateSlots(block: SlottedBlock, range: SlotTimes, minutes: number): SlotFields[] {
  const { start, end } = typedSpan(range);
  if (!Number.isInteger(minutes) || minutes <= 0) throw new Error("Invalid interval");
  if (!range.start_time || !range.end_time) throw new Error("No slots to create");
  if (end <= start) throw new Error("End time must be greater than Start time");
  if (minutes > end - start) throw new Error("Interval is too large for selected time range");
  const slots = Array.from({ length: Math.floor((end - start) / minutes) }, (_, index) =>
    slotFields(block, start + index * minutes, start + (index + 1) * minutes),
  );
  const others = block.block_slots.filter((slot) => !includesSlot(slots, slot));
  if (overlapsAny({ start, end }, others) || slots.every((slot) => includesSlot(block.block_slots, slot))) {
    throw new Error("Selected time overlaps with existing slots. Please choose an available time range.");
  }
  return slots;
}

/** A gap between two slots, or an hour after the last. The morning before the first does not count. */
export function hasFreeTime(slots: readonly SlotTimes[]): boolean {
  const spans = slots.toSorted(byStartTime).map(spanOf);
  return spans.length === 0 || spans.some(({ end }, index) => end < (spans[index + 1]?.start ?? LATE_EVENING));
}

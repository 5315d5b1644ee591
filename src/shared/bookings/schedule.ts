import dayjs from "dayjs";
import type { MaintenanceWindow, SlotRow, SlotTimes } from "../records/bookings.ts";
import { parseClockMinutes } from "../time/clockTime.ts";
import { daysBetween, today } from "../time/dates.ts";
import { toFixed2 } from "../values/money.ts";

/** A seat grid has at most this many rows, and as many columns. */
export const LONGEST_GRID_SIDE = 25;

/** Minutes since midnight. */
export interface Span {
  start: number;
  end: number;
}

/** The span of two times as they are typed; the end may lie before the start. */
export function typedSpan({ start_time, end_time }: SlotTimes): Span {
  return { start: parseClockMinutes(start_time) ?? 0, end: parseClockMinutes(end_time) ?? 0 };
}

/** A slot that does not end after its start ends on the next day. */
export function spanOf(slot: SlotTimes): Span {
  const { start, end } = typedSpan(slot);
  return { start, end: end > start ? end : end + 24 * 60 };
}

export const byStartTime = (a: SlotTimes, b: SlotTimes) => spanOf(a).start - spanOf(b).start;

/** Slots that only touch do not overlap. */
export function overlapsAny({ start, end }: Span, slots: readonly SlotTimes[]): boolean {
  return slots.map(spanOf).some((other) => start < other.end && end > other.start);
}

/** Whether one of the slots has just these times. */
export function includesSlot(slots: readonly SlotTimes[], slot: SlotTimes): boolean {
  const { start, end } = spanOf(slot);
  return slots.map(spanOf).some((other) => start === other.start && end === other.end);
}

export function isSlotOver(slot: SlotTimes, day: string): boolean {
  return day < today() || dayjs().isAfter(dayjs(day).add(spanOf(slot).end, "minute"));
}

type Days = Pick<MaintenanceWindow, "start_date" | "end_date">;

export function isUnderMaintenance(block: { maintenances: readonly Days[] }, day: string): boolean {
  return block.maintenances.some(({ start_date, end_date }) => start_date <= day && day <= end_date);
}

/** Whether a maintenance window can no longer be changed. Its last day already counts as over. */
export const hasEnded = ({ end_date }: Days) => Boolean(end_date) && end_date <= today();

/** What closing a block with these slots costs, at its base price. */
export function maintenanceFigures(slots: readonly SlotRow[], { start_date, end_date }: Days) {
  const days = start_date && end_date ? Math.max(daysBetween(start_date, end_date) + 1, 0) : 0;
  const slots_affected = slots.length * days;
  const slotValue = slots[0] ? slots[0].capacity * slots[0].product.sale_price : 0;
  return { slots_affected, revenue_loss: toFixed2(slots_affected * slotValue) };
}

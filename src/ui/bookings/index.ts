/** @public How a slot stands on a day. */
export { slotDayOf } from "./calendar/slotDay.ts";
export { type SlotReportRequest, slotRevenue, slotSummary } from "./reportSlices.ts";
/** @public */
export { useSlots } from "./slots/store.ts";

export { slotDayOf } from "./calendar/slotDay.ts";
export { type SlotReportRequest, slotRevenue, slotSummary } from "./reportSlices.ts";
export { useSlots } from "./slots/store.ts";
export { slotTimesText } from "./slots/times.ts";

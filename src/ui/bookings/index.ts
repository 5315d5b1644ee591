/** @public For the club's dashboard: the slots with their reservations of a day, and how each then stands. */
export { slotDayOf } from "./calendar/slotDay.ts";
/** @public */
export { useSlots } from "./slots/store.ts";

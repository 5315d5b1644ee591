export { HolidayList } from "./holidays/HolidayList.tsx";
export { useHolidays } from "./holidays/store.ts";
export { leaveBalances } from "./leave/store.ts";
export { staffKind } from "./users/staffKind.ts";
export { useAllUsers, useKeptUsers, useStaffUsers, useTrainersWith } from "./users/store.ts";

export { default as ManualAttendanceDialog } from "./checkIn/ManualAttendanceDialog.tsx";
export { membershipMetrics } from "./list/store.ts";

export { AttendanceHistory } from "./AttendanceHistory.tsx";
export { formatDuration } from "./lengths.ts";
export { membershipVisits, memberVisits } from "./store.ts";

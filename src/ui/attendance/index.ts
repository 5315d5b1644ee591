export { AttendanceHistory } from "./AttendanceHistory.tsx";
export { formatDuration } from "./lengths.ts";
export { dayAttendance, membershipVisits, memberVisits } from "./store.ts";

export * from "./progress.ts";
export { getAssignedMembers, getMember, getMemberNumber, getMemberRows } from "./reads.ts";
export * from "./writes.ts";

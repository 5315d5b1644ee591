export * from "./drafts.ts";
export * from "./reads.ts";
export * from "./statements.ts";
export * from "./writes.ts";

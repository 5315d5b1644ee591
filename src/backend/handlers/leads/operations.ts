export * from "./notes.ts";
export * from "./records.ts";

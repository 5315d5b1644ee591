export * from "./figures.ts";
export * from "./notes.ts";
export * from "./records.ts";

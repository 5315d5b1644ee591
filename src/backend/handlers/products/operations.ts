export * from "./figures.ts";
export * from "./records.ts";

export * from "./gst/registers.ts";
export * from "./gst/sections.ts";
export * from "./gst/summaries.ts";
export * from "./items.ts";
export * from "./parties.ts";
export * from "./stock.ts";
export * from "./transactions.ts";

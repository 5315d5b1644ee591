export * from "./blocks.ts";
export * from "./charts.ts";
export * from "./club.ts";
export * from "./overviews.ts";
export * from "./rankings.ts";

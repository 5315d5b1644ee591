export * from "./bookkeeping.ts";
export * from "./catalogue.ts";
export * from "./members.ts";
export * from "./parties.ts";
export * from "./subscriptions.ts";
export * from "./vouchers.ts";

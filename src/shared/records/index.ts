// Rows as the database holds them. A column that the program always fills is typed without null.

export type * from "./attendance.ts";
export type * from "./bookkeeping.ts";
export type * from "./catalogue.ts";
export type * from "./club.ts";
export type * from "./columns.ts";
export type * from "./expenses.ts";
export type * from "./gstReturn.ts";
export type * from "./jobs.ts";
export type * from "./leads.ts";
export type * from "./members.ts";
export type * from "./membershipGraphs.ts";
export type * from "./membershipLists.ts";
export type * from "./parties.ts";
export type * from "./partyGraphs.ts";
export type * from "./productGraphs.ts";
export type * from "./voucherGraphs.ts";
export type * from "./voucherLists.ts";
export type * from "./voucherPayloads.ts";
export type * from "./vouchers.ts";

export * from "./billPayments.ts";
export * from "./checkPartyHasMemberPricing.ts";
export { getActiveMembership } from "./getActiveMembership.ts";
export * from "./lists.ts";
export * from "./reads.ts";
export * from "./sale.ts";
export * from "./states.ts";

export * from "./partyPayments.ts";
export { getPayment, getPaymentRows } from "./paymentList.ts";
export * from "./voucherPayments.ts";

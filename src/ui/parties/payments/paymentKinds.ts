/*
 * Holds the wording and the trade side of the two payment directions, and ties each direction to
 * its route.
 */
import { useMatch } from "react-router";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";

export const paymentKinds = {
  payment_in: {
    title: "Payment In",
    side: "sales",
    form: { title: "Record Payment In" },
    button: { label: "Create Payment In" },
  },
  payment_out: {
    title: "Payment Out",
    side: "purchase",
    form: { title: "Record Payment Out" },
    button: { label: "Create Payment Out" },
  },
} as const;

export const paymentListPath = (type: PaymentType) => `/voucher/${type}`;

/** The payment screens serve both directions; the route says which. */
export function useRoutePaymentType(): PaymentType {
  // The pattern also matches the bare path without a further segment; every other route counts as
  // payment_in.
  return useMatch("/voucher/payment_out/*") ? "payment_out" : "payment_in";
}

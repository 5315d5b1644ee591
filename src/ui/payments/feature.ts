/*
 * Declares what payments add to the application: their store slices, routes, menu entries and
 * create commands. Menu entries and commands lead to the paths that the routes define, so a
 * renamed path has to change in both places.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { editPaymentHistory, openVouchers, paymentList, shownPayment } from "./store.ts";

/**
 * Each type gets three routes: "payment_in" gives voucher/payment_in and the same with /create and
 * /edit. Both types load the same screens, on demand.
 */
const paymentRoutes = ["payment_in", "payment_out"].flatMap((type): FeatureRoute[] => [
  { path: `voucher/${type}`, right: "voucher", screen: () => import("./PaymentListPage.tsx") },
  { path: `voucher/${type}/create`, right: "voucher", screen: () => import("./PaymentCreatePage.tsx") },
  { path: `voucher/${type}/edit`, right: "voucher", screen: () => import("./PaymentEditPage.tsx") },
]);

export const payments: Feature = {
  slices: [paymentList, shownPayment, openVouchers, editPaymentHistory],
  routes: paymentRoutes,
  menu: [
    { group: "Sales", order: 20, label: "Payment In", to: "/voucher/payment_in" },
    { group: "Purchases", order: 30, label: "Payment Out", to: "/voucher/payment_out" },
  ],
  commands: [
    {
      to: "/voucher/payment_in/create",
      quickAdd: { section: "Sales", order: 20, label: "Create Payment In" },
      shortcut: { keys: "alt+I", legend: { order: 30, label: "Payment In" } },
    },
    {
      to: "/voucher/payment_out/create",
      quickAdd: { section: "Purchase", order: 30, label: "Create Payment Out" },
      shortcut: { keys: "alt+O", legend: { order: 40, label: "Payment Out" } },
    },
  ],
};

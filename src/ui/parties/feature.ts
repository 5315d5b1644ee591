import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import {
  collectAndPayChart,
  lastOrder,
  partyItems,
  partyLedger,
  partyProfileInfo,
  partySalesTotal,
  partyTransaction,
} from "./details/figures.ts";
import { rewardNotes } from "./details/rewards.ts";
import { partyList, partyMetrics, shownParty } from "./directory/store.ts";
import { messageHistory, partyEditHistory, partyNotes } from "./history/store.ts";
import { editPaymentHistory, openVouchers, paymentList, paymentMetrics, shownPayment } from "./payments/store.ts";
import { statementVouchers } from "./statements/store.ts";

const partyRoutes = ["allparties", "customer", "supplier"].flatMap((list): FeatureRoute[] => [
  { path: `parties/${list}`, right: "parties", screen: () => import("./directory/PartyListPage.tsx") },
  { path: `parties/${list}/create`, right: "parties", screen: () => import("./editor/PartyDialogPage.tsx") },
  { path: `parties/${list}/edit/:partyId`, right: "parties", screen: () => import("./editor/PartyDialogPage.tsx") },
  { path: `parties/${list}/view/:partyId`, right: "parties", screen: () => import("./details/PartyViewPage.tsx") },
]);

const paymentRoutes = ["payment_in", "payment_out"].flatMap((type): FeatureRoute[] => [
  { path: `voucher/${type}`, right: "voucher", screen: () => import("./payments/PaymentListPage.tsx") },
  { path: `voucher/${type}/create`, right: "voucher", screen: () => import("./payments/PaymentCreatePage.tsx") },
  { path: `voucher/${type}/edit`, right: "voucher", screen: () => import("./payments/PaymentEditPage.tsx") },
]);

const statementRoutes: FeatureRoute[] = [
  {
    path: "voucher/generate_statement",
    right: "voucher",
    screen: () => import("./statements/GenerateStatementPage.tsx"),
  },
  {
    path: "voucher/statement_preview",
    right: "voucher",
    screen: () => import("./statements/StatementPreviewPage.tsx"),
  },
];

export const parties: Feature = {
  slices: [
    ...[partyList, partyMetrics, shownParty, partyProfileInfo, partySalesTotal, collectAndPayChart, lastOrder],
    ...[partyTransaction, partyLedger, partyItems, partyEditHistory, rewardNotes, messageHistory, partyNotes],
    ...[paymentList, paymentMetrics, shownPayment, openVouchers, editPaymentHistory, statementVouchers],
  ],
  routes: [...partyRoutes, ...paymentRoutes, ...statementRoutes],
  menu: [
    { group: "Parties", order: 10, label: "Customers", to: "/parties/customer" },
    { group: "Parties", order: 20, label: "Suppliers", to: "/parties/supplier" },
    { group: "Sales", order: 20, label: "Payment In", to: "/voucher/payment_in" },
    { group: "Sales", order: 70, label: "Generate Statement", to: "/voucher/generate_statement" },
    { group: "Purchases", order: 30, label: "Payment Out", to: "/voucher/payment_out" },
  ],
  commands: [
    {
      right: "parties",
      dialog: () => import("./editor/QuickAddParty.tsx"),
      quickAdd: { section: "General", order: 10, label: "Create Party" },
      shortcut: { keys: "alt+Y", legend: { order: 80, label: "Party" } },
    },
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

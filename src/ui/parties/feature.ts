/*
 * Registers everything about parties with the application in one object: state slices, routes,
 * menu entries and a quick-add command. The screens and the dialog are given as functions that
 * import them, so their code is loaded only when such a function is called.
 */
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
import { partyAccount, partyChoices, partyList, partyMetrics, shownParty } from "./directory/store.ts";
import { messageHistory, partyEditHistory, partyNotes } from "./history/store.ts";
import { statementVouchers } from "./statements/store.ts";

/**
 * Each of the three lists gets the same four routes, twelve in all. Create and edit share one
 * page, which tells them apart by whether `partyId` is in the path, so that parameter's name has
 * to match there.
 */
const partyRoutes = ["allparties", "customer", "supplier"].flatMap((list): FeatureRoute[] => [
  { path: `parties/${list}`, right: "parties", screen: () => import("./directory/PartyListPage.tsx") },
  { path: `parties/${list}/create`, right: "parties", screen: () => import("./editor/PartyDialogPage.tsx") },
  { path: `parties/${list}/edit/:partyId`, right: "parties", screen: () => import("./editor/PartyDialogPage.tsx") },
  { path: `parties/${list}/view/:partyId`, right: "parties", screen: () => import("./details/PartyViewPage.tsx") },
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

/**
 * The menu targets repeat the route paths with a slash in front, so a renamed path has to be
 * changed in both places.
 */
export const parties: Feature = {
  slices: [
    partyList,
    partyChoices,
    partyAccount,
    partyMetrics,
    shownParty,
    partyProfileInfo,
    partySalesTotal,
    collectAndPayChart,
    lastOrder,
    partyTransaction,
    partyLedger,
    partyItems,
    partyEditHistory,
    rewardNotes,
    messageHistory,
    partyNotes,
    statementVouchers,
  ],
  routes: [...partyRoutes, ...statementRoutes],
  menu: [
    { group: "Parties", order: 10, label: "Customers", to: "/parties/customer" },
    { group: "Parties", order: 20, label: "Suppliers", to: "/parties/supplier" },
    { group: "Sales", order: 70, label: "Generate Statement", to: "/voucher/generate_statement" },
  ],
  commands: [
    {
      right: "parties",
      // Serves both the quick-add entry and the shortcut.
      dialog: () => import("./editor/QuickAddParty.tsx"),
      quickAdd: { section: "General", order: 10, label: "Create Party" },
      shortcut: { keys: "alt+Y", legend: { order: 80, label: "Party" } },
    },
  ],
};

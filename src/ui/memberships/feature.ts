/*
 * Declares what the memberships area adds to the app: its store slices, its routes with the right
 * they need, a quick-add command and its menu entries. It is plain data apart from a small builder
 * that turns a screen and some path endings into routes. Screens and the dialog are given as
 * functions around import(), so their modules load when called and not with this one.
 */
import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { billList } from "./bills/store.ts";
import { membershipCard } from "./cards/store.ts";
import { memberPresence } from "./checkIn/store.ts";
import { memberMemberships, membershipList, membershipMetrics, shownMembership } from "./list/store.ts";
import { memberProgress } from "./members/progress/store.ts";
import { assignedMembers, memberList, memberPlans, shownMember } from "./members/store.ts";
import { membershipCounts } from "./packages/store.ts";

/**
 * Works in two steps: the prefix first, then a screen with any number of endings.
 * routesUnder("member")(screen, "createMember", "editMember/:id") gives two routes to the same
 * screen, member/createMember and member/editMember/:id. Each route built here needs the
 * "subscription" right, whatever its prefix.
 */
const routesUnder =
  (prefix: string) =>
  (screen: FeatureRoute["screen"], ...paths: string[]) =>
    paths.map((path): FeatureRoute => ({ path: `${prefix}/${path}`, right: "subscription", screen }));

const routesTo = routesUnder("subscription");
/**
 * The separate prefixes let both areas have an "index" without a clash.
 */
const memberRoutesTo = routesUnder("member");

/**
 * Menu targets repeat the route paths as plain text with a leading slash, and the list and detail
 * screens navigate by such text too, so renaming a path means changing all of these. The flatMap
 * over three kinds gives six paths to one form, such as packages/create_plan and
 * packages/edit_plan/:id.
 */
export const memberships: Feature = {
  slices: [
    membershipCounts,
    membershipList,
    membershipMetrics,
    shownMembership,
    membershipCard,
    billList,
    memberList,
    assignedMembers,
    shownMember,
    memberPlans,
    memberMemberships,
    memberProgress,
    memberPresence,
  ],
  routes: [
    ...routesTo(() => import("./packages/PackageDetailPage.tsx"), "packages/:id?"),
    ...routesTo(
      () => import("./packages/ItemFormPage.tsx"),
      ...["plan", "addon", "setupFees"].flatMap((kind) => [`packages/create_${kind}`, `packages/edit_${kind}/:id`]),
    ),
    ...routesTo(() => import("./sale/CreateMembershipPage.tsx"), "createSubscription"),
    ...routesTo(() => import("./sale/EditMembershipPage.tsx"), "editSubscription/:id"),
    ...routesTo(() => import("./list/MembershipListPage.tsx"), "index"),
    ...routesTo(() => import("./list/SubscriptionOverviewPage.tsx"), "overview"),
    ...routesTo(() => import("./details/SubscriptionDetailPage.tsx"), "subscriptionDetail/:id"),
    ...routesTo(() => import("./bills/SubscriptionInvoicesPage.tsx"), "invoices"),
    ...routesTo(() => import("./bills/SubscriptionInvoiceViewPage.tsx"), "allInvoices/:id"),
    ...routesTo(() => import("./bills/SubscriptionInvoiceHistoryPage.tsx"), "invoiceHistory/:id"),
    ...memberRoutesTo(() => import("./members/MemberListPage.tsx"), "index"),
    ...memberRoutesTo(() => import("./members/form/MemberDialogPage.tsx"), "createMember", "editMember/:id"),
    ...memberRoutesTo(() => import("./members/MemberTrainingPlanForm.tsx"), "trainingPlans"),
    { path: "assignedmembers/index", right: "subscription", screen: () => import("./members/AssignedMembersPage.tsx") },
  ],
  commands: [
    {
      quickAdd: { section: "Subscription", order: 200, label: "Manual Attendance" },
      right: "subscription",
      dialog: () => import("./checkIn/ManualAttendanceDialog.tsx"),
    },
  ],
  menu: [
    {
      group: "Subscriptions",
      order: 10,
      label: "Packages",
      to: "/subscription/packages",
      covers: ["/subscription/packages/*"],
    },
    {
      group: "Subscriptions",
      order: 20,
      label: "Memberships",
      to: "/subscription/index",
      covers: ["/subscription/subscriptionDetail/*"],
    },
    {
      group: "Subscriptions",
      order: 30,
      label: "Invoices",
      to: "/subscription/invoices",
      covers: ["/subscription/allInvoices/*", "/subscription/invoiceHistory/*"],
    },
    { group: "Subscriptions", order: 40, label: "Member", to: "/member/index" },
    {
      group: "Subscriptions",
      order: 50,
      label: "Assigned Members",
      to: "/assignedmembers/index",
      edition: "vestramolin",
    },
  ],
};

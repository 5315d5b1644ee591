import type { Feature, FeatureRoute } from "#ui/core/routing/feature.ts";
import { shownMembership } from "./list/store.ts";
import { memberList, memberPlans, shownMember } from "./members/store.ts";
import { membershipCounts } from "./packages/store.ts";

const routesTo = (screen: FeatureRoute["screen"], ...paths: string[]) =>
  paths.map((path): FeatureRoute => ({ path: `subscription/${path}`, right: "subscription", screen }));

export const memberships: Feature = {
  slices: [membershipCounts, shownMembership, memberList, shownMember, memberPlans],
  routes: [
    ...routesTo(() => import("./packages/PackageDetailPage.tsx"), "packages/:id?"),
    ...routesTo(
      () => import("./packages/ItemFormPage.tsx"),
      ...["plan", "addon", "setupFees"].flatMap((kind) => [`packages/create_${kind}`, `packages/edit_${kind}/:id`]),
    ),
    ...routesTo(() => import("./sale/CreateMembershipPage.tsx"), "createSubscription"),
    ...routesTo(() => import("./sale/EditMembershipPage.tsx"), "editSubscription/:id"),
  ],
  menu: [
    {
      group: "Subscriptions",
      order: 10,
      label: "Packages",
      to: "/subscription/packages",
      covers: ["/subscription/packages/*"],
    },
  ],
};

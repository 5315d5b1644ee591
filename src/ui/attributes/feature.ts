/*
 * Registers the attribute settings: the kept list, a page for owners only and its menu entry.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { useKeptFresh } from "#ui/core/store/keptList.ts";
import { attributes } from "./store.ts";

export const customAttributes: Feature = {
  slices: [attributes],
  routes: [
    {
      path: "setting/custom-attributes",
      right: "setting",
      ownerOnly: true,
      screen: () => import("./CustomAttributesPage.tsx"),
    },
  ],
  menu: [{ group: "Settings", order: 40, label: "Custom Attributes", to: "/setting/custom-attributes" }],
  // Draws nothing; it is a component so that the hook can run for as long as it is mounted.
  Resident() {
    useKeptFresh(attributes);
    return null;
  },
};

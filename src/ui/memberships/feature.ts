import type { Feature } from "#ui/core/routing/feature.ts";

export const memberships: Feature = {
  slices: [],
  routes: [],
  menu: [],
};

import type { Feature } from "#ui/core/routing/feature.ts";
import { entryCommands, entryRoutes } from "./entry/routes.ts";
import { editedVoucher, memberPricing, storedVoucher } from "./sale/queries.ts";

export const vouchers: Feature = {
  slices: [storedVoucher, editedVoucher, memberPricing],
  routes: [...entryRoutes],
  commands: entryCommands,
};

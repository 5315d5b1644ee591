/*
 * Declares the invoices feature, whose one slice is `layoutChoice`.
 */
import type { Feature } from "#ui/core/routing/feature.ts";
import { layoutChoice } from "./sheets/layoutChoice.ts";

export const invoices: Feature = {
  slices: [layoutChoice],
};

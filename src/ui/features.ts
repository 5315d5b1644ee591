import type { Feature } from "./core/routing/feature.ts";

/** The whole application. A new feature adds one line here and touches nothing else. */
export const features: Feature[] = [];

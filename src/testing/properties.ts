import * as fc from "fast-check";

/**
 * How a property is checked: on the same cases in every run, so that a failure comes from a change and not from luck.
 * `PROPERTY_SEED=7 PROPERTY_RUNS=500 npx vitest run identities` tries others.
 */
export const cases = (count: number) => ({
  seed: Number(process.env.PROPERTY_SEED ?? 20_261),
  numRuns: Number(process.env.PROPERTY_RUNS ?? count),
});

/** Any amount in whole paise up to so many rupees. */
export const rupeesUpTo = (most: number, leastPaise = 0) =>
  fc.integer({ min: leastPaise, max: most * 100 }).map((paise) => paise / 100);

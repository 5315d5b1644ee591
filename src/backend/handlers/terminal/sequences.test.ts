/*
 * Checks that `updateResources` applies both lists of counters or neither, by reading back the
 * counters that are not zero.
 */
import { expect, test } from "vitest";
import { createTestBackend } from "#testing/backend.ts";

test("counters are set together or not at all", async () => {
  const { api } = await createTestBackend();
  const resourceSequence = [
    { resource_name: "party", sequence: 4 },
    { resource_name: "unknown", sequence: 1 },
  ];
  const usedCounters = async () =>
    Object.values((await api.getResources()) ?? {})
      .flat()
      .filter((row) => row.sequence !== 0);

  // Only the second list is invalid, yet the valid "party" counter in the first must stay at zero
  // too.
  const invalid = [{ resource_name: "quote", sequence: Number.NaN }];
  expect(await api.updateResources({ resourceSequence, documentSequence: invalid })).toMatchObject({ success: false });
  expect(await usedCounters()).toEqual([]);

  const documentSequence = [{ resource_name: "quote", sequence: 12 }];
  expect(await api.updateResources({ resourceSequence, documentSequence })).toMatchObject({ success: true });
  // "unknown" has no row to update, so it is passed over without an error.
  expect(await usedCounters()).toMatchObject([resourceSequence[0], documentSequence[0]]);
});

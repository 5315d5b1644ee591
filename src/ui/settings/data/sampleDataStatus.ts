/*
 * Asks the server whether the current tenant has sample data installed, and keeps the answer as a
 * query slice.
 */
import { selectTenantId } from "#ui/core/session/selectors.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export const sampleDataStatus = querySlice(
  "sampleDataStatus",
  "sampleData/status",
  async (_: undefined, { server, getState }) => {
    const params = { tenant_id: selectTenantId(getState()) };
    const answer = await server.get<{ success: boolean; is_sample_data_installed: boolean }>("sample-data/status", {
      params,
    });
    // An answer without `success` counts as not installed.
    return answer.success && answer.is_sample_data_installed;
  },
  { watches: [] },
);

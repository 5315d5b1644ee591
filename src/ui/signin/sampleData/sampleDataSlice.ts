/*
 * Asks the server to install or delete sample records and keeps the progress of an installation in
 * the store. The three outcomes of the install action drive the slice: pending puts progress at
 * 10, fulfilled at 100, rejected back at 0 with an error. A deletion leaves the slice alone, so
 * its outcome travels only in the action's own result.
 */
import { createSlice } from "@reduxjs/toolkit";
import { syncResourceTypes } from "#shared/sync/syncResources.ts";
import { SERVER_TERMINAL } from "#shared/sync/terminals.ts";
import { api } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { selectorOf } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";

interface Answer {
  success?: boolean;
  message?: string;
}

/** The server makes the records; they arrive here with the next pull. Resolves with the text to show. */
export const installSampleData = asyncAction("sampleData/install", async (_: undefined, { server }) => {
  const answer = await server.post<Answer>(
    "sample-data/install",
    {},
    { headers: { "X-Terminal-Number": SERVER_TERMINAL } },
  );
  // Only an explicit `false` counts as a refusal here; an answer without `success` passes as done.
  // The deletion below is stricter and takes a missing flag for a failure.
  if (answer.success === false) throw new Error(answer.message || "Something went wrong");
  return answer.message || translate("Installation completed!");
});

/** Removes the sample records on the server and then here. Resolves with the text to show. */
export const deleteSampleData = asyncAction(
  "sampleData/delete",
  async (_: undefined, { server }) => {
    const answer = await server.delete<Answer>("sample-data/delete");
    if (!answer.success) throw new Error(answer.message || "Failed to delete sample data");
    // Runs only once the server has agreed, so a refusal there leaves the local records in place.
    const local = await api.deleteLocalSampleData();
    if (!local.success) throw new Error(local.error || "Failed to delete sample data");
    return answer.message || translate("Sample data deleted!");
  },
  { changes: syncResourceTypes },
);

const initialState = { progress: 0, message: "", error: null as string | null };

/** What the progress screen shows of an installation. */
export const sampleDataSlice = createSlice({
  name: "sampleData",
  initialState,
  reducers: {},
  // Each case returns a complete state instead of patching the old one, so a retry clears the
  // error of the attempt before it.
  extraReducers: (builder) =>
    builder
      .addCase(installSampleData.pending, () => ({ progress: 10, message: "Starting installation...", error: null }))
      .addCase(installSampleData.fulfilled, (_, { payload }) => ({ progress: 100, message: payload, error: null }))
      .addCase(installSampleData.rejected, (_, { error }) => ({
        progress: 0,
        message: "Installation failed",
        error: error.message || "Something went wrong",
      })),
});

export const selectSampleData = selectorOf(sampleDataSlice);

/*
 * Reads maintenance windows from the server and creates, updates and deletes them there. The query
 * fetches the full list, without regard to a block. It watches the same kinds of record that the
 * three actions name as changed, which ties a change made here to a reload of the list.
 */
import type { MaintenanceWindow } from "#shared/records/bookings.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { setupKinds } from "../requests.ts";

type WindowFields = Pick<MaintenanceWindow, "block_id" | "start_date" | "end_date" | "notes">;

/**
 * Shared by the query and by the update, which needs the current state of a window before it
 * writes.
 */
const readWindows = async (server: ServerClient) =>
  (await server.get<{ maintenances: MaintenanceWindow[] }>("maintenances/")).maintenances;

export const maintenance = querySlice(
  "maintenance",
  "maintenance/fetchMaintenance",
  (_, { server }) => readWindows(server),
  { logAs: "Error while fetching Maintenances", watches: setupKinds },
);

export const createMaintenance = asyncAction(
  "maintenance/createMaintenance",
  async (fields: WindowFields, { server }) => {
    // Awaited ahead of the request, so nothing is sent if this check rejects.
    await requireOnline();
    await server.create("maintenances/", fields);
  },
  { logAs: "Error while creating maintenance", changes: setupKinds },
);

export const updateMaintenance = asyncAction(
  "maintenance/updateMaintenance",
  async ({ id, changes }: { id: number; changes: Partial<WindowFields> }, { server }) => {
    await requireOnline();
    // The put carries all four fields, so the stored window is read afresh and the changes are
    // laid over it. If only end_date was edited, the start, notes and block come from the server
    // as they are now, not as they were when the dialog opened. Computed fields such as
    // slots_affected are left out.
    const { block_id, start_date, end_date, notes } = storedIn(await readWindows(server), id);
    await server.put(`maintenances/${id}`, { block_id, start_date, end_date, notes, ...changes });
  },
  { logAs: "Error while updating maintenance", changes: setupKinds },
);

export const deleteMaintenance = asyncAction(
  "maintenance/delete",
  (id: number, { server }) => server.delete(`maintenances/${id}`),
  { logAs: "Error while deleting maintenance", changes: setupKinds },
);

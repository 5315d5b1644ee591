import type { MaintenanceWindow } from "#shared/records/bookings.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { requireServer, setupKinds } from "../requests.ts";

type WindowFields = Pick<MaintenanceWindow, "block_id" | "start_date" | "end_date" | "notes">;

export const maintenance = querySlice(
  "maintenance",
  "maintenance/fetchMaintenance",
  async (_, { server }) => (await server.get<{ maintenances: MaintenanceWindow[] }>("maintenances/")).maintenances,
  { logAs: "Error while fetching Maintenances", watches: setupKinds },
);

export const createMaintenance = asyncAction(
  "maintenance/createMaintenance",
  async (fields: WindowFields, { server }) => {
    await requireServer();
    await server.create("maintenances/", fields);
  },
  { logAs: "Error while creating maintenance", changes: setupKinds },
);

export const updateMaintenance = asyncAction(
  "maintenance/updateMaintenance",
  async ({ id, ...fields }: WindowFields & { id: number }, { server }) => {
    await requireServer();
    await server.put(`maintenances/${id}`, fields);
  },
  { logAs: "Error while updating maintenance", changes: setupKinds },
);

export const deleteMaintenance = asyncAction(
  "maintenance/delete",
  (id: number, { server }) => server.delete(`maintenances/${id}`),
  { logAs: "Error while deleting maintenance", changes: setupKinds },
);

import type { RoleId, StaffUser } from "#shared/records/staff.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectTenantId, selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { keptList, useKeptFresh } from "#ui/core/store/keptList.ts";
import { querySlice, useQuery } from "#ui/core/store/querySlice.ts";

function readUsers(path: string, { server, getState }: ActionTools) {
  const headers = { currentUserId: selectUserId(getState()) ?? "" };
  return server.get<StaffUser[]>(`tenant-users/${path}`, { headers });
}

const reading = { failure: "Error while fetching users. Please try again later.", watches: [] };

export const staffUsers = querySlice<StaffUser[]>(
  "inviteUser",
  "inviteUser/fetchInviteUser",
  async (_, tools) => {
    await requireOnline();
    return readUsers("all", tools);
  },
  reading,
);

export const allUsers = querySlice<StaffUser[]>(
  "allUsers",
  "inviteUser/fetchAllUsers",
  (_, tools) => readUsers("tenant-all-users", tools),
  reading,
);

/** Kept, so that records name their people without the server too. */
export const userDetails = keptList("allUsersDetailsList", "inviteUser/fetchAllUsersDetails", (tools) =>
  readUsers("all-users-details", tools),
);

/** Kept, so that a member can be given a trainer without the server too. */
export const trainers = keptList("trainersList", "inviteUser/fetchInviteTrainer", (tools) =>
  readUsers("all-trainers-details", tools),
);

export const useStaffUsers = () => useQuery(staffUsers);
export const useAllUsers = () => useQuery(allUsers);

function useKept(list: typeof trainers): readonly StaffUser[] {
  useKeptFresh(list);
  return useAppSelector(list.select);
}

/** Every user, also one who was deactivated or deleted, as last heard from the server. */
export const useKeptUsers = () => useKept(userDetails);

/** The active users, as last heard from the server. */
const useTrainers = () => useKept(trainers);

/** Who can be given to a member as their trainer, and the one whom they have, even if that one has left. */
export function useTrainersWith(assigned: number | null | undefined): readonly StaffUser[] {
  const active = useTrainers();
  const former = useKeptUsers().filter(({ zentrova_id }) => zentrova_id === assigned);
  return active.some(({ zentrova_id }) => zentrova_id === assigned) ? active : [...active, ...former];
}

/** A change of the users. It has ended only when the lists have been read again. */
function change<Arg>(type: string, logAs: string, send: (arg: Arg, tools: ActionTools) => Promise<unknown>) {
  return asyncAction(
    type,
    async (arg: Arg, tools) => {
      await send(arg, tools);
      const { dispatch } = tools;
      await Promise.all([
        dispatch(staffUsers.fetch()),
        dispatch(allUsers.fetch()),
        dispatch(userDetails.fetch()),
        dispatch(trainers.fetch()),
      ]);
    },
    { logAs },
  );
}

type Placement = Pick<StaffUser, "name" | "reports_to"> & { role_id: RoleId };

/** What an edit may change of a user. */
export const placementOf = ({ name, role_id, reports_to, is_active }: StaffUser) => ({
  name,
  role_id,
  reports_to,
  is_active,
});

export const createInviteUser = change(
  "inviteUser/createInviteUser",
  "Error while inviting user",
  (invitation: Placement & Pick<StaffUser, "phone">, { server, getState }) =>
    server.create("tenants/invite-user", { ...invitation, tenant_id: selectTenantId(getState()), app_flavor: flavor }),
);

export const updateInviteUser = change(
  "inviteUser/updateInviteUser",
  "Error while updating Invite user",
  async ({ id, changes }: { id: number; changes: Partial<ReturnType<typeof placementOf>> }, tools) => {
    const stored = storedIn(await readUsers("all", tools), id);
    await tools.server.put(`tenant-users/${id}`, { ...placementOf(stored), ...changes });
  },
);

export const deleteInviteUser = change(
  "inviteUser/delete",
  "Error while deleting Invite user",
  (id: number, { server }) => server.delete(`tenant-users/${id}`),
);

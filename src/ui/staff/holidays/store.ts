/*
 * Reads the holidays from the server and changes them there. The three changes share one wrapper,
 * which makes sure of a connection, sends the change and then loads the list again, so components
 * see the result through the query.
 */
import type { Holiday } from "#shared/records/staff.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice, useQuery } from "#ui/core/store/querySlice.ts";

const readHolidays = async (server: ServerClient) => (await server.get<{ data: Holiday[] }>("holiday/")).data;

/** Earliest first. */
export const holidays = querySlice<Holiday[]>(
  "holiday",
  "Holiday/fetchHolidays",
  async (_, { server }) => (await readHolidays(server)).toSorted((a, b) => a.date.localeCompare(b.date)),
  {
    logAs: "Error while fetching holidays",
    failure: "Error while fetching holidays. Please try again later",
    watches: [],
  },
);

export const useHolidays = () => useQuery(holidays);

/**
 * Builds an action around a single request. The order matters: the list is fetched only after the
 * request has succeeded, as a failed one throws before that line.
 */
function change<Arg>(type: string, logAs: string, send: (arg: Arg, server: ServerClient) => Promise<unknown>) {
  return asyncAction(
    type,
    async (arg: Arg, { server, dispatch }) => {
      await requireOnline();
      await send(arg, server);
      await dispatch(holidays.fetch());
    },
    { logAs },
  );
}

export const createHoliday = change(
  "Holiday/createHoliday",
  "Error while creating holiday",
  (holiday: Omit<Holiday, "id">, server) => server.create("holiday/", holiday),
);

export const updateHoliday = change(
  "Holiday/updateHoliday",
  "Error while updating holiday",
  async ({ id, changes }: { id: number; changes: Partial<Holiday> }, server) => {
    // The request carries both name and date, so the fields that were not edited are read from the
    // server just before. If only the name was changed, the date sent is the one stored now and
    // not the one the form was opened with.
    const { name, date } = storedIn(await readHolidays(server), id);
    await server.put(`holiday/${id}`, { name, date, ...changes });
  },
);

export const deleteHoliday = change("Holiday/deleteHoliday", "Error while deleting holiday", (id: number, server) =>
  server.delete(`holiday/${id}`),
);

/*
 * Reads, creates, edits and deletes slots on the server. The reading is shared: the slots query
 * uses readSlots for the screen, createSlots uses it to find the slots that exist already, and
 * editSlot to complete its changes to a whole record. Creating and editing both wait for
 * requireOnline before they read or send.
 */
import { useForceUpdate } from "@mantine/hooks";
import { includesSlot } from "#shared/bookings/schedule.ts";
import type { Slot } from "#shared/records/bookings.ts";
import { to12HourTime } from "#shared/time/clockTime.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { useEvery } from "#ui/core/kit/useEvery.ts";
import { withLists } from "#ui/core/server/answers.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { type Query, querySlice, useQuery } from "#ui/core/store/querySlice.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { bookingKinds, setupKinds } from "../requests.ts";

/** Times are on the 12-hour clock: "05:00 PM". */
export interface SlotFields {
  block_id: number;
  start_time: string;
  end_time: string;
  /**
   * Set by slotFields to the number of seats in the block, or to 1 for a block without seats.
   */
  capacity: number;
  is_flexible: boolean;
}

type SlotAnswer = Omit<Slot, "block"> & { block?: Partial<Slot["block"]> | null };

/**
 * Gives each slot a block to read from: the slot's own block_id and an empty name stand in, and
 * whatever the server did send is spread over them. Spreading null or undefined adds nothing.
 */
async function readSlots(server: ServerClient, day: string | null): Promise<Slot[]> {
  const { slots } = await server.get<{ slots: SlotAnswer[] }>("slots", { params: day ? { day } : { light: 1 } });
  return slots.map((slot) => ({
    ...withLists(slot, "reservations", "multi_slot_reservation"),
    // Another server may leave the block out.
    block: withLists({ id: slot.block_id, name: "", maintenances: [], ...slot.block }, "maintenances"),
  }));
}

export const slots = querySlice(
  "slots",
  "block/fetchSlots",
  (day: string | null, { server }) => readSlots(server, day),
  {
    logAs: "Error while fetching Slots",
    failure: "Error while fetching slots. Please try again later",
    watches: [...setupKinds, ...bookingKinds],
  },
);

/**
 * Every slot of every block, with its reservations of one day; with none for null. Draws the screen again every minute,
 * as slots begin and end.
 */
export function useSlots(day: string | null): Query<Slot[]> {
  useEvery(60_000, true, useForceUpdate());
  return useQuery(slots, day);
}

/** One after another. The first failure ends the run; the slots made before it stay, and the next run leaves them out. */
export const createSlots = asyncAction(
  "slot/createSlot",
  async (wanted: SlotFields[], { server, dispatch }) => {
    // Stands outside the try, so a rejection here announces no change.
    await requireOnline();
    try {
      // Read once, before the loop, and not updated by the posts, so the wanted slots must differ
      // from one another.
      const slots = await readSlots(server, null);
      for (const slot of wanted) {
        // Only slots of the same block count, as another block may have a slot at the same time.
        const present = slots.filter(({ block_id }) => block_id === slot.block_id);
        if (!includesSlot(present, slot)) await server.post("slots", slot);
      }
    } finally {
      // Runs after a failure too: if the third post fails, two slots are already made, and the
      // queries that watch setupKinds have to hear of them.
      dispatch(recordsChanged(setupKinds));
    }
  },
  { logAs: "Error while creating slot" },
);

export const editSlot = asyncAction(
  "slot/editSlot",
  async ({ id, changes }: { id: number; changes: Partial<SlotFields> }, { server }) => {
    await requireOnline();
    // The put carries the whole record, so the stored slot is read afresh and brought into the
    // form of SlotFields: 12-hour times, and true or false for the stored 1 or other value. The
    // changes are spread last and win over it.
    const { block_id, start_time, end_time, capacity, is_flexible } = storedIn(await readSlots(server, null), id);
    const times = { start_time: to12HourTime(start_time), end_time: to12HourTime(end_time) };
    const stored = { block_id, ...times, capacity, is_flexible: is_flexible === 1 };
    await server.put(`slots/${id}`, { ...stored, ...changes });
  },
  { logAs: "Error while updating slot", changes: setupKinds },
);

export const deleteSlot = asyncAction("slot/delete", (id: number, { server }) => server.delete(`slots/${id}`), {
  logAs: "Error while deleting slot",
  changes: setupKinds,
});

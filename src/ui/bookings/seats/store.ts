/*
 * Reads, creates and deletes the seats of one block through the block-seat routes of the server.
 * Creating and deleting name setupKinds as what they change, and the blockSeats query watches the
 * same kinds.
 */
import type { BlockSeat } from "#shared/records/bookings.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { setupKinds } from "../requests.ts";
import type { GridFields } from "./grid.ts";

/**
 * The answer carries the list of seats under the key "block".
 */
export const blockSeats = querySlice(
  "blockSeats",
  "blockSeat/fetchBlockSeat",
  async (blockId: number, { server }) => (await server.get<{ block: BlockSeat[] }>(`block-seat/${blockId}`)).block,
  { logAs: "Error while fetching Block seats", watches: setupKinds },
);

export const createBlockSeats = asyncAction(
  "blockSeat/createBlockSeat",
  async (grid: GridFields & { block_id: number }, { server }) => {
    // Awaited before the post, so a rejection here means that nothing was sent.
    await requireOnline();
    await server.post("block-seat/", grid);
  },
  { logAs: "Error while creating block seats", changes: setupKinds },
);

export const deleteBlockSeats = asyncAction(
  "blockSeat/deleteBlockSeat",
  (blockId: number, { server }) => server.delete(`block-seat/${blockId}`),
  { logAs: "Error while deleting block seat", changes: setupKinds },
);

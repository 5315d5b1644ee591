/*
 * Loads the blocks for the screens and creates, edits and deletes them on the server. Loading
 * fills the gaps of a sparse answer, so that the rest of the program can rely on complete slots.
 * The three actions declare the same kinds as changed that the query watches, which ties a write
 * to the list it affects. Editing starts from a fresh read, so it needs the server twice.
 */
import type { Block, BlockSlot } from "#shared/records/bookings.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { withLists } from "#ui/core/server/answers.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { setupKinds } from "../requests.ts";
import { holdsSlot } from "../reservations/rows.ts";
import { readReservations } from "../reservations/store.ts";
import { type BlockFields, blockFormOf, buildBlockPayload } from "./blockForm.ts";

/**
 * A slot as it may arrive, with its product and reservation flag possibly absent; both are filled
 * in before a Block leaves this module.
 */
type SlotAnswer = Omit<BlockSlot, "product" | "has_reservations"> & {
  product?: BlockSlot["product"] | null;
  has_reservations?: boolean;
};

type BlockAnswer = Omit<Block, "block_slots"> & { block_slots: SlotAnswer[] };

/** Another server need not say what a slot sells for, nor whether it is reserved: its reservations tell that. */
async function readBlocks(server: ServerClient): Promise<Block[]> {
  const blocks = (await server.get<{ blocks: BlockAnswer[] }>("blocks/")).blocks.map((block) =>
    withLists(block, "block_seats", "block_slots", "price_rules", "maintenances"),
  );
  // One slot without the flag is enough to make this false and cause the reservations to be read.
  // With no blocks or no slots it is true, and that request is spared.
  const isTold = blocks.every(({ block_slots }) => block_slots.every((slot) => slot.has_reservations !== undefined));
  const reservations = isTold ? [] : await readReservations(server);
  // A false flag from the server is kept, since ?? replaces only null and undefined. A missing
  // product becomes one with id 0 and price 0, so readers need no null check.
  const completed = (slot: SlotAnswer): BlockSlot => ({
    ...slot,
    product: slot.product ?? { id: 0, sale_price: 0 },
    has_reservations: slot.has_reservations ?? reservations.some((reservation) => holdsSlot(reservation, slot.id)),
  });
  return blocks.map((block) => ({ ...block, block_slots: block.block_slots.map(completed) }));
}

/** Each with its seats, slots, price rules and maintenance windows. */
export const blocks = querySlice("blocks", "block/fetchBlocks", (_, { server }) => readBlocks(server), {
  logAs: "Error while fetching Blocks",
  watches: setupKinds,
});

export const createBlock = asyncAction(
  "block/createBlock",
  async (fields: BlockFields, { server, getState }) => {
    // Awaited first, so a rejection here means that nothing has been sent.
    await requireOnline();
    const body = { ...fields, created_by: selectUserId(getState()) };
    const { block, message } = await server.create<{ block?: Block; message?: string }>("blocks/", body);
    // A request can succeed and still bring no block. Throwing rejects the action, so the dialog's
    // unwrap throws instead of closing with undefined.
    if (!block) throw new Error(message ?? "Block creation failed. Please try again later");
    return block;
  },
  { logAs: "Error while creating block", changes: setupKinds },
);

export const editBlock = asyncAction(
  "block/editBlock",
  async ({ id, changes }: { id: number; changes: Partial<BlockFields> }, { server }) => {
    await requireOnline();
    // Reads the stored block again because the update sends a full set of fields. If someone else
    // has renamed the block while this user changed only its price, the new name survives, as the
    // changes are laid over the fresh values.
    const stored = storedIn(await readBlocks(server), id);
    const fields = buildBlockPayload(blockFormOf(stored));
    return (await server.put<{ block: Block }>(`blocks/${id}`, { ...fields, ...changes })).block;
  },
  { logAs: "Error while updating block", changes: setupKinds },
);

export const deleteBlock = asyncAction("block/delete", (id: number, { server }) => server.delete(`blocks/${id}`), {
  logAs: "Error while deleting block",
  changes: setupKinds,
});

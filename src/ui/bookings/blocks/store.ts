import type { Block, BlockRow } from "#shared/records/bookings.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { requireServer, setupKinds } from "../requests.ts";

export interface GridFields {
  num_rows: number;
  num_columns: number;
  seat_price: number;
}

export type BlockFields = Pick<BlockRow, "name" | "description" | "block_seat_type" | "tax_code" | "is_tax_included"> &
  (GridFields | { block_price: number; per_person_cost: number });

/** Each with its seats, slots, price rules and maintenance windows. */
export const blocks = querySlice(
  "blocks",
  "block/fetchBlocks",
  async (_, { server }) => (await server.get<{ blocks: Block[] }>("blocks/")).blocks,
  { logAs: "Error while fetching Blocks", watches: setupKinds },
);

export const createBlock = asyncAction(
  "block/createBlock",
  async (fields: BlockFields, { server, getState }) => {
    await requireServer();
    const body = { ...fields, created_by: selectUserId(getState()) };
    const { block, message } = await server.create<{ block?: Block; message?: string }>("blocks/", body);
    if (!block) throw new Error(message ?? "Block creation failed. Please try again later");
    return block;
  },
  { logAs: "Error while creating block", changes: setupKinds },
);

export const editBlock = asyncAction(
  "block/editBlock",
  async ({ id, fields }: { id: number; fields: BlockFields }, { server }) => {
    await requireServer();
    return (await server.put<{ block: Block }>(`blocks/${id}`, fields)).block;
  },
  { logAs: "Error while updating block", changes: setupKinds },
);

export const deleteBlock = asyncAction("block/delete", (id: number, { server }) => server.delete(`blocks/${id}`), {
  logAs: "Error while deleting block",
  changes: setupKinds,
});

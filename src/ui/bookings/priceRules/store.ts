/*
 * Reads the price rules of a block from the server and creates, updates, switches and deletes them
 * there. Each request path is built from the block id, so the actions on an existing rule need
 * both ids. The actions name as changed the same kinds of record the query watches, so a change
 * leads to a reload of the rules.
 */
import type { PriceRule } from "#shared/records/bookings.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { setupKinds } from "../requests.ts";

type RuleFields = Omit<PriceRule, "id">;

interface RuleOfBlock {
  blockId: number;
  id: number;
}

/**
 * Ends without a slash, so block 4 gives "blocks/4/price-rules". The read adds a slash, the create
 * uses the path as it is, and the others append to it.
 */
const pathOf = (blockId: number) => `blocks/${blockId}/price-rules`;

const readRules = async (blockId: number, server: ServerClient) =>
  (await server.get<{ block_price_rules: PriceRule[] }>(`${pathOf(blockId)}/`)).block_price_rules;

export const blockPriceRules = querySlice(
  "blockPriceRule",
  "BlockPriceRule/fetchPriceRule",
  (blockId: number, { server }) => readRules(blockId, server),
  { logAs: "Error while fetching block price rule", watches: setupKinds },
);

export const createPriceRule = asyncAction(
  "BlockPriceRule/createPriceRule",
  async ({ blockId, fields }: { blockId: number; fields: RuleFields }, { server }) => {
    // Comes before the create, so that a rejection here means nothing has been sent.
    await requireOnline();
    await server.create(pathOf(blockId), fields);
  },
  { logAs: "Error while creating block price rule", changes: setupKinds },
);

export const updatePriceRule = asyncAction(
  "BlockPriceRule/updatePriceRule",
  async ({ blockId, id, changes }: RuleOfBlock & { changes: Partial<RuleFields> }, { server }) => {
    await requireOnline();
    // The put sends a full rule, so the stored one is read first and the changes are spread last
    // to win. A stored price of 50 with label "A" and a change to 60 gives 60 and still "A". The
    // id is taken out of the body because it is already in the path.
    const { id: _, ...stored } = storedIn(await readRules(blockId, server), id);
    await server.put(`${pathOf(blockId)}/${id}`, { ...stored, ...changes });
  },
  { logAs: "Error while updating price rule", changes: setupKinds },
);

/**
 * Takes the wanted state and not a request to flip it, so sending it twice gives the same result.
 * The status has a path of its own, which spares reading the stored rule.
 */
export const togglePriceRule = asyncAction(
  "BlockPriceRule/togglePriceRule",
  ({ blockId, id, is_active }: RuleOfBlock & { is_active: boolean }, { server }) =>
    server.put(`${pathOf(blockId)}/status/${id}`, { is_active }),
  { logAs: "Error while toggle price rule status", changes: setupKinds },
);

export const deletePriceRule = asyncAction(
  "BlockPriceRule/deletePriceRule",
  ({ blockId, id }: RuleOfBlock, { server }) => server.delete(`${pathOf(blockId)}/${id}`),
  { logAs: "Error while deleting price rule", changes: setupKinds },
);

import type { PriceRule } from "#shared/records/bookings.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { requireServer, setupKinds } from "../requests.ts";

type RuleFields = Omit<PriceRule, "id">;

interface RuleOfBlock {
  blockId: number;
  id: number;
}

const pathOf = (blockId: number) => `blocks/${blockId}/price-rules`;

export const blockPriceRules = querySlice(
  "blockPriceRule",
  "BlockPriceRule/fetchPriceRule",
  async (blockId: number, { server }) =>
    (await server.get<{ block_price_rules: PriceRule[] }>(`${pathOf(blockId)}/`)).block_price_rules,
  { logAs: "Error while fetching block price rule", watches: setupKinds },
);

export const createPriceRule = asyncAction(
  "BlockPriceRule/createPriceRule",
  async ({ blockId, fields }: { blockId: number; fields: RuleFields }, { server }) => {
    await requireServer();
    await server.create(pathOf(blockId), fields);
  },
  { logAs: "Error while creating block price rule", changes: setupKinds },
);

export const updatePriceRule = asyncAction(
  "BlockPriceRule/updatePriceRule",
  async ({ blockId, id, fields }: RuleOfBlock & { fields: RuleFields }, { server }) => {
    await requireServer();
    await server.put(`${pathOf(blockId)}/${id}`, fields);
  },
  { logAs: "Error while updating price rule", changes: setupKinds },
);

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

/*
 * Reads combos from the server, keeps a list of them for billing, and saves changes. Both lists
 * are filled by the same page-by-page read, but live in separate slices. Sales figures come
 * through the bridge's `api` instead of the server client. An update reads the stored combo first
 * and sends it back with the form's edits merged in.
 */
import type { Combo, ComboFields } from "#shared/records/combos.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { type ActionTools, asyncAction } from "#ui/core/store/asyncAction.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { keptList, useKeptFresh } from "#ui/core/store/keptList.ts";
import { querySlice, useQuery } from "#ui/core/store/querySlice.ts";
import { type ComboFormValues, comboEditOf } from "./comboForm.ts";

const PATH = "catalog/combos";

async function readAllPages(server: ServerClient): Promise<Combo[]> {
  const list: Combo[] = [];
  // Pages start at 1 and are read one after another, as the total is known only from an answer.
  // With 45 combos in pages of 20, the list grows to 20, 40 and 45, and the third answer ends the
  // loop.
  for (let page = 1; ; page += 1) {
    const body = await server.get<{ data?: Combo[]; total?: number } | Combo[]>(PATH, { params: { page, search: "" } });
    // A bare array, or an answer without a total, leaves `total` at 0, so the first page is taken
    // as the whole list.
    const { data = [], total = 0 } = Array.isArray(body) ? { data: body } : body;
    list.push(...data);
    // The check for an empty page stops the loop when the total is higher than what the pages
    // deliver.
    if (data.length === 0 || list.length >= total) return list;
  }
}

export const combos = querySlice<Combo[]>("combos", "combos/fetchCombos", (_, { server }) => readAllPages(server), {
  logAs: "Unable to fetch combos",
  failure: "Error while fetching combos. Please try again later.",
  watches: [],
});

/** Every combo, read afresh when the screen opens. The last answer stays while the server is away. */
export const useCombos = () => useQuery(combos);

/** Kept, so that a bill can be made of combos with or without the server. */
export const offeredCombos = keptList("offeredCombos", "combos/fetchOffered", ({ server }) => readAllPages(server));

export function useOfferedCombos(): readonly Combo[] {
  useKeptFresh(offeredCombos);
  return useAppSelector(offeredCombos.select);
}

const readCombo = async (id: number, server: ServerClient) => (await server.get<{ data: Combo }>(`${PATH}/${id}`)).data;

export const comboById = querySlice(
  "comboById",
  "combos/fetchCombo",
  (id: number, { server }) => readCombo(id, server),
  { logAs: "Unable to fetch combo", failure: "Error while fetching combo. Please try again later.", watches: [] },
);

export const comboSales = querySlice(
  "comboSales",
  "combos/fetchSales",
  (combo: Pick<Combo, "code" | "name">) => dataOf(api.getComboSales(combo)),
  { watches: ["voucher", "party"] },
);

/**
 * `created_by` comes after the spread, so the current user's id wins over one in the fields. It is
 * sent on updates too.
 */
const bodyOf = (fields: ComboFields, { getState }: ActionTools) => ({
  ...fields,
  created_by: selectUserId(getState()),
});

export const createCombo = asyncAction(
  "combos/createCombo",
  (fields: ComboFields, tools) => tools.server.create(PATH, bodyOf(fields, tools)),
  { logAs: "Unable to create combo" },
);

export const updateCombo = asyncAction(
  "combos/updateCombo",
  async ({ id, opened, values }: { id: number; opened: ComboFormValues; values: ComboFormValues }, tools) => {
    // The read must come right before the put: the put sends a full set of fields, and a stale
    // copy would undo changes made since the form opened. If the read fails, nothing is written.
    const fields = comboEditOf(opened, values, await readCombo(id, tools.server));
    await tools.server.put(`${PATH}/${id}`, bodyOf(fields, tools));
  },
  { logAs: "Unable to update combo" },
);

export const deleteCombo = asyncAction(
  "combos/deleteCombo",
  async (id: number, { server, dispatch }) => {
    await server.delete(`${PATH}/${id}`);
    // The list is fetched again only after the server has accepted the deletion; a failed delete
    // throws before this and leaves the list as it was.
    await dispatch(combos.fetch());
  },
  { logAs: "Unable to delete combo" },
);

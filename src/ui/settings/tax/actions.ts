import type { TaxRow } from "#shared/records/index.ts";
import { cachedTaxList, readTaxes } from "#ui/catalogue/index.ts";
import { api } from "#ui/core/bridge.ts";
import { stillThere } from "#ui/core/kit/fields/edits.ts";
import { ServerError } from "#ui/core/server/apiRequest.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";

const pathOf = (code: string) => `taxes/${encodeURIComponent(code)}`;

export const createTax = cachedTaxList.change("tax/createTax", (tax: TaxRow, server) => server.create("taxes", tax));
export const editTax = cachedTaxList.change(
  "tax/editTax",
  async ({ code, changes }: { code: string; changes: Partial<Omit<TaxRow, "code">> }, server) => {
    const { label, rate, cess_rate } = stillThere((await readTaxes(server)).find((tax) => tax.code === code));
    await server.put(pathOf(code), { label, rate, cess_rate, ...changes });
  },
);
export const deleteTax = cachedTaxList.change("tax/deleteTax", (code: string, server) => server.delete(pathOf(code)));

/** The list goes out as it is on the server by now: a tax that was deleted elsewhere must not come back. */
export const updateTaxes = asyncAction(
  "setting/updateTaxes",
  async (_: undefined, { server, dispatch }) =>
    server.put("update-tax", await dispatch(cachedTaxList.fetch()).unwrap()),
  { logAs: "Error while updating tax" },
);

/** Only the server knows of combos, blocks and other terminals' products. One of another make may not have the answer. */
async function isUsedOnServer(code: string, server: ServerClient): Promise<boolean> {
  try {
    return (await server.get<{ isAssociated: boolean }>(`${pathOf(code)}/use`)).isAssociated;
  } catch (error) {
    if (error instanceof ServerError && error.status === 404) return false;
    throw error;
  }
}

/** Fails with `refusal` when anything carries the code. A check that fails does too, so nothing is changed on a guess. */
export const checkTaxInUse = asyncAction(
  "tax/checkTaxInUse",
  async ({ code, refusal }: { code: string; refusal: string }, { server }) => {
    const { isAssociated } = await api.getProductsForTaxCheck(code);
    if (isAssociated || (await isUsedOnServer(code, server))) throw new Error(refusal);
  },
);

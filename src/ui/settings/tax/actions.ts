import type { TaxRow } from "#shared/records/index.ts";
import { cachedTaxList, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { api } from "#ui/core/bridge.ts";
import { ServerError } from "#ui/core/server/apiRequest.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";

const pathOf = (code: string) => `taxes/${encodeURIComponent(code)}`;

export const createTax = cachedTaxList.change("tax/createTax", (tax: TaxRow, server) => server.create("taxes", tax));
export const editTax = cachedTaxList.change("tax/editTax", ({ code, ...tax }: TaxRow, server) =>
  server.put(pathOf(code), tax),
);
export const deleteTax = cachedTaxList.change("tax/deleteTax", (code: string, server) => server.delete(pathOf(code)));

export const updateTaxes = asyncAction(
  "setting/updateTaxes",
  (_: undefined, { server, getState }) => server.put("update-tax", selectActiveTaxList(getState())),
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

import type { TaxRow } from "#shared/records/index.ts";
import { cachedTaxList, selectActiveTaxList } from "#ui/catalogue/index.ts";
import { api } from "#ui/core/bridge.ts";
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

/** Throws `refusal` when products carry the code. A check that fails throws too, so nothing is changed on a guess. */
export async function checkTaxInUse(code: string, refusal: string): Promise<void> {
  const { isAssociated } = await api.getProductsForTaxCheck(code);
  if (isAssociated) throw new Error(refusal);
}

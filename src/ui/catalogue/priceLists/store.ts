import type { PriceList, PriceListItemEntry } from "#shared/records/priceLists.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { keptList } from "#ui/core/store/keptList.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { type PriceListBody, toFormValues, toPriceListBody } from "./priceListForm.ts";

/** Kept, so that a sale gets the same discount with or without the server. */
export const priceListItems = keptList("priceListItems", "priceList/getAllPriceListItem", async ({ server }) => {
  return (await server.get<{ data: PriceListItemEntry[] }>("products/price-list-items")).data;
});

const reading = { failure: "Error while fetching price list. Please try again later.", watches: [] };

export const priceLists = querySlice<PriceList[]>(
  "priceList",
  "priceList/getAllPriceList",
  async (_, { server }) => (await server.get<{ data: PriceList[] }>("products/price-lists")).data,
  reading,
);

const readPriceList = async (id: number, server: ServerClient) =>
  (await server.get<{ data: PriceList }>(`products/get-price-list/${id}`)).data;

export const priceListById = querySlice(
  "priceListById",
  "priceList/getPriceListById",
  (id: number, { server }) => readPriceList(id, server),
  reading,
);

interface Author {
  userId: number | undefined;
}

export const createPriceList = priceListItems.change(
  "priceList/createPriceList",
  ({ body, userId }: Author & { body: PriceListBody }, server) =>
    server.create(
      "products/price-list",
      { ...body, created_by: userId },
      { validateStatus: (status) => status === 201 },
    ),
);

export const updatePriceList = priceListItems.change(
  "priceList/updatePriceList",
  async ({ id, changes, userId }: Author & { id: number; changes: Partial<PriceListBody> }, server) => {
    const stored = toPriceListBody(toFormValues(await readPriceList(id, server)), "edit");
    await server.put(`products/price-list/${id}`, { ...stored, ...changes, updated_by: userId });
  },
);

export const deletePriceList = priceListItems.change("priceList/deletePriceList", (id: number, server) =>
  server.delete(`products/${id}`),
);

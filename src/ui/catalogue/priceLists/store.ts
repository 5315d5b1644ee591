/*
 * Fetches price lists and their items, and sends the changes made to them. The lists and the
 * single list are plain queries, while creating, updating and deleting are declared as changes of
 * the kept item list. An update goes through priceListEditOf, so it needs the form's values from
 * when it was opened as well as the current ones.
 */
import type { PriceList, PriceListItemEntry } from "#shared/records/priceLists.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { keptList } from "#ui/core/store/keptList.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { type PriceListBody, type PriceListValues, priceListEditOf } from "./priceListForm.ts";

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

/**
 * Shared by the slice and the update, so that an update reads from the server and not from what
 * the slice holds.
 */
const readPriceList = async (id: number, server: ServerClient) =>
  (await server.get<{ data: PriceList }>(`products/get-price-list/${id}`)).data;

export const priceListById = querySlice(
  "priceListById",
  "priceList/getPriceListById",
  (id: number, { server }) => readPriceList(id, server),
  reading,
);

/**
 * The user's id goes out as `created_by` on a create and as `updated_by` on an update.
 */
interface Author {
  userId: number | undefined;
}

/**
 * `opened` must stay as the form first had it: what differs between it and `values` counts as the
 * user's change.
 */
interface PriceListEdit {
  id: number;
  opened: PriceListValues;
  values: PriceListValues;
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
  async ({ id, opened, values, userId }: Author & PriceListEdit, server) => {
    // Read right before the write, so that the edit is laid over what is stored now. If reading
    // fails, nothing is put.
    const body = priceListEditOf(opened, values, await readPriceList(id, server));
    await server.put(`products/price-list/${id}`, { ...body, updated_by: userId });
  },
);

export const deletePriceList = priceListItems.change("priceList/deletePriceList", (id: number, server) =>
  server.delete(`products/${id}`),
);

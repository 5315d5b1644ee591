/*
 * Defines the queries behind a product's detail views: sales figures, stock log, trade by party,
 * edits and prices. Each one pairs a loader with its failure text and the kinds of record it
 * watches. Some loaders call the api bridge, while the others read a server path through listAt,
 * which turns a missing list into an empty one. Components read them with useQuery, and
 * productsFeature lists them among its slices.
 */
import { type PeriodBounds, periodParams } from "#shared/time/periods.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import type { EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export interface StockLogEntry {
  id: number;
  created_at: string;
  /** A voucher type; empty for an adjustment. */
  type: string | null;
  /**
   * Can be null, which is why the stock table converts it before formatting.
   */
  quantity: number | null;
  unit: string | null;
  remarks: string | null;
}

export interface PriceHistoryEntry {
  created_at: string;
  cost_price: number;
  sale_price: number;
}

/**
 * Entry is only the caller's word for the shape of the rows, as nothing checks them at run time. A
 * failed request is not caught here, so it rejects and does not pass for an empty list.
 */
async function listAt<Entry>(server: ServerClient, path: string, params?: object): Promise<Entry[]> {
  return (await server.get<{ data?: Entry[] }>(path, { params })).data ?? [];
}

export const productStats = querySlice(
  "productTotalSoldQuantity",
  "productTotalSoldQuantity/fetch",
  async (id: number) => {
    // The calls run side by side, and the results are named by position, so both lists must keep
    // the same order. If one call rejects, the whole query fails and no partial set of figures is
    // returned.
    const [productUnitSold, productUnitsReturned, lifeTimeSales, unitPerDay, profit] = await Promise.all([
      dataOf(api.getProductTotalSoldQuantity(id)),
      dataOf(api.getProductUnitsReturned(id)),
      api.getLifeTimeSales(id),
      api.unitPerday(id),
      dataOf(api.getProductProfit(id)),
    ]);
    return { productUnitSold, productUnitsReturned, lifeTimeSales, unitPerDay, profit };
  },
  {
    logAs: "Error while fetching product units sold",
    failure: "Unable to retrieve the product total sold quantity. Please try again later.",
    watches: ["voucher", "catalog_product"],
  },
);

/**
 * The id is split from the period, so that periodParams gets the bounds alone. ProductStockReport
 * passes just an id, which leaves the bounds an empty object.
 */
export const stockReport = querySlice(
  "stockReport",
  "stockReport/get",
  ({ id, ...bounds }: PeriodBounds & { id: number }, { server }) =>
    listAt<StockLogEntry>(server, "catalog/stocklog", { product_id: id, ...periodParams(bounds) }),
  {
    logAs: "Error while fetching stock report",
    failure: "Unable to retrieve stock report. Please try again later.",
    watches: ["catalog_product", "voucher"],
  },
);

/**
 * The rows carry the party's name as well as voucher totals, so parties are watched along with
 * vouchers.
 */
export const partyWiseReport = querySlice(
  "partyWiseReport",
  "partyWiseReport/fetchparty",
  (product_id: number) => dataOf(api.getPartyReport({ product_id })),
  {
    logAs: "Unable to fetch Party Report",
    failure: "Unable to get the party report right now . Please try again later.",
    watches: ["voucher", "party"],
  },
);

/**
 * The product id is part of the path here, while the stock report sends it as a parameter.
 */
export const productEdits = querySlice(
  "editProductHistory",
  "editProductHistory/fetchparty",
  (id: number, { server }) => listAt<EditHistoryEntry>(server, `products/edit-party-history/${id}`),
  {
    logAs: "Error while fetching Item Report",
    failure: "Error while fetching Item Wise report",
    watches: ["catalog_product"],
  },
);

export const productPrices = querySlice(
  "editProductPriceHistory",
  "editProductPriceHistory/fetchproduct",
  (id: number, { server }) => listAt<PriceHistoryEntry>(server, `products/${id}/price-history`),
  { failure: "Error while fetching Product Price History", watches: ["catalog_product"] },
);

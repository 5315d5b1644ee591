import type { Amount } from "#shared/money.ts";
import { keptList } from "#ui/core/store/keptList.ts";

/** What a price list grants, and when. */
export interface PriceListTerms {
  type: string;
  discount_rate: Amount;
  is_time_based: number | string | boolean | null;
  start_date: string | null;
  end_date: string | null;
}

export interface PriceListItemEntry {
  product_id: number | string | null;
  price_list: PriceListTerms | null;
}

/** Kept, so that a sale gets the same discount with or without the server. */
export const priceListItems = keptList("priceListItems", "priceList/getAllPriceListItem", async ({ server }) => {
  return (await server.get<{ data: PriceListItemEntry[] }>("products/price-list-items")).data;
});

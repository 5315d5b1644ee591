import type { Amount } from "../values/money.ts";

/** What a price list grants, and when. */
export interface PriceListTerms {
  type: string;
  /** In percent. */
  discount_rate: Amount;
  is_time_based: number | string | boolean | null;
  start_date: string | null;
  end_date: string | null;
}

type Id = number | string;
type Subject = "product" | "package" | "plan";

/** A product, or a package with some of its plans. A server may add their records, or their names and codes. */
export type PriceListItem = {
  product_id?: Id | null;
  package_id?: Id | null;
  plan_id?: Id | Id[] | null;
} & Partial<Record<Subject | "parent_product", { name?: string | null; code?: string | null } | null>> &
  Partial<Record<`${Subject}_${"name" | "code"}`, string | null>>;

export interface PriceList extends PriceListTerms {
  id: number;
  name: string;
  code: string;
  created_at: string;
  items?: PriceListItem[];
  price_list_items?: PriceListItem[];
}

/** An item with the terms of its list: all that a bill needs. */
export interface PriceListItemEntry extends PriceListItem {
  price_list: PriceListTerms | null;
}

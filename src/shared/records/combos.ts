import type { Flag } from "./columns.ts";

export interface ComboItem {
  component_product_id: number;
  quantity: number;
}

/** What the form sends. */
export interface ComboFields {
  name: string;
  code: string;
  sale_price: number;
  is_tax_included: Flag;
  tax_code: string;
  combo_items: ComboItem[];
}

/** A set of products that is sold as one item at a price of its own. Combos live on the server. */
export interface Combo extends ComboFields {
  id: number;
  api_id?: number | null;
  hsn?: number | string | null;
  unit?: string | null;
  created_at: string | null;
}

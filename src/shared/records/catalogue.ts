import { isFlagOn } from "../values/flags.ts";
import type { Authors, Flag, JsonText, SyncedRecord, Timestamps } from "./columns.ts";

export type ProductType = "goods" | "service";

export type CategoryType = "product" | "party" | "expense";

/** The table's old `product_images` column is left out: images live in `catalog_product_image`. */
export interface ProductRow extends SyncedRecord {
  type: ProductType;
  name: string;
  /** The category's id as decimal text. */
  category_id: string | null;
  code: string | null;
  brand_id: number | null;
  description: string | null;
  unit: string | null;
  cost_price: number | null;
  sale_price: number | null;
  hsn: number | string | null;
  tax_code: string | null;
  is_tax_included: Flag | null;
  is_tax_included_for_purchase: Flag | null;
  custom_attributes: JsonText | null;
  low_stock_limit: number | null;
  parent_product: number | null;
  is_subscribable: Flag;
  is_active: Flag;
  is_slot: Flag;
  /** `plan`, `addon`, `setup_fee` or `combo`, empty on packages and ordinary products. */
  sub_type: string | null;
  deleted_at: string | null;
}

/** Goods or a service as the product list shows them: no combo, no part of a membership and no slot. */
export const isOrdinaryProduct = (product: ProductRow) =>
  !product.sub_type && !isFlagOn(product.is_subscribable) && !isFlagOn(product.is_slot);

export interface CategoryRow extends SyncedRecord {
  name: string;
  image: string | null;
  type: CategoryType;
}

export interface InventoryRow extends Timestamps, Authors {
  id: number;
  product_id: number;
  warehouse_id: number;
  quantity: number;
}

/** A stock movement that waits to reach the server. */
export interface InventoryLogRow extends InventoryRow {
  remarks: string | null;
}

export interface WarehouseRow extends Timestamps, Authors {
  id: number;
  name: string;
  address: string | null;
}

export interface ProductImageRow extends Timestamps {
  id: number;
  product_id: number;
  image: string;
}

export interface UnitRow extends Timestamps, Authors {
  id: number;
  name: string | null;
  code: string | null;
}

export interface TaxRow {
  code: string;
  label: string;
  rate: number;
  cess_rate: number | null;
}

/** For goods without a limit of their own. */
export const USUAL_LOW_STOCK_LIMIT = 5;

/** All stock is kept in the one seeded warehouse. */
export const WAREHOUSE_ID = 1;

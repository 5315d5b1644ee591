import type { CategoryRow, InventoryRow, ProductImageRow, ProductRow, ProductType } from "./catalogue.ts";
import type { AddonRow, PlanRow, SetupFeeRow } from "./club.ts";
import type { FormNumber, FormStamps, SyncStatus } from "./columns.ts";

/** A product's new quantity in one warehouse. */
export interface InventoryEntry extends Partial<Omit<FormStamps, "updated_at">> {
  warehouse_id?: number;
  quantity?: FormNumber;
}

/** A stock movement: the opening stock of a new product, or an adjustment with its sign. */
export interface StockEntry extends FormStamps {
  id?: FormNumber;
  product_id?: FormNumber;
  warehouse_id?: number;
  quantity?: FormNumber;
  remarks?: string | null;
}

export interface ProductImageEntry {
  id?: number | null;
  image: string | null;
}

/** A product as the form sends it. */
export interface ProductRecord extends FormStamps {
  id?: number;
  type?: ProductType;
  name: string;
  code: string;
  cost_price: number | string;
  sale_price: number | string;
  category_id?: FormNumber;
  description?: string | null;
  hsn?: FormNumber;
  unit?: string | null;
  brand_id?: number | null;
  tax_code?: string | null;
  tax_percentage?: FormNumber;
  is_tax_included?: FormNumber;
  is_tax_included_for_purchase?: FormNumber;
  low_stock_limit?: FormNumber;
  parent_product?: FormNumber;
  is_active?: FormNumber;
  is_subscribable?: FormNumber;
  is_slot?: number;
  sub_type?: string | null;
  is_sample_data?: number;
  external_id?: FormNumber;
  source?: string | null;
  deleted_at?: string | null;
  metadata?: Record<string, unknown> | null;
  custom_attributes?: unknown;
  sync_status?: SyncStatus;
  last_synced_at?: string | null;
  sync_message?: string | null;
  syncstamp?: FormNumber;
  terminal_number?: string | null;
  stock?: StockEntry[];
  /** Read on an edit only. */
  inventories?: InventoryEntry[];
  /** On an edit, a list replaces all stored images. */
  product_images?: ProductImageEntry[] | null;
}

/** All that the catalogue's list holds of a product's stock. */
export type StockLevel = Pick<InventoryRow, "product_id" | "quantity">;

export interface ProductGraph extends ProductRow {
  inventories: StockLevel[];
  category_product: CategoryRow | null;
  /** Absent from light rows. */
  product_images?: ProductImageRow[];
}

/** A package, or one of its plans, add-ons or setup fees with the detail row of its kind. */
export interface SubscriptionProductRecord extends ProductRow {
  plan: PlanRow | null;
  addon: AddonRow | null;
  setup_fee: SetupFeeRow | null;
}

export interface SubscriptionProductGraph extends SubscriptionProductRecord {
  parentProduct: ProductRow | null;
  child_products: SubscriptionProductRecord[];
}

export interface StockFigures {
  inventoryValue: number;
  totalStockQuantity: number;
  /** The sum of the quantities above 0. */
  inStockQuantity: number;
  soldQty: number;
  salesRatio: number;
  lowStockCount: number;
  outOfStockCount: number;
}

export interface CatalogueSummary extends StockFigures {
  totalProductCount: number;
  createdProductCount: number;
  productCreationRatio: number;
}

export interface ProductListResult {
  data: ProductGraph[];
  summary: CatalogueSummary;
}

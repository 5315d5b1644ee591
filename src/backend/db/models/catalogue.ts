/*
 * Maps products and what surrounds them: categories, stock, stock logs, images, warehouses, units
 * and taxes. `Product` is the hub that most relations lead to or from. This module and those for
 * parties, subscriptions and vouchers refer to one another in a circle. That works because the
 * relations are functions, called once all the classes exist, and because the base classes come
 * from `tableModel.ts`, which imports none of the models.
 */
import type { RelationMappings } from "objection";
import type {
  CategoryRow,
  InventoryLogRow,
  InventoryRow,
  ProductImageRow,
  ProductRow,
  TaxRow,
  UnitRow,
  WarehouseRow,
} from "#shared/records/index.ts";
import { Party } from "./parties.ts";
import { Addon, Plan, settup_fee } from "./subscriptions.ts";
import { belongsToOne, hasMany, hasOne, tableModel } from "./tableModel.ts";
import { Voucher_item } from "./vouchers.ts";

export class Product extends tableModel<ProductRow>("catalog_product") {
  /**
   * `declare` gives a property a type and leaves no code behind. These properties are there only
   * when a query fetched the relation: a list is then empty if nothing matches, and a single one
   * is null.
   */
  declare category_product?: Product_Category | null;
  declare inventories?: Inventory[];
  declare voucher_item?: Voucher_item | null;
  declare inventories_log?: Catalog_inventory_log[];
  declare product_images?: ProductImage[];
  declare plan?: Plan | null;
  declare addon?: Addon | null;
  declare setup_fee?: settup_fee | null;
  declare parentProduct?: Product | null;
  declare child_products?: Product[];

  /**
   * `parentProduct` and `child_products` read the same column from its two ends: if product 8 has
   * `parent_product` 3, then 8 finds 3 as its parent and 3 lists 8 among its children.
   */
  static override relationMappings = (): RelationMappings => ({
    category_product: belongsToOne(Product_Category, "catalog_product.category_id", "category.id"),
    inventories: hasMany(Inventory, "catalog_product.id", "catalog_product_inventory.product_id"),
    voucher_item: hasOne(Voucher_item, "catalog_product.id", "voucher_item.product_id"),
    inventories_log: hasMany(Catalog_inventory_log, "catalog_product.id", "catalog_inventory_log.product_id"),
    product_images: hasMany(ProductImage, "catalog_product.id", "catalog_product_image.product_id"),
    plan: hasOne(Plan, "catalog_product.id", "plan.product_id"),
    addon: hasOne(Addon, "catalog_product.id", "addon.product_id"),
    setup_fee: hasOne(settup_fee, "catalog_product.id", "setup_fee.product_id"),
    parentProduct: belongsToOne(Product, "catalog_product.parent_product", "catalog_product.id"),
    child_products: hasMany(Product, "catalog_product.id", "catalog_product.parent_product"),
  });
}

export class Product_Category extends tableModel<CategoryRow>("category") {
  declare products?: Product[];
  declare party?: Party[];

  /**
   * `category.id` is a number, while a product's `category_id` comes back as text; the model tests
   * check that products are found across that difference.
   */
  static override relationMappings = (): RelationMappings => ({
    products: hasMany(Product, "category.id", "catalog_product.category_id"),
    party: hasMany(Party, "category.id", "party.category_id"),
  });
}

/**
 * A stock row is identified by product and warehouse together, so lookups by id need both values,
 * in this order.
 */
export class Inventory extends tableModel<InventoryRow>("catalog_product_inventory", ["product_id", "warehouse_id"]) {
  declare inventory?: Product | null;

  /**
   * Despite its name, `inventory` yields the product that the stock row belongs to, as
   * `inventory_log` does for a log row.
   */
  static override relationMappings = (): RelationMappings => ({
    inventory: hasOne(Product, "catalog_product_inventory.product_id", "catalog_product.id"),
  });
}

export class Catalog_inventory_log extends tableModel<InventoryLogRow>("catalog_inventory_log") {
  declare inventory_log?: Product | null;

  static override relationMappings = (): RelationMappings => ({
    inventory_log: hasOne(Product, "catalog_inventory_log.product_id", "catalog_product.id"),
  });
}

export class ProductImage extends tableModel<ProductImageRow>("catalog_product_image") {}

export class Warehouse extends tableModel<WarehouseRow>("catalog_warehouse") {}

export class Unit extends tableModel<UnitRow>("catalog_unit") {}

/**
 * Keyed by `code`, so `findById` takes a tax code here and not a number from an `id` column.
 */
export class Tax extends tableModel<TaxRow>("tax", "code") {}

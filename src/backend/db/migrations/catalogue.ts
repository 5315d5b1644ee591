/*
 * Builds the tables for products, categories, brands, stock, warehouses, taxes and units, as a map
 * from migration name to step. Several tables grow over time, so the present shape of
 * `catalog_product` is its first definition plus the columns that later names add. One step also
 * moves data: it creates `catalog_product_image` and then fills it from the JSON lists held in the
 * product rows, which stay as they are.
 */
import type { Knex } from "knex";
import {
  AUTHORS,
  addColumns,
  createTable,
  ID,
  inOrder,
  type Migrations,
  ORIGIN,
  oneOf,
  SAMPLE,
  SOFT_DELETE,
  STRING,
  SYNCED,
  sql,
  TIMES,
} from "./steps.ts";

/**
 * Reads a stored JSON list whose entries are either strings or objects with an `image`. For
 * example, `["a.png", {"image": "b.png"}, {"image": " "}, null]` gives `a.png` and `b.png`; blank
 * and unusable entries drop out.
 */
function imagesIn(stored: unknown): string[] {
  let list: unknown;
  try {
    list = JSON.parse(String(stored));
  } catch {
    // One unreadable value counts as no images, so it does not stop the whole migration.
    return [];
  }
  // A null column lands here and not in the catch: it becomes the text `null`, which parses
  // without an error.
  if (!Array.isArray(list)) return [];
  return list
    .map((entry): unknown => (typeof entry === "string" ? entry : entry?.image))
    .filter((image): image is string => typeof image === "string" && image.trim() !== "");
}

/**
 * Inserts one row per image in the order of the stored list, product by product. It has no check
 * for rows already copied, so a second run would double them; it relies on Knex applying each
 * migration once.
 */
async function copyProductImages(db: Knex): Promise<void> {
  for (const product of await db("catalog_product").select("id", "product_images")) {
    const rows = imagesIn(product.product_images).map((image) => ({ product_id: product.id, image }));
    if (rows.length > 0) await db("catalog_product_image").insert(rows);
  }
}

/**
 * A step that alters a table needs a name that sorts after the one creating it.
 */
export const catalogueMigrations: Migrations = {
  "20230905084912_catalog_product": createTable(
    "catalog_product",
    `${ID}, ${oneOf("type", "goods service")}, name ${STRING}, category_id ${STRING}, code ${STRING},
    brand_id integer, description text, unit ${STRING}, cost_price double, sale_price double, hsn integer,
    tax_code integer, ${SOFT_DELETE}, is_tax_included boolean, is_tax_included_for_purchase boolean, ${SAMPLE},
    custom_attributes json, ${AUTHORS}, ${TIMES}, product_images json, ${SYNCED}, deleted_at datetime`,
  ),
  "20230905085138_category": createTable(
    "category",
    `${ID}, name ${STRING}, image text, ${oneOf("type", "product party expense")}, ${SOFT_DELETE}, ${AUTHORS},
    ${TIMES}, ${SYNCED}, ${SAMPLE}, ${ORIGIN}`,
  ),
  "20230905085147_catalog_product_brand": createTable(
    "catalog_product_brand",
    `${ID}, name ${STRING}, image text, ${AUTHORS}, ${TIMES}`,
  ),
  "20231010103204_catalog_inventory": createTable(
    "catalog_product_inventory",
    `${ID}, product_id integer, warehouse_id integer, quantity double, ${AUTHORS}, ${TIMES},
    unique (product_id, warehouse_id)`,
  ),
  "20231010104047_catalog_product_batch": createTable(
    "catalog_product_batch",
    `${ID}, product_id integer, warehouse_id integer, batch_date date, quantity double, cost_price double,
    sale_price double, exp_date date, mfg_date date, ${AUTHORS}, ${TIMES}`,
  ),
  "20231010105331_catalog_warehouse": createTable(
    "catalog_warehouse",
    `${ID}, name ${STRING}, address text, ${AUTHORS}, ${TIMES}`,
  ),
  "20231122135236_tax": createTable(
    "tax",
    `code ${STRING} primary key, label ${STRING}, rate double, cess_rate double`,
  ),
  "20240522113249_catalog_inventory_log": createTable(
    "catalog_inventory_log",
    `${ID}, product_id integer, warehouse_id integer, quantity integer, remarks ${STRING}, ${AUTHORS}, ${TIMES}`,
  ),
  "20240904080906_test_tax_table": addColumns("tax", `test_col ${STRING}`),
  "20240904083206_test_remove_tax_table": sql("alter table tax drop column test_col"),
  "20250701070954_add_low_stock_limit_catalog": addColumns("catalog_product", "low_stock_limit double"),
  "20250725101820_add_subscription_fields_product": addColumns(
    "catalog_product",
    "parent_product integer",
    "is_subscribable integer default 0",
    "is_active integer default 1",
    "sub_type text",
  ),
  "20260114100135_alter_catalog_product_external_id": addColumns(
    "catalog_product",
    `source ${STRING}`,
    "is_slot integer default 0",
    "external_id integer",
  ),
  "20260918000000_catalog_product_image": inOrder(
    createTable("catalog_product_image", `${ID}, product_id integer not null, image text not null, ${TIMES}`),
    copyProductImages,
  ),
  "20261001000000_catalog_unit": createTable(
    "catalog_unit",
    `${ID}, name ${STRING}, code ${STRING}, ${AUTHORS}, ${TIMES}`,
  ),
};

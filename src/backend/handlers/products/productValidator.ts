/*
 * Holds the Joi rules for a product as a caller sends it, with its nested stock movements,
 * warehouse quantities and images. One table of rules feeds both exports: the schema that checks a
 * whole product, and the columns that an edit may write. The product, stock and inventory tables
 * are tied to their record types by `satisfies`, so a field added to a type without a rule here
 * fails to compile.
 */
import Joi from "joi";
import type { InventoryEntry, ProductRecord, StockEntry } from "#shared/records/index.ts";
import {
  asScanned,
  blankableNumber,
  blankableText,
  dateField,
  editableFields,
  numberField,
  textField,
} from "../frame/fieldRules.ts";

/**
 * Left optional because an inventory entry may come without its authors. Joi schemas are
 * immutable, so `.required()` in `stamps` yields a new schema and this one stays optional.
 */
const createdBy = numberField("Created By");
const updatedBy = numberField("Updated By");
const stamps = {
  created_by: createdBy.required(),
  updated_by: updatedBy.required(),
  created_at: dateField("Created At"),
  updated_at: dateField("Update At"),
};

const quantityInWarehouse = { warehouse_id: numberField("Warehouse Id"), quantity: blankableNumber("Quantity") };

const stockEntry = Joi.object({
  id: blankableNumber("Id"),
  product_id: blankableNumber("Product Id"),
  remarks: blankableText("Remarks"),
  ...quantityInWarehouse,
  ...stamps,
} satisfies Record<keyof StockEntry, Joi.Schema>);

const inventoryEntry = Joi.object({
  ...quantityInWarehouse,
  created_by: createdBy,
  updated_by: updatedBy,
  created_at: stamps.created_at,
} satisfies Record<keyof InventoryEntry, Joi.Schema>);

/**
 * `Joi.string()` refuses an empty string unless it is explicitly allowed.
 */
const anyText = Joi.string().allow("", null);

/**
 * The `image` key must be present, though its value may be null or empty; the list itself may be
 * null or left out.
 */
const imageList = Joi.array()
  .items(Joi.object({ id: Joi.number().allow(null), image: anyText.required() }))
  .allow(null);

/**
 * `.allow("").required()` means that the key must be sent but may be blank. `raw()` on
 * `last_synced_at` checks the date yet hands on the text as sent, not a Date.
 */
const productRules = {
  id: numberField("Id"),
  type: textField("Type"),
  name: textField("Name").allow("").required(),
  category_id: blankableNumber("Category Id"),
  code: textField("Code").custom(asScanned).allow("").required(),
  cost_price: numberField("Cost Price").allow("").required(),
  sale_price: numberField("Sale Price").allow("").required(),
  description: blankableText("Description"),
  hsn: blankableNumber("HSN"),
  unit: blankableText("Unit"),
  brand_id: numberField("Brand Id").allow(null),
  tax_code: blankableText(" Tax Code"),
  is_tax_included: blankableNumber("Is Tax Included"),
  tax_percentage: blankableNumber("Is Tax Percentage"),
  is_tax_included_for_purchase: blankableNumber("Is Tax Included for Purchase"),
  low_stock_limit: numberField("low stock limit").min(0).allow(null),
  ...stamps,
  deleted_at: dateField("Deleted at").allow("", null),
  is_sample_data: numberField("Is Sample Data"),
  parent_product: blankableNumber("Parent product", "Parent product must be a number "),
  is_active: blankableNumber("Is Active", "Is Active must be a number "),
  is_subscribable: blankableNumber("Is Subscribable", "Is Subscribable must be a number "),
  sub_type: blankableText("Sub Type", "Sub Type must be a string "),
  external_id: blankableNumber("external_id"),
  source: blankableText("source"),
  is_slot: numberField("Is slot"),
  inventories: Joi.array().items(inventoryEntry),
  stock: Joi.array().items(stockEntry),
  metadata: Joi.object().allow(null),
  custom_attributes: Joi.any(),
  product_images: imageList,
  sync_status: Joi.string(),
  last_synced_at: Joi.date().iso().raw().allow("", null),
  sync_message: anyText,
  syncstamp: Joi.number().allow("", null),
  terminal_number: anyText,
} satisfies Record<keyof ProductRecord, Joi.Schema>;

/**
 * Without `.required()`, Joi would accept undefined in place of a product.
 */
export const productSchema = Joi.object(productRules).required();

/**
 * The names listed here are held back from an edit, among them the id, the sync state and the rows
 * that live in tables of their own.
 */
export const editableColumns = editableFields(productRules, [
  "id",
  "created_by",
  "created_at",
  "deleted_at",
  "external_id",
  "source",
  "is_sample_data",
  "tax_percentage",
  "stock",
  "inventories",
  "product_images",
  "sync_status",
  "last_synced_at",
  "sync_message",
  "syncstamp",
  "terminal_number",
]);

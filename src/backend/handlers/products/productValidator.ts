import Joi from "joi";
import { blankableNumber, blankableText, dateField, numberField, textField } from "../frame/fieldRules.ts";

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
});

const inventoryEntry = Joi.object({
  ...quantityInWarehouse,
  created_by: createdBy,
  updated_by: updatedBy,
  created_at: stamps.created_at,
});

const anyText = Joi.string().allow("", null);

const imageList = Joi.array()
  .items(Joi.object({ id: Joi.number().allow(null), image: anyText.required() }))
  .allow(null);

export const productSchema = Joi.object({
  id: numberField("Id"),
  type: textField("Type"),
  name: textField("Name").allow("").required(),
  category_id: blankableNumber("Category Id"),
  code: textField("Code").allow("").required(),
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
}).required();

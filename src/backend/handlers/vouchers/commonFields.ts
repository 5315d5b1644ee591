/*
 * Shared Joi rules for the request schemas of the voucher handlers. Field maps such as
 * `voucherFieldRules` are plain objects, to be spread into a larger `Joi.object`, and the small
 * factories build such maps with their own message ending. Fields are optional unless a rule says
 * `required`, and null or an empty text passes just where a map went through `orEmpty` or the rule
 * allows it. `storedMetadata` checks the parsed value but hands back the one it was given, so JSON
 * text stays text.
 */
import Joi from "joi";
import { isRecord, parseRecord } from "#shared/values/json.ts";
import { dateField, numberField, textField } from "../frame/fieldRules.ts";

/**
 * The numbers 1 and 0 pass as they are and are not turned into true and false, so code behind this
 * rule must expect both forms.
 */
export const flagField = (label: string) =>
  Joi.boolean()
    .allow(1, 0)
    .messages({ "boolean.base": `${label} must be a boolean` });

/** The same fields, each of which may also be null or the empty text. */
export function orEmpty<Field extends string>(fields: Record<Field, Joi.Schema>) {
  // Joi schemas are immutable: `allow` returns a new rule, and the map passed in can still be used
  // elsewhere in its strict form.
  const rules = Object.entries<Joi.Schema>(fields).map(([name, rule]) => [name, rule.allow("", null)]);
  return Object.fromEntries(rules) as Record<Field, Joi.Schema>;
}

/**
 * `Joi.object()` without keys lets records of any shape through; an entry that is no object fails.
 */
export const anyRecords = Joi.array().items(Joi.object());

/** A record, or the JSON text in which a stored row holds one. */
export const storedMetadata = Joi.any()
  .allow(null)
  .custom((value, { error }) => (isRecord(parseRecord(value)) ? value : error("object.base", { type: "object" })))
  .messages({ "object.base": "{{#label}} must be of type object" });

/**
 * Each call builds a new map. `stop` lets a caller pass its own ending for the messages.
 */
export const timestamps = (stop = "") => ({
  created_at: dateField("Created at", stop),
  updated_at: dateField("Updated at", stop),
});

/**
 * `stop` is appended to the message as it stands: "." gives "Created by must be a number."
 */
export const authors = (stop = "") => ({
  created_by: numberField("Created by", `Created by must be a number${stop}`),
  updated_by: numberField("Updated by", `Updated by must be a number${stop}`),
});

/**
 * These are strict: null fails in each of them, and an empty text fails in the two strings. A
 * caller whose rows may hold either has to wrap the map in `orEmpty`.
 */
export const syncFields = {
  sync_status: Joi.string(),
  last_synced_at: Joi.date().iso(),
  sync_message: Joi.string(),
  syncstamp: Joi.number(),
};

/** The columns of a voucher that are checked alike wherever one is sent. */
export const voucherFieldRules = {
  payment_terms: numberField("Payment terms"),
  due_date: dateField("Due date"),
  subtotal: numberField("Subtotal"),
  taxable_value: numberField("Taxable value"),
  paid_amount: numberField("Paid amount"),
  is_closed: numberField("Is closed"),
  tax_total: numberField("Tax total"),
  cgst_total: numberField("CGST total"),
  sgst_total: numberField("SGST total"),
  igst_total: numberField("IGST total"),
  cess_total: numberField("Cess total"),
  notes: textField("Notes").trim(),
  reference: textField("Reference").trim(),
  tnc: textField("Terms and conditions"),
  ...timestamps(),
  deleted_at: dateField("Deleted at"),
};

/** Likewise for a voucher's lines. */
export const lineFieldRules = {
  type: textField("Item type"),
  voucher_id: numberField("Voucher ID"),
  product_name: textField("Product name").trim(),
  product_code: textField("Product code").trim(),
  hsn: numberField("HSN"),
  exp_date: dateField("Expiration date"),
  mfg_date: dateField("Manufacturing date"),
  item_price: numberField("Item price"),
  item_discount: numberField("Item discount"),
  item_discount_amount: numberField("Item discount amount"),
  subtotal: numberField("Item subtotal"),
  taxable_value: numberField("Item taxable value"),
  grand_total: numberField("Item grand total"),
  tax_code: textField("Tax code"),
  tax_rate: numberField("Tax rate"),
  cgst: numberField("CGST"),
  sgst: numberField("SGST"),
  igst: numberField("IGST"),
  cess: numberField("Cess"),
  cess_rate: numberField("Cess rate"),
  tax_total: numberField("Tax total"),
  net_tax: numberField("Net tax"),
  net_total: numberField("Net total"),
  quantity: numberField("Quantity"),
  unit: textField("Unit"),
  ...timestamps(),
};

/**
 * Zero, negative numbers and fractions fail, while Joi's default conversion still accepts "12" as
 * 12. In `listFilterFields` it stands outside `orEmpty`, so a filter without a party must leave
 * `partyId` out instead of sending null.
 */
export const recordId = Joi.number().integer().positive();

/** The fields of a `ListFilter`. */
export const listFilterFields = {
  ...orEmpty({ startDate: Joi.string(), endDate: Joi.string() }),
  partyId: recordId,
  page: Joi.object({
    offset: Joi.number().integer().min(0).required(),
    limit: Joi.number().integer().min(1).required(),
  }),
};

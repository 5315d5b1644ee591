/*
 * Checks the form of a membership sale and brings it to one shape: blank numbers become 0 or are
 * dropped, fields without a rule are removed, and wrong values are refused. The small rules at the
 * top are the building blocks of the line schema and the sale schema, and the line schema is
 * applied to each entry of the sale's items. The due days rule is exported on its own as well, for
 * the activation of a membership.
 */
import Joi from "joi";
import { hasSoundQuantity } from "#shared/memberships/bills.ts";
import { earliestStart } from "#shared/memberships/cycles.ts";
import { isDay } from "#shared/time/dates.ts";
import { idSchema } from "../frame/queries/arguments.ts";

const blank = Joi.valid("", null);
const figure = Joi.number().min(0).empty(blank);
const text = Joi.string().allow("", null);
/**
 * Gives each name the same rule, to be spread into a schema: figures("price") yields a price that
 * is 0 when left out or blank, and must be at least 0 otherwise.
 */
const figures = (...names: string[]) => Object.fromEntries(names.map((name) => [name, figure.default(0)]));

export const dueDaysSchema = figure.integer().default(0);

/**
 * The quantity check runs after the fields, so it sees converted numbers and defaults: a blank
 * quantity reaches it as 0.
 */
const line = Joi.object({
  type: Joi.valid("plan", "addon", "setup_fee").required(),
  product_id: idSchema,
  product_name: text,
  product_code: text,
  unit: text,
  tax_code: text,
  ...figures("price", "quantity", "item_discount", "item_discount_amount"),
  ...figures("tax_rate", "tax_total", "cgst", "sgst", "igst", "cess", "cess_rate"),
  is_tax_included: Joi.valid(0, 1, true, false).empty(blank).default(0),
  discount_type: Joi.valid("rate", "amount").empty(blank),
})
  .custom((item, { error }) => (hasSoundQuantity(item) ? item : error("number.integer")))
  .messages({ "number.integer": "{{#label}} must have a whole quantity" });

/** Leaves only the fields that a sale reads. */
export const saleSchema = Joi.object({
  party_id: idSchema,
  product_id: idSchema,
  member_id: figure.integer(),
  group_members: Joi.array()
    .items(idSchema.optional(), Joi.object({ member_id: idSchema }), blank)
    .empty(blank),
  trainer_id: Joi.any(),
  subscription_number: text,
  start_date: Joi.string()
    .custom((day: string, { error }) =>
      isDay(day) && day.startsWith("20") && day >= earliestStart() ? day : error("date.base"),
    )
    .messages({ "date.base": "{{#label}} must be a valid date" })
    .required(),
  expires_after: figure.integer(),
  dueDays: dueDaysSchema,
  place_of_supply: figure.integer(),
  supply_type: Joi.valid("INTRB2B", "INTRB2C", "INTRAB2B", "INTRAB2C"),
  subscription_items: Joi.array().items(line).empty(blank).default([]),
  ...figures("grand_total", "paid_amount", "discount", "discount_amount", "group_membership_discount"),
  ...figures("tax_total", "cgst_total", "sgst_total", "igst_total", "cess_total"),
  roundoff: Joi.number().empty(blank).default(0),
  closing_terms: Joi.object({ isRounded: Joi.boolean().required(), groupPercent: figure.max(100).required() }),
  future_discount: Joi.any(),
  notes: text,
  created_by: figure.integer(),
})
  .prefs({ stripUnknown: true })
  .required();

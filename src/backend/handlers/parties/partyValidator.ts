/*
 * Declares what a party may hold when it is saved and when it is edited. One table of rules gives
 * both the strict schema for a new party and the list of columns that an edit may write, while the
 * edit itself is checked by a looser schema that names few fields and lets the rest pass. The
 * rules for name, phone, authors and dates are shared by a party and its addresses.
 */
import Joi from "joi";
import type { PartyAddressRecord, PartyRecord } from "#shared/records/index.ts";
import {
  blankableNumber,
  blankableText,
  dateField,
  editableFields,
  numberField,
  textField,
} from "../frame/fieldRules.ts";
import { idSchema } from "../frame/queries/arguments.ts";

const flag = (label: string) => Joi.boolean().messages({ "boolean.base": `${label} must be a boolean` });

/**
 * Null passes but an empty string does not. The edit schema allows "" on top of this; allow()
 * gives a new schema there, so the rule for a new party stays strict.
 */
const amount = numberField("bance", "bance must be a number").allow(null);

/**
 * Required means only that the key is sent: a blank name or number still passes. Ten characters
 * fit, so "9876543210" is taken and "98765432101" is refused.
 */
const contactAndStamps = {
  name: blankableText("Name").required(),
  phone_number: blankableText("Phone number")
    .max(10)
    .required()
    .messages({ "string.max": "Phone number must be at most 10 characters long" }),
  created_by: numberField("Created by").required(),
  updated_by: numberField("Updated by").required(),
  created_at: dateField("Created at"),
  updated_at: dateField("Updated at"),
};

/**
 * The satisfies clause makes the compiler demand a rule for each field of the record type, so a
 * field added there must be given one here.
 */
const addressRules = {
  id: Joi.any(),
  ...contactAndStamps,
  label: blankableText("Label"),
  status: flag("Status"),
  address: blankableText("Address"),
  city: blankableText("City"),
  state: blankableNumber("State"),
  pincode: blankableNumber("Pincode"),
} satisfies Record<keyof PartyAddressRecord, Joi.Schema>;

/**
 * With tlds off, any ending is taken, but the domain still needs two parts: "asha@shop" is
 * refused.
 */
const partyRules = {
  id: numberField("ID"),
  default_address_id: blankableNumber("Default address id"),
  ...contactAndStamps,
  email: Joi.string()
    .email({ tlds: false })
    .allow("", null)
    .messages({ "string.email": "Email must be a valid email address" }),
  type: textField("Type"),
  category_id: blankableNumber("Category ID"),
  gstin: blankableText("GSTIN"),
  pan: blankableText("PAN"),
  opening_balance: amount,
  credit_limit: amount,
  credit_period: amount,
  ledger_type: blankableText("ledger type"),
  place_of_supply: Joi.any(),
  external_id: blankableNumber("external_id"),
  source: blankableText("source"),
  is_sample_data: numberField("Is Sample Data"),
  deleted_at: dateField("Deleted at").allow("", null),
  party_address: Joi.array().items(Joi.object(addressRules)),
  is_same_as_billing: flag("is_same_as_billing"),
  metadata: Joi.object().allow(null),
  custom_attributes: Joi.any(),
} satisfies Record<keyof PartyRecord, Joi.Schema>;

export const validationSchema = Joi.object(partyRules).required();

/**
 * The names listed are those that an edit may not write. The default address is worked out from
 * the addresses, which editParty stores apart from the columns.
 */
export const editableColumns = editableFields(partyRules, [
  "id",
  "default_address_id",
  "created_by",
  "created_at",
  "deleted_at",
  "external_id",
  "source",
  "is_sample_data",
  "ledger_type",
  "party_address",
]);

/** An edit may carry whatever was stored or imported, so only what would spoil the books is refused. */
export const editSchema = Joi.object({
  id: idSchema,
  name: blankableText("Name"),
  phone_number: blankableText("Phone number"),
  gstin: blankableText("GSTIN"),
  opening_balance: amount.allow(""),
  credit_limit: amount.allow(""),
  credit_period: amount.allow(""),
  party_address: Joi.array()
    .items(Joi.object({ address: addressRules.address }).unknown())
    .allow(null),
})
  .unknown()
  .required();

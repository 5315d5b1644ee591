/*
 * Builds the Joi schema that decides whether a voucher may be written. Small shared rules are
 * combined into schemas for a line, a charge, a payment, an address and a party with its category,
 * and the exported schema nests these. Joi refuses keys that a schema does not list, so a new
 * field needs a rule here unless its schema is marked as open. Of the voucher's own figures, the
 * grand total and the three discounts must be present.
 */
import Joi from "joi";
import type { CategoryRow, PartyAddressRow, PartyGraph } from "#shared/records/index.ts";
import { dateField, numberField, textField } from "../frame/fieldRules.ts";
import {
  anyRecords,
  authors,
  flagField,
  lineFieldRules,
  orEmpty,
  storedMetadata,
  syncFields,
  timestamps,
  voucherFieldRules,
} from "./commonFields.ts";

/**
 * Accepts a whole number or else what the other schema takes. Joi converts by default, so the text
 * "12" passes as a number too.
 */
const integerOr = (other: Joi.Schema) => Joi.alternatives(Joi.number().integer(), other);
/**
 * Only `has_shipping` is checked, and other keys pass. Null is allowed besides a missing value.
 */
const metadata = Joi.object({ has_shipping: Joi.boolean() }).unknown().allow(null);
/**
 * Shared by the category and the party, so that both accept the same pair of fields.
 */
const origin = { external_id: numberField("external_id"), source: textField("source").trim() };
/**
 * Exactly ten digits: "123" is refused, and so is a number with spaces or a country code. The
 * message replaces Joi's own, which would show the pattern.
 */
const phoneNumber = Joi.string()
  .pattern(/^\d{10}$/)
  .messages({ "string.pattern.base": "Phone number must be a valid 10 digit number" });

/**
 * An empty `product_id` stands for an item that was typed by hand and has no product yet;
 * insertVoucherItems settles it later. `is_tax_included` may be 0 or 1, as it is stored, or a
 * boolean.
 */
const line = Joi.object({
  id: integerOr(Joi.string()),
  product_id: integerOr(Joi.string().allow("")),
  warehouse_id: numberField("Warehouse ID"),
  is_tax_included: integerOr(Joi.boolean()),
  custom_attributes: Joi.any(),
  ...orEmpty({
    ...lineFieldRules,
    sub_type: textField("Sub type"),
    terminal_number: textField("Unit"),
    discount_type: textField("Discount type"),
  }),
});

/**
 * These figures follow the same rule, with the field's own name as its label in messages. A
 * further figure needs only its name in this list.
 */
const chargeFigures = ["tax_rate", "cgst", "sgst", "igst", "cess_rate", "cess", "tax_total", "net_total"];

/**
 * Left open to unknown keys, because a conversion sends back the charges of the source as they
 * were read, with the ids and dates of their rows. An empty name passes here and is refused by
 * insertVoucherCharges.
 */
const charge = Joi.object(
  orEmpty({
    charge_type: textField("Charge name"),
    charge_value: numberField("Charge value"),
    tax_code: textField("Tax code"),
    ...Object.fromEntries(chargeFigures.map((name) => [name, numberField(name)])),
  }),
).unknown();

/**
 * Closed to unknown keys, unlike the charge: a payment with a field that is not listed makes the
 * whole voucher fail.
 */
const payment = Joi.object(
  orEmpty({
    payment_number: numberField("Payment number"),
    totalReceivedAmount: numberField("Payment number"),
    type: textField("Payment type"),
    party_id: numberField("Party ID"),
    amount: numberField("Amount"),
    mode: textField("Payment mode"),
    ...authors(),
    terminal_number: textField("Unit"),
    reference_number: textField("Reference Number").trim(),
  }),
);

/**
 * An address whose text is blank passes, as a form may send its unused half; insertAddresses drops
 * it before storing.
 */
const address = Joi.object(
  orEmpty({
    id: numberField("Id"),
    party_id: numberField("Party Id"),
    voucher_id: numberField("Voucher Id"),
    label: textField("Label"),
    name: textField("Name"),
    phone_number: phoneNumber,
    address: textField("Shipping address").trim(),
    city: textField("Shipping city").trim(),
    state: Joi.number(),
    pincode: numberField("Shipping pincode"),
    type: textField("Type"),
    ...authors(),
    ...timestamps(),
  }),
);

/**
 * `satisfies` ties the rules to the row type: a column added to CategoryRow without a rule here no
 * longer compiles. Otherwise a party read with that column would be refused only at run time.
 */
const category = Joi.object({
  image: Joi.any(),
  metadata: storedMetadata,
  is_sample_data: numberField("Is Sample Data"),
  ...orEmpty({
    id: numberField("ID", "ID must be a number."),
    name: textField("Name", "Name must be a string."),
    type: textField("Type", "Type must be a string."),
    queued_for_delete: numberField("Queued for delete", "Queued for delete must be a number."),
    ...origin,
    ...authors("."),
    ...timestamps("."),
    ...syncFields,
    terminal_number: Joi.number(),
  }),
} satisfies Record<keyof CategoryRow, Joi.Schema>);

/**
 * Looser than `phoneNumber`: the key must be there, but up to ten characters of whatever kind will
 * do. Stored addresses may have a blank number, and a party that is sent back with them has to
 * pass.
 */
const partyAddress = Joi.object(
  orEmpty({
    id: numberField("Party Address ID"),
    party_id: numberField("Party ID"),
    name: textField("Name"),
    phone_number: Joi.string().max(10).required().messages({
      "string.base": "Phone number must be a string",
      "string.max": "Phone number must be at most 10 characters long",
    }),
    label: textField("Label"),
    address: textField("Address").trim(),
    city: textField("City"),
    state: numberField("State"),
    pincode: numberField("Pincode"),
    ...authors(),
    ...timestamps(),
  } satisfies Record<keyof PartyAddressRow, Joi.Schema>),
);

/**
 * A party may be sent back whole, as it was read, with its category and addresses nested in it.
 * The type check therefore asks for a rule for each key of PartyGraph, and for the preview flag
 * that is sent besides. `tlds: false` keeps Joi from comparing the end of an email address with
 * its list of known domains, so an unlisted ending is accepted.
 */
const party = Joi.object({
  id: numberField("Party ID"),
  name: textField("Party name"),
  is_donation: flagField("is_donation").allow(null),
  reward_points: numberField("reward_points").integer().min(0).allow(null),
  is_invoice_preview: flagField("Is invoice preview"),
  is_same_as_billing: flagField("is_same_as_billing"),
  is_sample_data: numberField("Is Sample Data"),
  place_of_supply: Joi.any(),
  custom_attributes: Joi.any(),
  metadata: storedMetadata,
  party_addresses: Joi.array().items(partyAddress),
  ...orEmpty({
    default_address_id: numberField("Default address id"),
    phone_number: phoneNumber,
    email: Joi.string().email({ tlds: false }).messages({ "string.email": "Email must be a valid email address" }),
    type: textField("Party type"),
    category_id: numberField("Category ID"),
    gstin: textField("GSTIN").trim(),
    pan: textField("PAN").trim(),
    credit_period: numberField("Credit period"),
    credit_limit: numberField("Credit limit"),
    opening_balance: numberField("Ledger balance"),
    ...origin,
    queued_for_delete: numberField("Queued for delete"),
    ...authors(),
    ...timestamps(),
    deleted_at: dateField("Deleted at"),
    category,
    ...syncFields,
    terminal_number: textField("Unit"),
  }),
} satisfies Record<keyof PartyGraph | "is_invoice_preview", Joi.Schema>);

/** Checks a whole voucher as the screens send it. It only decides: what is stored is the payload as sent. */
export const VoucherValidator = Joi.object({
  id: numberField("ID"),
  type: textField("Type"),
  voucher_number: Joi.string(),
  voucher_date: dateField("Voucher date"),
  grand_total: numberField("Grand total").required(),
  party_id: numberField("Party ID"),
  discount: numberField("discount").required(),
  discount_amount: numberField("discount amount").required(),
  member_discount: numberField("discount amount").required(),
  ...orEmpty({
    ...voucherFieldRules,
    tax_percentage: numberField("Is Tax Percentage"),
    is_paid: integerOr(Joi.boolean()),
    roundoff: numberField("Round Off"),
    supply_type: textField("Supply Type"),
    synced_at: textField("Synced At"),
    queued_for_delete: numberField("Queued For Delete"),
    ...authors(),
    place_of_supply: numberField("Place of supply"),
    gstin: textField("GSTIN").trim(),
  }),
  is_subscription: flagField("Is Subscription"),
  is_sample_data: numberField("Is Sample Data"),
  metadata,
  custom_attributes: Joi.any(),
  discount_note: Joi.any(),
  payment_info_link: Joi.any(),
  items: Joi.array().items(line),
  payment,
  charges: Joi.array().items(charge),
  address: anyRecords,
  payments: anyRecords,
  addresses: Joi.object({ billing: address, shipping: address }),
  party,
}).required();

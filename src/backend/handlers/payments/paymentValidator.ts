/*
 * Describes the input for a new payment as nested Joi objects: the payment holds the selected
 * vouchers, and each of those holds its item lines. The payment's own amount is text, while the
 * amount given to each voucher is a number. The mode must be present but may be empty, and both
 * user ids are required. Several voucher fields accept any value, because the form only hands them
 * back. These rules look at one field at a time, so they do not compare the allocated amounts with
 * the amount of the payment.
 */
import Joi from "joi";
import { dateField, numberField, textField } from "../frame/fieldRules.ts";
import {
  anyRecords,
  authors,
  flagField,
  lineFieldRules,
  orEmpty,
  storedMetadata,
  syncFields,
  voucherFieldRules,
} from "../vouchers/commonFields.ts";

/**
 * An item line inside a selected voucher. Joi refuses keys that an object does not list, unless
 * the validation is run with other options. As the form returns vouchers whole, a field newly
 * added to an offered voucher or its lines needs a rule here or in the allocation below, or the
 * payment would be refused. Keys written after the spread replace shared rules of the same name.
 */
const line = Joi.object(
  orEmpty({
    ...lineFieldRules,
    id: numberField("Item ID"),
    warehouse_id: numberField("Warehouse ID"),
    product_id: numberField("Product ID"),
    is_tax_included: numberField("Is tax included"),
    discount_type: Joi.string(),
  }),
);

/** The form sends a settled voucher whole, as it was offered, with `amount` added. */
const allocation = Joi.object({
  id: numberField("ID"),
  is_service: Joi.number(),
  is_sample_data: Joi.number(),
  is_paid: numberField("Is paid"),
  is_subscription: flagField("Is Subscription"),
  is_slot: numberField("Is slot"),
  is_invoice_preview: flagField("Is invoice preview"),
  queued_for_delete: Joi.number().required().messages({
    "number.base": "Queued for delete must be a number.",
    "any.required": "Queued for delete is required.",
  }),
  ...orEmpty({
    ...voucherFieldRules,
    default_address_id: numberField("Default address id"),
    type: textField("Type"),
    url: textField("Type"),
    party_id: numberField("Party Id"),
    voucher_number: Joi.string().trim(),
    voucher_date: dateField("Voucher date"),
    grand_total: numberField("Grand total"),
    discount: numberField("discount", "Discount can be number."),
    discount_amount: numberField("discount_amount", "Discount amount can be number."),
    discount_note: Joi.string(),
    member_discount: numberField("member_discount", "member discountmust be a number"),
    supply_type: textField("Supply type", "Supply type must be a string.").trim(),
    ...authors("."),
    external_id: numberField("external_id", "external_idmust be a number"),
    source: textField("source").trim(),
    gstin: textField("GSTIN", "GSTIN can be String.").trim(),
    balance_amount: numberField("Balance amount", "Balance amount must be a number."),
    amount: numberField("Amount", "Amount must be a number."),
    terminal_number: textField("Terminal Number"),
    payment_info_link: textField("payment info link"),
    ...syncFields,
  }),
  roundoff: Joi.any(),
  synced_at: Joi.any(),
  place_of_supply: Joi.any(),
  custom_attributes: Joi.any(),
  metadata: storedMetadata,
  charges: anyRecords,
  items: Joi.array().items(line),
});

/** Checks a new payment of a party. */
export const paymentValidator = Joi.object({
  payment_number: textField("Payment Number").trim(),
  type: textField("Type"),
  mode: textField("Mode").trim().allow("").required(),
  ...orEmpty({
    amount: textField("Amount").trim(),
    party_id: numberField("Party Id"),
    payment_date: Joi.date(),
    status: textField("status").trim(),
    reference_number: textField("Reference Number").trim(),
    ...syncFields,
  }),
  metadata: Joi.object().allow(null),
  custom_attributes: Joi.any(),
  is_sample_data: Joi.number(),
  created_by: numberField("Created By").required(),
  updated_by: numberField("Updated By").required(),
  created_at: dateField("Created At"),
  updated_at: dateField("Update At"),
  balance: Joi.number(),
  selectedVoucher: Joi.array().items(allocation),
}).required();

import { z } from "zod";
import { voucherTypes } from "#shared/documents/voucherTypes.ts";
import { largestAcceptedId } from "#shared/sync/resourceIds.ts";
import { isPlain } from "#shared/values/json.ts";
import { idField, jsonText } from "../../frame/fields.ts";

// Only what a terminal's tables insist on is checked: the ids, the enumerations and the columns that may not be empty.
// Besides, no figure may be one that a terminal would refuse and that ruins every sum it enters, and no figure or date
// one that the page reads but the database does not: the record would look right, and be missing from totals and periods.

const recordId = idField.refine((id) => id <= largestAcceptedId(Date.now()), "The id lies too far in the future");
const oneOf = (...values: [string, ...string[]]) => z.enum(values).nullish();
const filled = z.union([z.string(), z.number()]);
const isFigure = (value: unknown) =>
  typeof value === "string" ? /^-?\d*\.?\d*(e[-+]?\d+)?$/i.test(value) : isPlain(value);
const figure = z
  .unknown()
  // A list of one amount counts as that amount, but the history of edits would not show it.
  .refine(isFigure, "Must be a figure")
  .refine((value) => !(Math.abs(Number(value)) > Number.MAX_SAFE_INTEGER), "The figure is too large")
  .optional();
const amountPaid = figure.refine((amount) => !(Number(amount) < 0), "The amount cannot be negative");
// The database knows no time zone of 15 hours or more.
const isoTime = z.iso.datetime({ local: true, offset: true }).regex(/(?<![+-](1[5-9]|2\d):\d\d)$/);
const isoDate = z.union([z.iso.date(), isoTime]);
const date = z
  .string()
  .refine((text) => isoDate.safeParse(text.replace(" ", "T")).success, "Must be an ISO date")
  .nullish();
const blankableDate = z.union([z.literal(""), date]);
const child = <Shape extends z.ZodRawShape>(shape: Shape) => z.looseObject(shape).nullish();
const children = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z.array(z.looseObject({ id: recordId.nullish(), ...shape })).optional();

/**
 * An object with a `toString` of its own cannot be read as text or figure, nor does the database read one that is nested
 * a thousand levels deep: one such record would fail whole lists.
 */
const isReadable = (value: unknown, levels = 100): boolean =>
  typeof value !== "object" ||
  value === null ||
  (levels > 0 &&
    !Object.hasOwn(value, "toString") &&
    Object.values(value).every((part) => isReadable(part, levels - 1)));
const record = <Shape extends z.ZodRawShape>(shape: Shape) =>
  z
    .unknown()
    .refine((sent) => isReadable(sent), "The record cannot be read")
    .pipe(z.looseObject({ id: recordId, ...shape }));

const itemType = oneOf("goods", "service");
const discountType = oneOf("rate", "amount");
const intervalUnit = z.enum(["day", "week", "month", "year"]);
const allocations = children({ id: recordId, voucher_id: idField, payment_id: idField, amount: amountPaid });
const planDays = z.array(z.looseObject({ training_plan_items: children({ type: oneOf("meal", "exercise") }) }));

export const schemas = {
  party: record({ type: oneOf("customer", "supplier"), party_addresses: children({}) }),
  catalog_product: record({
    type: itemType,
    plan: child({ interval: filled, interval_unit: intervalUnit, pricing_type: oneOf("standard", "member_pricing") }),
    addon: child({ type: z.enum(["one-time", "recurring"]), interval_unit: intervalUnit }),
    setup_fee: child({}),
    product_images: z.array(z.unknown()).nullish(),
  }),
  category: record({ type: oneOf("product", "party", "expense") }),
  voucher: record({
    type: z.enum(voucherTypes),
    supply_type: oneOf("INTRB2B", "INTRB2C", "INTRAB2B", "INTRAB2C"),
    party_id: figure,
    voucher_date: blankableDate,
    due_date: blankableDate,
    created_at: date,
    grand_total: figure,
    voucher_items: children({ type: itemType, discount_type: discountType }),
    voucher_charges: children({}),
    voucher_address: children({ type: oneOf("billing", "shipping") }),
    voucher_payments: allocations,
  }),
  payment: record({
    type: z.enum(["payment_in", "payment_out"]),
    mode: oneOf("cash", "upi", "card"),
    status: oneOf("open", "close"),
    payment_date: blankableDate,
    created_at: date,
    amount: amountPaid,
    voucher_payment: allocations,
  }),
  party_notes: record({ party_id: idField }),
  member: record({ member_name: filled, mobile: filled, member_id: filled }),
  subscription: record({
    status: oneOf("pending", "active", "inactive", "cancelled"),
    subscription_items: children({ type: oneOf("plan", "addon", "setup_fee"), discount_type: discountType }),
    bill_queue: child({}),
  }),
  member_progress: record({ member_id: idField }),
  enquiry: record({
    name: filled,
    status: z.union([filled, z.boolean()]),
    lead_status: z.enum(["new", "open", "interested", "not_interested", "converted", "closed"]),
  }),
  enquiry_notes: record({ enquiry_id: idField, notes: filled }),
  // As a form, a plan's fields are all text.
  training_plan: record({
    type: oneOf("diet", "workout"),
    trainer_id: idField.nullish(),
    is_dynamic: z.coerce.number().optional(),
    plan_days: z.union([planDays, jsonText(planDays)]).optional(),
  }),
};

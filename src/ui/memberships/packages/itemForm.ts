/*
 * Turns a stored item into form values, checks them and turns them back into the fields to save.
 * One set of values covers plans, add-ons and setup fees; itemRules and ownFields pick out by type
 * what matters for each. A plan's renewal may still be unset in the form, so inputs, rules and
 * saving all ask renewalOf, which keeps what is shown, checked and stored the same.
 */
import type { UseFormReturnType } from "@mantine/form";
import { formatHsn, hasHsn } from "#shared/gst/hsn.ts";
import { isShortCycle, LARGEST_PLAN_COUNT } from "#shared/memberships/cycles.ts";
import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import type { PackageItem } from "#ui/catalogue/index.ts";
import { belowHundred, type TypedNumber } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import type { ItemKind, ItemType } from "./itemKinds.ts";
import { SHORTEST_TEXT } from "./packageForm.ts";

export const intervalUnits = [
  { value: "day", label: "Day(s)" },
  { value: "week", label: "Week(s)" },
  { value: "month", label: "Month(s)" },
  { value: "year", label: "Year(s)" },
] as const;

export const addonTypes = [
  { value: "one-time", label: "One-time" },
  { value: "recurring", label: "Recurring" },
] as const;

export const productTypes = [
  { value: "service", label: "Service" },
  { value: "goods", label: "Goods" },
] as const;

/** The form holds the fields of all three kinds, and shows and saves those of one. */
export function toItemValues(item: PackageItem | undefined, defaultTaxCode: string) {
  const { plan, addon, setup_fee } = item ?? {};
  // A plan stores its renewal as a number of bills. A stored 4 opens as "expires" with 4, while 0
  // opens as "renews" with an empty count.
  const cycles = toNumber(plan?.expires_after);
  // New items start from defaults, but a stored item is shown as it is. One without a unit gets an
  // empty unit, which the rules then ask for, and not "UNT"; one without a tax code gets
  // "GST_NONE" and not the default code. The renewal stays null when there is no stored plan,
  // which marks it as not yet chosen.
  return {
    name: item?.name ?? "",
    code: item?.code ?? "",
    description: item?.description ?? "",
    type: item?.type ?? "service",
    hsn: item?.type === "goods" && hasHsn(item.hsn) ? formatHsn(item.hsn) : "",
    unit: item ? (item.unit ?? "") : "UNT",
    sale_price: (item?.sale_price ?? "") as TypedNumber,
    is_tax_included: item ? (item.is_tax_included ?? 0) : 1,
    tax_code: item ? item.tax_code || "GST_NONE" : defaultTaxCode,
    custom_attributes: item?.custom_attributes ?? "{}",
    pricing_type: plan?.pricing_type ?? "standard",
    discount_rate: (plan?.discount_rate || "") as TypedNumber,
    interval: (plan?.interval ?? "") as TypedNumber,
    interval_unit: (plan ?? addon)?.interval_unit ?? "month",
    renewal: plan ? (cycles > 0 ? "expires" : "renews") : null,
    expires_after: (cycles > 0 ? cycles : "") as TypedNumber,
    addonType: addon?.type ?? "one-time",
    is_refundable: isFlagOn(setup_fee?.is_refundable),
  };
}

export type ItemValues = ReturnType<typeof toItemValues>;
export type ItemForm = UseFormReturnType<ItemValues>;

/** Until someone chooses, a plan renews. But a day pass or a trial week is sold once. */
export function renewalOf(values: ItemValues): Pick<ItemValues, "renewal" | "expires_after"> {
  const { renewal, expires_after, interval, interval_unit } = values;
  if (renewal) return { renewal, expires_after };
  // A cycle of 1 day or 1 week gives one bill, whereas 15 days or 1 month renews. This is worked
  // out from the current interval, so it changes as the user types, until a choice is stored.
  return isShortCycle(interval, interval_unit)
    ? { renewal: "expires", expires_after: 1 }
    : { renewal: "renews", expires_after: "" };
}

/**
 * Makes a rule for a required text. Lengths are taken after trimming, as the text is saved
 * trimmed: " AB " counts as 2 and is too short.
 */
function textRule(missing: string, tooShort: string) {
  return (text: string) => {
    if (!text.trim()) return translate(missing);
    return text.trim().length < SHORTEST_TEXT ? translate(tooShort) : null;
  };
}

/**
 * Accepts whole numbers from 1 to LARGEST_PLAN_COUNT. An empty input becomes 0 and is refused, as
 * are 1.5 and -2.
 */
function countRule(typed: TypedNumber) {
  const count = Number(typed);
  return Number.isInteger(count) && count >= 1 && count <= LARGEST_PLAN_COUNT
    ? null
    : translate("Please enter a valid no");
}

/**
 * Rules are keyed by form field, and null means no fault. Those for billing exist for plans alone;
 * for other types the spread of false adds nothing, so hidden plan fields cannot block saving.
 */
export function itemRules({ type, errorLabels }: ItemKind) {
  return {
    name: textRule(errorLabels.noName, errorLabels.shortName),
    code: textRule(errorLabels.noCode, errorLabels.shortCode),
    unit: (unit: string) => (unit ? null : translate("Please enter a unit")),
    sale_price(price: TypedNumber) {
      if (price === "") return translate("Please enter a price");
      // The price is compared after toFixed2, which toItemFields applies too, so the check is on
      // the figure that gets saved.
      return toFixed2(price) > 0 ? null : translate("Please enter a value greater than 0");
    },
    tax_code: (code: string) => (code ? null : translate("Select Tax")),
    ...(type === "plan" && {
      interval: (count: TypedNumber) => (count === "" ? translate("Please enter a bill every") : countRule(count)),
      // A rate left over from member pricing is not checked once the pricing is standard.
      discount_rate: (rate: TypedNumber, { pricing_type }: ItemValues) =>
        pricing_type === "member_pricing" ? belowHundred(rate) : null,
      // Ignores the field's own value and checks the count that renewalOf yields. With 3 months
      // and no choice made, a leftover -1 passes, because the plan renews.
      expires_after(_: TypedNumber, values: ItemValues) {
        const { renewal, expires_after } = renewalOf(values);
        return renewal === "expires" ? countRule(expires_after) : null;
      },
    }),
  };
}

const ownHsn = ({ type, hsn }: ItemValues) => (type === "goods" && hsn ? hsn : null);

/**
 * Gives the fields that one type has beyond those shared by all, leaving out the values that the
 * form holds for the others.
 */
function ownFields(
  type: ItemType,
  values: ItemValues,
  stored: PackageItem | undefined,
): Partial<SubscriptionProductPayload> {
  const { custom_attributes, description, interval_unit, pricing_type } = values;
  if (type === "setup_fee") return { setup_fee: { is_refundable: values.is_refundable ? 1 : 0 } };
  if (type === "addon") {
    const addon = { type: values.addonType, interval_unit };
    // A service keeps the code that it has, but not that of the goods that it was.
    const isOrWasGoods = values.type === "goods" || stored?.type === "goods";
    // Goods send their code, or null when it is blank. Goods turned into a service send null,
    // which clears the code. An add-on that was a service and stays one sends no hsn at all.
    return { custom_attributes, description, addon, ...(isOrWasGoods && { hsn: ownHsn(values) }) };
  }
  const { renewal, expires_after } = renewalOf(values);
  // A renewing plan is saved with 0 bills, the form that toItemValues reads back as "renews". The
  // trial days and setup fee are set on creation and left out of an edit, so an edit sends no
  // value for them.
  const plan = {
    interval: Number(values.interval),
    interval_unit,
    expires_after: renewal === "expires" ? Number(expires_after) : 0,
    pricing_type,
    // One that does not count may be out of range.
    discount_rate: belowHundred(values.discount_rate) ? 0 : toNumber(values.discount_rate),
    ...(!stored && { free_trial_days: 0, setup_fee: 0 }),
  };
  return { custom_attributes, plan };
}

/**
 * Expects values that passed itemRules. Without a stored item the result describes a new, active
 * one; with it, the item keeps its is_active.
 */
export function toItemFields(
  type: ItemType,
  values: ItemValues,
  packageId: number,
  stored?: PackageItem,
): SubscriptionProductPayload {
  return {
    name: values.name.trim(),
    code: values.code.trim(),
    parent_product: packageId,
    sub_type: type,
    type: values.type,
    unit: values.unit,
    sale_price: toFixed2(values.sale_price),
    is_tax_included: values.is_tax_included,
    tax_code: values.tax_code,
    is_subscribable: 1,
    is_active: stored?.is_active ?? 1,
    ...ownFields(type, values, stored),
  };
}

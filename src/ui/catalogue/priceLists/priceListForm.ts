/*
 * Turns a stored price list into form values, checks them, and turns them back into the body that
 * is sent. An edit brings three versions together: the list as the form opened it, as the user
 * left it, and as it is stored now. They all have the shape that toFormValues gives, so they can
 * be compared and merged field by field.
 */
import type { PriceList, PriceListItem } from "#shared/records/priceLists.ts";
import { inEach, mergeEntries } from "#shared/sync/listItems.ts";
import { localDay } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { belowHundred } from "#ui/core/kit/fields/rules.ts";
import { translate } from "#ui/i18n/index.ts";
import { idsIn, itemsOf } from "./items.ts";
import { mergePackages, type PackageChoice } from "./packages.ts";

/** A server may answer one item for each plan. */
function packageChoicesOf(items: PriceListItem[]): PackageChoice[] {
  // The keys are made numbers first, so that items for "7" and 7 fall into one group: plans "8"
  // and [9] become [8, 9].
  const byPackage = Map.groupBy(items, (item) => Number(item.package_id));
  // An item for a product has no package, so its key is NaN or 0 and is dropped here.
  return [...byPackage]
    .filter(([package_id]) => package_id)
    .map(([package_id, own]) => ({ package_id, plan_id: own.flatMap((item) => idsIn(item.plan_id)) }));
}

/**
 * Without a list it gives the blank form of a new one, of type "product".
 */
export function toFormValues(list?: PriceList) {
  const items = list ? itemsOf(list) : [];
  return {
    name: list?.name ?? "",
    code: list?.code ?? "",
    type: list?.type ?? "product",
    discount_rate: list?.discount_rate ?? "",
    is_time_based: isFlagOn(list?.is_time_based),
    start_date: localDay(list?.start_date) || null,
    end_date: localDay(list?.end_date) || null,
    selectedProducts: items.flatMap((item) => idsIn(item.product_id)),
    selectedPackages: packageChoicesOf(items),
  };
}

export type PriceListValues = ReturnType<typeof toFormValues>;

function endDateFault(end: string | null, { is_time_based, start_date }: PriceListValues): string | null {
  if (!is_time_based) return null;
  if (!end) return translate("End date is required");
  // The days are compared as text, which needs them year first. A list that starts and ends on one
  // day passes.
  return start_date && end < start_date ? translate("End date cannot be before the start date") : null;
}

/** The goods or packages of the list's own type: without any, nobody gets its discount. */
const requiredFor = (type: PriceListValues["type"]) => (chosen: readonly unknown[], list: PriceListValues) =>
  list.type === type && chosen.length === 0 ? translate("Add at least one item") : null;

/**
 * Each rule gets the field's value and the whole form, and answers with the fault's text, or null
 * where there is none.
 */
export const priceListRules = {
  name: (name: string) => (name.trim() ? null : translate("Name is required")),
  code: (code: string) => (code.trim() ? null : translate("Code is required")),
  // An empty field holds "", while 0 is a rate and goes on to belowHundred.
  discount_rate: (rate: number | string) => (rate === "" ? translate("Discount rate is required") : belowHundred(rate)),
  start_date: (start: string | null, { is_time_based }: PriceListValues) =>
    is_time_based && !start ? translate("Start date is required") : null,
  end_date: endDateFault,
  selectedProducts: requiredFor("product"),
  selectedPackages: requiredFor("package"),
};

/**
 * A new list sends its dates in any case; an edit sends them only while the list is time based.
 */
export function toPriceListBody(values: PriceListValues, mode: "create" | "edit") {
  const { type, is_time_based, start_date, end_date } = values;
  return {
    name: values.name.trim(),
    code: values.code.trim(),
    type,
    discount_rate: Number(values.discount_rate),
    is_time_based: Number(is_time_based),
    ...((mode === "create" || is_time_based) && { start_date, end_date }),
    items: type === "product" ? values.selectedProducts.map((product_id) => ({ product_id })) : values.selectedPackages,
  };
}

export type PriceListBody = ReturnType<typeof toPriceListBody>;

/** The list as it is `stored` now, with what was changed in its form since that `opened`. */
export function priceListEditOf(opened: PriceListValues, values: PriceListValues, stored: PriceList): PriceListBody {
  const now = toFormValues(stored);
  const versions = { opened, edited: values, stored: now };
  // Both sides' ticks are kept: opened [1, 2], edited [2, 3] and stored [1, 2, 4] give [2, 3, 4].
  const joined = {
    ...values,
    selectedProducts: mergeEntries(
      inEach(versions, ({ selectedProducts }) => selectedProducts),
      (ids) => ids.map(String),
    ),
    selectedPackages: mergePackages(inEach(versions, ({ selectedPackages }) => selectedPackages)),
  };
  // Items only make sense under their type. If the stored type differs from the form's, the form's
  // own items are taken unmerged. The type goes along with changed items, as the flag does with
  // its dates.
  const changes = changedFields(
    toPriceListBody(opened, "edit"),
    toPriceListBody(values.type === now.type ? joined : values, "edit"),
    ["type", "items"],
    ["is_time_based", "start_date", "end_date"],
  );
  // The stored list is the base, so a field that was left alone here keeps what another desk has
  // saved.
  return { ...toPriceListBody(now, "edit"), ...changes };
}

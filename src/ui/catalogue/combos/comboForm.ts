/*
 * Converts a combo between its stored record and the values its form edits, and settles the tax
 * and the merge on saving. `toFormValues` and `toComboFields` are the two directions, and
 * `comboEditOf` runs both sides of an edit through them so that like is compared with like. Rows
 * without a product exist only in the form and are dropped on the way out.
 */
import type { FormValidateInput } from "@mantine/form";
import { randomId } from "@mantine/hooks";
import { ratesOf } from "#shared/gst/lineTax.ts";
import type { Combo, ComboFields } from "#shared/records/combos.ts";
import type { ProductGraph, TaxRow } from "#shared/records/index.ts";
import { inEach, keysOf, mergeEntries } from "#shared/sync/listItems.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toNumber } from "#shared/values/money.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { translate } from "#ui/i18n/index.ts";

interface ItemRow {
  /**
   * Identifies the row in the form only; it is random and is not saved, so it can't match rows
   * between two conversions.
   */
  key: string;
  productId: number | null;
  quantity: number | string;
}

export interface ComboFormValues extends Omit<ComboFields, "sale_price" | "combo_items"> {
  sale_price: number | string;
  items: ItemRow[];
}

export const itemRow = (productId: number | null = null, quantity = 1): ItemRow => ({
  key: randomId(),
  productId,
  quantity,
});

/**
 * Without a combo this gives the blank form: tax included set to 1 and a single empty row. A
 * stored combo without items also gets that one row, so there is something to fill in.
 */
export function toFormValues(combo?: Combo): ComboFormValues {
  const items = combo?.combo_items.map((item) => itemRow(Number(item.component_product_id), item.quantity)) ?? [];
  return {
    name: combo?.name ?? "",
    code: combo?.code ?? "",
    sale_price: combo?.sale_price ?? "",
    tax_code: combo?.tax_code ?? "",
    is_tax_included: Number(!combo || isFlagOn(combo.is_tax_included)),
    items: items.length > 0 ? items : [itemRow()],
  };
}

type TaxedGoods = ReadonlyMap<number, Pick<ProductGraph, "tax_code">>;

/** The whole bears the heaviest tax among its goods. */
function heaviestTax({ items }: ComboFormValues, goods: TaxedGoods, taxList: readonly TaxRow[]): string {
  // Rows without a product add no code, while a product that is unknown or has no tax counts as
  // GST_NONE.
  const codes = items.flatMap(({ productId }) => (productId ? goods.get(productId)?.tax_code || "GST_NONE" : []));
  const weightOf = (code: string) => {
    const { rate, cessRate } = ratesOf(taxList, code);
    return rate + cessRate;
  };
  // `toSorted` is stable, so among equally heavy codes the first row's wins. With no goods chosen
  // the result is an empty string.
  return codes.toSorted((a, b) => weightOf(b) - weightOf(a))[0] ?? "";
}

/** The tax that was chosen, also before the form `opened`; else it goes with the goods. */
export function comboTax(
  values: ComboFormValues,
  opened: ComboFormValues,
  ...taxesOfGoods: [TaxedGoods, readonly TaxRow[]]
): string {
  // An untouched code that equals the heaviest tax of the goods at opening counts as derived, not
  // chosen, and follows later changes of goods. If the form opened at 5% with 5% goods and an 18%
  // product is added, the 18% code results; had it opened at 12% with those goods, 12% would stay.
  const isAsOpened = values.tax_code === opened.tax_code;
  const isChosen = values.tax_code && !(isAsOpened && opened.tax_code === heaviestTax(opened, ...taxesOfGoods));
  return isChosen ? values.tax_code : heaviestTax(values, ...taxesOfGoods);
}

/** A field that is merely empty is marked without a text. */
export const comboRules: FormValidateInput<ComboFormValues> = ({ name, code, sale_price, items }) => ({
  name: !name.trim() || null,
  code: !code.trim() || null,
  sale_price: sale_price === "" || null,
  items: items.some(({ productId }) => productId) ? null : translate("Add at least one item"),
  ...Object.fromEntries(
    items.map(({ productId, quantity }, index) => [
      `items.${index}.quantity`,
      productId && toNumber(quantity) <= 0 ? translate("Please enter a valid quantity") : null,
    ]),
  ),
});

/**
 * `toNumber` is applied here because the number inputs may hold text while being edited.
 */
export function toComboFields({ items, ...values }: ComboFormValues): ComboFields {
  return {
    ...values,
    sale_price: toNumber(values.sale_price),
    combo_items: items.flatMap(({ productId, quantity }) =>
      productId ? { component_product_id: productId, quantity: toNumber(quantity) } : [],
    ),
  };
}

/** The combo as it is `stored` now, with what was changed in its form since that `opened`. */
export function comboEditOf(opened: ComboFormValues, values: ComboFormValues, stored: Combo): ComboFields {
  // All three states take the same conversion, so a difference in form or type, such as text
  // against number, isn't mistaken for an edit.
  const before = toComboFields(opened);
  const after = toComboFields(values);
  const now = toComboFields(toFormValues(stored));
  // Items are merged entry by entry, matched by product id, since the list as a whole would
  // otherwise replace what was stored meanwhile.
  const combo_items = mergeEntries(
    inEach({ opened: before, edited: after, stored: now }, (fields) => fields.combo_items),
    (items) => keysOf(items.map((item) => item.component_product_id)),
  );
  // Stored fields are the base and edits go on top. If the price went from 100 to 120 in the form
  // while the name was changed elsewhere, the result has the new name and 120.
  return { ...now, ...changedFields(before, { ...after, combo_items }) };
}

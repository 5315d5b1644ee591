/*
 * Lets a bill's line search for goods by name or code, and turns the choice into a cart item.
 * `useItemOptions` builds the list that `ItemPicker` takes as `items`, which stays undefined until
 * the products are there. The side of the voucher's family decides both whether combos are offered
 * and which price the options show. A chosen option goes through `cartItemFromProduct`, a name
 * typed for new goods through `typedCartItem`, and both reach the line by `onChange`.
 */
import { Badge, Group, Text } from "@mantine/core";
import { useMemo } from "react";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { ProductOption, useOfferedCombos, useProducts } from "#ui/catalogue/index.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";
import { familyOf } from "../../families.ts";
import { type BillLine, isFilled } from "../../sale/bill.ts";
import { cartItemFromProduct, type Sellable, typedCartItem } from "../../sale/cartItems.ts";
import { itemField } from "../focus.ts";
import classes from "./Cart.module.css";
import { holdsSerial, takeItem } from "./typedItem.ts";

export type ItemOption = ProductGraph | Sellable;

/** What the item search offers: the catalogue and, on the sales side, the combos. */
export function useItemOptions(type: VoucherType): readonly ItemOption[] | undefined {
  const { data: products } = useProducts();
  // Called on the purchase side too, since a hook may not depend on a condition; the combos are
  // dropped further down.
  const combos = useOfferedCombos();
  const sellsCombos = familyOf(type).side === "sales";
  return useMemo(() => {
    if (!products) return undefined;
    // A combo is reshaped to stand beside products. `||` replaces an empty unit as well as a
    // missing one, while `??` falls back to the combo's own id only where `api_id` is null or
    // undefined.
    const bundles = (sellsCombos ? combos : []).map(
      (combo): Sellable => ({ ...combo, id: combo.api_id ?? combo.id, unit: combo.unit || "UNT", sub_type: "combo" }),
    );
    return [...products, ...bundles];
  }, [products, combos, sellsCombos]);
}

function ComboOption({ combo }: { combo: Sellable }) {
  return (
    <Group justify="space-between" gap="sm" wrap="nowrap">
      <div>
        {combo.name} <Badge size="xs">{translate("Combo")}</Badge>
        <Text size="xs" opacity={0.7}>
          {combo.code}
        </Text>
      </div>
      <PriceText fixed price={combo.sale_price} fw={500} />
    </Group>
  );
}

const kindShowing = (price: "sale_price" | "cost_price"): PickerKind<ItemOption> => ({
  // Without a code the label would end in a space, so it is trimmed.
  labelOf: ({ name, code }) => `${name} ${code ?? ""}`.trim(),
  keywordsOf: ({ name, code }) => [name, code],
  take: takeItem,
  // Products are told from combos by the key `inventories`, so a combo must not carry one. `price`
  // matters to products alone.
  renderOption: (item) =>
    "inventories" in item ? <ProductOption product={item} price={item[price]} /> : <ComboOption combo={item} />,
});

const kinds = { sales: kindShowing("sale_price"), purchase: kindShowing("cost_price") };

interface ItemPickerProps {
  type: VoucherType;
  line: BillLine;
  items: readonly ItemOption[] | undefined;
  onChange(item: CartItem | null): void;
  /** Told of a name that has no goods yet, and by "" that it is gone. */
  onLeave(typed: string): void;
}

export function ItemPicker({ type, line, items, onChange, onLeave }: ItemPickerProps) {
  return (
    <Picker
      id={itemField(line.key)}
      aria-label={translate("Item")}
      placeholder={translate("Search by Name / Code")}
      classNames={{ input: classes.field }}
      dropdownWidth={420}
      clearable
      kind={kinds[familyOf(type).side]}
      options={items}
      left={line.open?.typed}
      onLeave={onLeave}
      value={
        isFilled(line) ? { id: line.product_id ?? 0, name: line.product_name ?? "", code: line.product_code } : null
      }
      onChange={(chosen) => onChange(chosen && cartItemFromProduct(chosen, type))}
      action={{
        // Empty text and text with a serial number give no label. While the items load, only a run
        // of 14 digits counts as a serial, as there are no known names to compare with.
        label: (typed) => typed && !holdsSerial(typed, items ?? []) && `${translate("Add")} "${typed}"`,
        run: (typed) => onChange(typedCartItem(typed)),
      }}
    />
  );
}

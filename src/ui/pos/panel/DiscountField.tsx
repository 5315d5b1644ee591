import { Group, NativeSelect } from "@mantine/core";
import type { DiscountType } from "#shared/records/index.ts";
import { Advice } from "#ui/core/kit/fields/advice.tsx";
import { BillFigureInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { selectCurrency, selectIsGstEnabled } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { discountRefusal } from "#ui/vouchers/index.ts";
import { keepDiscountKind } from "../engine/discounts.ts";
import type { PosView } from "../engine/PosEngine.tsx";
import { focusProductSearch } from "../keys/focus.ts";

/** Below an order discount, which comes off after GST. */
export function OrderDiscountAdvice({ totals }: Pick<PosView, "totals">) {
  if (!useAppSelector(selectIsGstEnabled)) return null;
  return (
    <Advice lines={2}>
      {totals.orderDiscount > 0 &&
        totals.sums.tax_total > 0 &&
        translate(
          "GST is paid on the full price. For a lower price, discount the items. Enter old goods in exchange as a purchase.",
        )}
    </Advice>
  );
}

interface Discount {
  type: DiscountType;
  value: number;
}

interface DiscountFieldProps {
  /** For assistive tools: the names of the value and of its kind. */
  label: string;
  kindLabel: string;
  discount: Discount;
  /** The amount that the discount comes off. */
  base: number;
  onChange(discount: Discount): void;
}

/** A discount in percent or as an amount. One that is more than the whole is marked. */
export function DiscountField({ label, kindLabel, discount, base, onChange }: DiscountFieldProps) {
  const currency = useAppSelector(selectCurrency);
  return (
    <Group gap={4} wrap="nowrap">
      <BillFigureInput
        size="xs"
        w={68}
        notation="percent"
        isPercentage={discount.type === "rate"}
        placeholder="0"
        aria-label={translate(label)}
        value={discount.value}
        error={Boolean(discountRefusal(discount, base))}
        onChange={(value) => onChange({ ...discount, value })}
        onKeyDown={({ key, currentTarget }) => {
          if (key !== "Enter") return;
          // On the touch screen, which has no such search, no field then has the keyboard.
          currentTarget.blur();
          focusProductSearch();
        }}
      />
      <NativeSelect
        size="xs"
        w={52}
        data-field="discount_type"
        aria-label={translate(kindLabel)}
        data={[
          { value: "rate", label: "%" },
          { value: "amount", label: currency },
        ]}
        value={discount.type}
        onChange={({ currentTarget }) => {
          const type = currentTarget.value === "amount" ? "amount" : "rate";
          keepDiscountKind(type);
          onChange({ type, value: discount.value });
        }}
      />
    </Group>
  );
}

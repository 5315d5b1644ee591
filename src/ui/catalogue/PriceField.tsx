/*
 * Joins a money input and a tax mode select into one form control, so that two form fields are
 * edited side by side. The caller passes each field's form properties, and `disabled` covers both
 * inputs.
 */
import { Select, type SelectProps } from "@mantine/core";
import type { ComponentProps } from "react";
import { besideInput } from "#ui/core/kit/fields/besideInput.tsx";
import { MoneyInput } from "#ui/core/kit/fields/FigureInput.tsx";
import { translateOptions } from "#ui/core/kit/fields/options.ts";
import { translate } from "#ui/i18n/index.ts";

/**
 * The values are the numbers 1 and 0, so the form field behind `taxMode` holds a number, not a
 * boolean.
 */
const taxModes = [
  { value: 1, label: "With Tax" },
  { value: 0, label: "Without Tax" },
];

interface PriceFieldProps {
  label: string;
  price: ComponentProps<typeof MoneyInput>;
  taxMode: SelectProps<number>;
  disabled?: boolean;
}

/** A price, and whether it includes tax. Each takes a form's properties for its field. */
export function PriceField({ label, price, taxMode, disabled }: PriceFieldProps) {
  // The select has no visible label, so its `aria-label` joins the two, as in "Tax: Sale Price".
  return (
    <MoneyInput
      label={translate(label)}
      placeholder={translate("Enter Price")}
      withAsterisk={!disabled}
      disabled={disabled}
      inputContainer={besideInput(
        <Select
          aria-label={`${translate("Tax")}: ${translate(label)}`}
          w={130}
          data={translateOptions(taxModes)}
          disabled={disabled}
          {...taxMode}
        />,
      )}
      {...price}
    />
  );
}

import { type ComponentProps, useState } from "react";
import { plainFigure, roundQuantity, toNumber } from "#shared/money.ts";

const FOUR_DECIMALS = /^\d*(\.\d{0,4})?$/;
const TWO_DECIMALS = /^\d*(\.\d{0,2})?$/;

const notations = {
  quantity: { pattern: FOUR_DECIMALS, placeholder: "0", show: (quantity: number) => String(roundQuantity(quantity)) },
  percent: { pattern: TWO_DECIMALS, placeholder: "%", show: String },
  money: { pattern: TWO_DECIMALS, placeholder: "0.00", show: (amount: number) => amount.toFixed(2) },
};

export type Notation = keyof typeof notations;

type FieldProps = Pick<
  ComponentProps<"input">,
  "placeholder" | "inputMode" | "autoComplete" | "onChange" | "onFocus" | "onBlur"
>;

/**
 * Makes a text field take a number of 0 or more. What was typed stays as typed, such as "12.", until the field is left.
 * No digit is dropped for a limit, which would leave another number than was meant: its owner marks a figure that is
 * too large, and refuses to save it.
 */
export function useDecimalText(
  value: number,
  take: (value: number) => void,
  notation: Notation = "quantity",
): FieldProps & { value: string } {
  const { pattern, placeholder, show } = notations[notation];
  const [typed, setTyped] = useState<string | null>(null);
  return {
    placeholder,
    inputMode: "decimal",
    autoComplete: "off",
    value: typed ?? (value ? show(value) : ""),
    onChange({ currentTarget }) {
      const text = plainFigure(currentTarget.value);
      if (!pattern.test(text)) return;
      setTyped(text);
      take(toNumber(text));
    },
    onFocus: ({ currentTarget }) => currentTarget.select(),
    onBlur: () => setTyped(null),
  };
}

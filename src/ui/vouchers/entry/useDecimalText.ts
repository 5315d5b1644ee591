import { type ComponentProps, useState } from "react";
import { toNumber } from "#shared/money.ts";

const FOUR_DECIMALS = /^\d{0,10}(\.\d{0,4})?$/;
const TWO_DECIMALS = /^\d{0,10}(\.\d{0,2})?$/;

const notations = {
  quantity: { pattern: FOUR_DECIMALS, placeholder: "0", show: String },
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
 * `take` refuses a keystroke by answering false.
 */
export function useDecimalText(
  value: number,
  take: (value: number) => unknown,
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
      const text = currentTarget.value.replaceAll(",", "").trim();
      if (pattern.test(text) && take(toNumber(text)) !== false) setTyped(text);
    },
    onFocus: ({ currentTarget }) => currentTarget.select(),
    onBlur: () => setTyped(null),
  };
}

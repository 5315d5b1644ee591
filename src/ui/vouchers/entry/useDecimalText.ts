import { type ComponentProps, useState } from "react";
import { toNumber } from "#shared/money.ts";

const DECIMAL = /^\d{0,10}(\.\d{0,4})?$/;

type FieldProps = Pick<ComponentProps<"input">, "inputMode" | "autoComplete" | "onChange" | "onFocus" | "onBlur">;

/**
 * Makes a text field take a number of 0 or more. What was typed stays as typed, such as "12.", until the field is left.
 * `take` refuses a keystroke by answering false.
 */
export function useDecimalText(value: number, take: (value: number) => unknown): FieldProps & { value: string } {
  const [typed, setTyped] = useState<string | null>(null);
  return {
    inputMode: "decimal",
    autoComplete: "off",
    value: typed ?? (value ? String(value) : ""),
    onChange({ currentTarget }) {
      const text = currentTarget.value.replaceAll(",", "").trim();
      if (DECIMAL.test(text) && take(toNumber(text)) !== false) setTyped(text);
    },
    onFocus: ({ currentTarget }) => currentTarget.select(),
    onBlur: () => setTyped(null),
  };
}

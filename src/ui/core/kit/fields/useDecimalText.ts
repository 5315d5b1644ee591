import { type ChangeEvent, type ComponentProps, useState } from "react";
import { plainFigure, roundQuantity, toNumber } from "#shared/money.ts";
import { figureOf } from "./pasteFigure.ts";
import { selectFigure } from "./selectFigure.ts";
import { typeFigure } from "./typeFigure.ts";

const notations = {
  quantity: { decimals: 4, placeholder: "0", show: (quantity: number) => String(roundQuantity(quantity)) },
  percent: { decimals: 2, placeholder: "%", show: String },
  money: { decimals: 2, placeholder: "0.00", show: (amount: number) => amount.toFixed(2) },
};

/** The keys stop at the last decimal that counts. What is pasted may have more of them, and is rounded. */
function figureIn({ currentTarget, nativeEvent }: ChangeEvent<HTMLInputElement>, decimals: number): string | null {
  const isPasted = (nativeEvent as InputEvent).inputType === "insertFromPaste";
  const text = isPasted ? figureOf(currentTarget.value) : plainFigure(currentTarget.value).replace("%", "");
  if (text === undefined || !/^\d*\.?\d*$/.test(text)) return null;
  if ((text.split(".")[1] ?? "").length <= decimals) return text;
  return isPasted ? Number(text).toFixed(decimals) : null;
}

export type Notation = keyof typeof notations;

type FieldProps = Pick<
  ComponentProps<"input">,
  | "placeholder"
  | "inputMode"
  | "autoComplete"
  | "onChange"
  | "onBlur"
  | "onBeforeInputCapture"
  | keyof typeof selectFigure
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
  const { decimals, placeholder, show } = notations[notation];
  const [typed, setTyped] = useState<string | null>(null);
  return {
    placeholder,
    inputMode: "decimal",
    autoComplete: "off",
    value: typed ?? (value ? show(value) : ""),
    onChange(event) {
      const text = figureIn(event, decimals);
      if (text === null) return;
      setTyped(text);
      take(toNumber(text));
    },
    onBeforeInputCapture: typeFigure,
    ...selectFigure,
    onBlur({ currentTarget }) {
      // Whoever looks something up in another window goes on typing afterwards.
      if (document.activeElement !== currentTarget) setTyped(null);
    },
  };
}

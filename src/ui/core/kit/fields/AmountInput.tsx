import { TextInput, type TextInputProps } from "@mantine/core";
import { type Notation, useDecimalText } from "./useDecimalText.ts";

interface DecimalInputProps extends Omit<TextInputProps, "value" | "onChange"> {
  value: number;
  onChange(value: number): void;
}

const rightAligned = { input: { textAlign: "right" } } as const;

/** A figure of 0 or more, such as a quantity. It takes whatever is typed; `error` marks what will not be saved. */
export function DecimalInput({ value, onChange, notation, ...input }: DecimalInputProps & { notation?: Notation }) {
  return <TextInput styles={rightAligned} {...useDecimalText(value, onChange, notation)} {...input} />;
}

export function AmountInput(props: DecimalInputProps) {
  return <DecimalInput notation="money" {...props} />;
}

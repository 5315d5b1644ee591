/*
 * Joins a number to a right-aligned text field through useDecimalText; the caller's other props
 * are spread last, so a `styles` of its own replaces the alignment.
 */
import { TextInput, type TextInputProps } from "@mantine/core";
import { useDecimalText } from "#ui/vouchers/index.ts";

interface DecimalInputProps extends Omit<TextInputProps, "value" | "onChange"> {
  value: number;
  /** Refuses the keystroke by answering false. */
  onChange(value: number): unknown;
}

const rightAligned = { input: { textAlign: "right" } } as const;

export function DecimalInput({ value, onChange, ...input }: DecimalInputProps) {
  return <TextInput styles={rightAligned} {...useDecimalText(value, onChange)} {...input} />;
}

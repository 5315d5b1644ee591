import { NumberInput, type NumberInputProps } from "@mantine/core";
import { translate } from "#ui/i18n/index.ts";
import { refusing } from "./refusal.ts";

type WholeNumberInputProps = Omit<NumberInputProps, "max"> & { max?: number };

/** A count of 0 or more. It refuses a decimal point, without which 7.5 would be 75, and what is above its `max`. */
export function WholeNumberInput({ value, error, max, ...input }: WholeNumberInputProps) {
  const isTooLarge = max !== undefined && Number(value) > max;
  const hasPoint = String(value ?? "").includes(".");
  const message = hasPoint ? translate("Please enter a whole number") : translate("Please enter a valid no");
  const fault = hasPoint || isTooLarge ? message : null;
  return <NumberInput allowNegative={false} {...input} {...refusing(fault)} value={value} error={error || fault} />;
}

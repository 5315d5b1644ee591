import { NumberInput, type NumberInputProps } from "@mantine/core";
import { selectCurrency } from "../../settings/selectors.ts";
import { useAppSelector } from "../../store/hooks.ts";

/** An amount of money that is not negative, in whole paise. Its value is a number, or the text while that is none. */
export function MoneyInput(props: NumberInputProps) {
  const currency = useAppSelector(selectCurrency);
  return (
    <NumberInput
      leftSection={currency}
      leftSectionPointerEvents="none"
      placeholder="0"
      allowNegative={false}
      decimalScale={2}
      {...props}
    />
  );
}

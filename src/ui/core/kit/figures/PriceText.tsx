import { Text, type TextProps } from "@mantine/core";
import { type Amount, formatAmount, formatFixedAmount, toFixed2 } from "#shared/values/money.ts";
import { selectCurrency } from "../../settings/selectors.ts";
import { useAppSelector } from "../../store/hooks.ts";

interface PriceForm {
  /** Whole rupees. */
  roundOff?: boolean;
  /** Always two decimals, so that the figures of a column line up. */
  fixed?: boolean;
}

export function formatPrice(price: Amount, currency: string, { roundOff, fixed }: PriceForm = {}): string {
  const value = roundOff ? Math.round(toFixed2(price)) : toFixed2(price);
  return `${value < 0 ? "-" : ""}${currency} ${(fixed ? formatFixedAmount : formatAmount)(Math.abs(value))}`;
}

/** Writes an amount in the business's currency, for places that take a plain text. */
export function useFormatPrice(): (price: Amount, form?: PriceForm) => string {
  const currency = useAppSelector(selectCurrency);
  return (price, form) => formatPrice(price, currency, form);
}

export function PriceText({ price, roundOff, fixed, ...text }: { price: Amount } & PriceForm & TextProps) {
  const format = useFormatPrice();
  return (
    <Text span inherit textWrap="nowrap" {...text}>
      {format(price, { roundOff, fixed })}
    </Text>
  );
}

/*
 * Shows a party's balance as an amount without its sign, which colour and words tell instead.
 */
import { Text, type TextProps } from "@mantine/core";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";

/** A party's balance with the way that it is owed. */
export function BalanceText({ balance, ...text }: { balance: number } & TextProps) {
  // A balance of -50 reads as 50 To Pay in red; zero is dimmed and has no words. The caller's
  // props come last and can replace the colour.
  return (
    <Text span inherit textWrap="nowrap" c={balance > 0 ? "green.8" : balance < 0 ? "red.8" : "dimmed"} {...text}>
      <PriceText price={Math.abs(balance)} />
      {balance !== 0 && ` ${balance > 0 ? translate("To Collect") : translate("To Pay")}`}
    </Text>
  );
}

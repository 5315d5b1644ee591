/*
 * Shows a price with a dimmed note of whether tax is included, leaving it to `isFlagOn` how a null
 * `included` is read.
 */
import { Text } from "@mantine/core";
import { isFlagOn } from "#shared/values/flags.ts";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { translate } from "#ui/i18n/index.ts";

export function PriceWithTaxMode({ price, included }: { price: number | null; included: number | null }) {
  return (
    <>
      <PriceText price={price} />{" "}
      <Text span size="xs" c="dimmed">
        {isFlagOn(included) ? translate("With Tax") : translate("Without Tax")}
      </Text>
    </>
  );
}

import { Text } from "@mantine/core";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, type EnteredVoucher, filledLines } from "../sale/bill.ts";
import { focusField, priceField } from "./focus.ts";

const newLines = (bill: Bill) => filledLines(bill).filter(({ product_id }) => !product_id);

/**
 * A new item without a price is often a misspelt name, or a quantity in the wrong field. False when the user turns back to
 * its price.
 */
export async function confirmNewGoods({ bill }: EnteredVoucher): Promise<boolean> {
  const unpriced = newLines(bill).filter(({ item_price }) => !item_price);
  const [first] = unpriced;
  if (!first) return true;
  const isMeant = await confirm({
    title: "No price?",
    message: (
      <>
        {translate("Not yet among your products, and without a price:")}
        {unpriced.map(({ key, product_name }) => (
          <Text key={key} fw={600}>
            {product_name}
          </Text>
        ))}
      </>
    ),
    confirmLabel: "Save anyway",
    danger: true,
  });
  if (!isMeant) focusField(priceField(first.key));
  return isMeant;
}

/** Goods that were typed on a purchase have been listed with one price for buying and selling: the supplier's. */
export function warnOfNewGoods(bill: Bill): void {
  const hasNewGoods = newLines(bill).some(({ type }) => type !== "service");
  if (!hasNewGoods || voucherRules[bill.type].side === "sales") return;
  notify.warning("New items are sold at their purchase price until you set their sale price.", { duration: 10_000 });
}

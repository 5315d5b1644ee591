import { Text } from "@mantine/core";
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { toNumber } from "#shared/values/money.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { translate } from "#ui/i18n/index.ts";
import { type BillLine, type EnteredVoucher, filledLines } from "../sale/bill.ts";
import { focusField, priceField } from "./focus.ts";

/** Asks about those of the lines that have no price. False when the user turns back to the first one's. */
export async function confirmUnpriced(lines: BillLine[], consequence: string): Promise<boolean> {
  const unpriced = lines.filter(({ item_price }) => !item_price);
  const [first] = unpriced;
  if (!first) return true;
  const isMeant = await confirm({
    title: "No price?",
    message: (
      <>
        {consequence}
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

/**
 * Goods that were imported without a price would be sold for nothing each time. A supplier's free goods and a refund of 0 are
 * usual, and so are free services.
 */
export function confirmPrices({ bill, opened }: Pick<EnteredVoucher, "bill" | "opened">): Promise<boolean> {
  const { side, balance } = voucherRules[bill.type];
  const isSold = side === "sales" && balance >= 0;
  const agreed = new Set(opened?.items.filter(({ item_price }) => !toNumber(item_price)).map(({ id }) => id));
  const sold = filledLines(bill).filter(
    ({ id, product_id, type }) => isSold && product_id && type !== "service" && !agreed.has(Number(id)),
  );
  return confirmUnpriced(sold, translate("The customer would get this for nothing:"));
}

import { Text } from "@mantine/core";
import type { ProductRow } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { sumMoney, sumQuantities, toFixed2, toPaise } from "#shared/values/money.ts";
import { products } from "#ui/catalogue/index.ts";
import { formatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectCurrency } from "#ui/core/settings/selectors.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { type Bill, filledLines } from "../sale/bill.ts";

type Listed = Pick<ProductRow, "id" | "name" | "type" | "cost_price" | "is_tax_included_for_purchase">;

/** 100 with 18% tax is 84.75 on the supplier's bill, which comes to 100.01. */
const ROUNDING_PAISE = 2;

/**
 * The goods of a purchase that cost more than their product says, with both prices. What one piece came to is counted after
 * discounts and free pieces, and with tax where the product's price has it. What a customer gives in exchange has no usual
 * price.
 */
export function dearerGoods(bill: Bill, list: readonly Listed[]): { name: string; paid: number; listed: number }[] {
  if (bill.party?.type === "customer") return [];
  const byProduct = Map.groupBy(filledLines(bill), ({ product_id }) => product_id);
  return list.flatMap(({ id, name, type, cost_price, is_tax_included_for_purchase }) => {
    const lines = byProduct.get(id);
    if (!lines || type === "service") return [];
    const total = isFlagOn(is_tax_included_for_purchase) ? "net_total" : "taxable_value";
    const quantity = sumQuantities(lines.map((line) => line.quantity));
    const paid = toFixed2(sumMoney(lines.map((line) => line[total])) / quantity);
    const listed = toFixed2(cost_price);
    return toPaise(paid) - toPaise(listed) > ROUNDING_PAISE ? [{ name, paid, listed }] : [];
  });
}

/** Only one at a time: it stays long, and others would cover the next form, or keep a failure waiting. */
let notice = "";

/** Profit is counted by the cost prices. Changing them is left to the user, as boxes and exchanged goods would spoil them. */
export const warnOfDearerGoods =
  (bill: Bill): AppThunk =>
  (_, getState) => {
    if (bill.type !== "purchase_invoice") return;
    const currency = selectCurrency(getState());
    const dearer = dearerGoods(bill, products.select(getState()).data?.products ?? []);
    if (dearer.length === 0) return;
    const text = (price: number) => formatPrice(price, currency, { fixed: true });
    const prices = dearer.map(({ name, paid, listed }) => `${name}: ${text(paid)} (${text(listed)})`);
    notify.dismiss(notice);
    notice = notify.warning(
      <Text inherit mah={150} style={{ overflowY: "auto" }}>
        {translate(
          "These cost more than their product says. Enter the new purchase price there, and check the sale price:",
        )}{" "}
        {prices.join(", ")}
      </Text>,
      { duration: 60_000 },
    );
  };

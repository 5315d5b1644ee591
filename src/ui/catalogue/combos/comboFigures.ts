/*
 * Derives the figures shown for a combo from its stored record, the current product list and its
 * sales. Component rows are computed on each call from today's product records, so a price change
 * alters the amounts of existing combos. The sales figures depend on the order of the list,
 * because the period is read from its two ends.
 */
import type { Combo } from "#shared/records/combos.ts";
import type { ProductGraph } from "#shared/records/index.ts";
import { daysBetween } from "#shared/time/dates.ts";
import { sumMoney, toNumber } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";

export type ComboTransaction = ApiData<"getComboSales">[number];

/** One product of a combo at today's prices. A product that has since been deleted counts nothing. */
export interface Component {
  name: string;
  code: string | null;
  quantity: number;
  unitPrice: number;
  amount: number;
}

export function componentsOf(combo: Combo, products: ReadonlyMap<number, ProductGraph>): Component[] {
  // Product ids are converted with `Number` because the map is keyed by number and a text id would
  // miss. A combo item of 3 at a price of 40 gives an amount of 120.
  return combo.combo_items.map((item) => {
    const product = products.get(Number(item.component_product_id));
    const quantity = toNumber(item.quantity);
    const unitPrice = toNumber(product?.sale_price);
    return {
      name: product?.name ?? `#${item.component_product_id}`,
      code: product?.code ?? null,
      quantity,
      unitPrice,
      amount: unitPrice * quantity,
    };
  });
}

export const componentsText = (components: Component[]) =>
  components.map(({ name, code, quantity }) => `${name}${code ? ` [${code}]` : ""} x${quantity}`).join(", ");

/** The transactions come newest first. */
export function comboStats(transactions: readonly ComboTransaction[]) {
  const unitsSold = transactions.reduce((sum, { totalQty }) => sum + totalQty, 0);
  // Both end days count, so a gap of 3 days gives 4, and 12 units sold then make 3 per day. The
  // `days || 1` below keeps the division from a zero or NaN period.
  const days = daysBetween(transactions.at(-1)?.voucher_date, transactions[0]?.voucher_date) + 1;
  return {
    lifetimeSales: transactions.length,
    unitsSold,
    profit: sumMoney(transactions.map(({ profit }) => profit)),
    unitsPerDay: unitsSold / (days || 1),
  };
}

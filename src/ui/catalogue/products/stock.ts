import { ratesOf } from "#shared/gst/lineTax.ts";
import { unitCost } from "#shared/gst/unitCost.ts";
import type { ProductGraph, TaxRow } from "#shared/records/index.ts";
import { formatQuantity, toFixed2, toNumber } from "#shared/values/money.ts";

export const stockOf = (product: Pick<ProductGraph, "inventories">) => toNumber(product.inventories[0]?.quantity);

export const stockText = (product: ProductGraph) => `${formatQuantity(stockOf(product))} ${product.unit || "PCS"}`;

/** By the rule of `stockValue` in the back end's catalogue. Without GST there are no taxes. */
export function stockValue(product: ProductGraph, taxes: readonly TaxRow[] = []): number {
  const { rate, cessRate } = ratesOf(taxes, product.tax_code);
  return toFixed2(Math.max(stockOf(product), 0) * unitCost(product, { tax_rate: rate, cess_rate: cessRate }));
}

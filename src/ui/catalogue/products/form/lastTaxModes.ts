import { parseRecord } from "#shared/values/json.ts";
import type { ProductFormValues } from "./productForm.ts";

type TaxModes = Pick<ProductFormValues, "is_tax_included" | "is_tax_included_for_purchase">;

// Each business on this machine has its own way of writing prices.
const keyOf = (tenantId: number | undefined) => `productTaxModes:${tenantId}`;

/** A new product's prices include tax, or not, as those of the last one that was made here. */
export const lastTaxModes = (tenantId: number | undefined): Partial<TaxModes> =>
  parseRecord(localStorage.getItem(keyOf(tenantId))) ?? {};

export function rememberTaxModes(tenantId: number | undefined, product: TaxModes): void {
  const { is_tax_included, is_tax_included_for_purchase } = product;
  localStorage.setItem(keyOf(tenantId), JSON.stringify({ is_tax_included, is_tax_included_for_purchase }));
}

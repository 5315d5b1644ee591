/*
 * Makes the item that a bill line starts from, out of a catalogue product or a typed name. Both
 * ways fill in a random code where there is none to take over.
 */
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import type { ProductRow } from "#shared/records/index.ts";

export type Sellable = Pick<ProductRow, "id" | "name"> & Partial<ProductRow>;

function randomNumericCode(length = 12): string {
  // Joined as text, so leading zeros stay and the length is exact.
  return Array.from({ length }, () => Math.floor(Math.random() * 10)).join("");
}

/** A product at the price of the voucher's side. */
export function cartItemFromProduct(product: Sellable, type: VoucherType): CartItem {
  // Price and tax-included flag must come from the same side, or the tax would be worked out
  // wrongly.
  const isSale = voucherRules[type].side === "sales";
  return {
    product_id: product.id,
    product_name: product.name,
    product_code: product.code || randomNumericCode(),
    hsn: product.hsn,
    item_price: isSale ? product.sale_price : product.cost_price,
    is_tax_included: isSale ? product.is_tax_included : product.is_tax_included_for_purchase,
    tax_code: product.tax_code,
    unit: product.unit,
    type: product.type ?? "goods",
    sub_type: product.sub_type,
  };
}

/** An item that is not in the catalogue yet. */
export function typedCartItem(name: string): CartItem {
  // No `product_id` is set, which is how saving tells that a product is to be made.
  const terms = { unit: "UNT", type: "goods", tax_code: "GST_NONE", is_tax_included: true } as const;
  return { product_name: name, product_code: randomNumericCode(), ...terms };
}

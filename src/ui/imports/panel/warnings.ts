// What may go as it stands, though what comes of it is hardly meant. While GST is off, the list of taxes is empty.
import { buildVoucherLine } from "#shared/gst/voucherLine.ts";
import { type Cells, filledIn } from "#shared/imports/rows.ts";
import type { PartyRow, PartyType, ProductRow, TaxRow } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { toPaise } from "#shared/values/money.ts";

export interface Warning {
  message: string;
  /** The rows that it is about. */
  count: number;
}

interface Row<Kind extends "product" | "voucher" | "membership"> {
  cells: Cells<Kind>;
}

export type StoredProduct = Pick<
  ProductRow,
  "name" | "code" | "tax_code" | "is_tax_included" | "is_tax_included_for_purchase"
>;

export type StoredPlan = Partial<Pick<ProductRow, "code" | "sale_price" | "tax_code" | "is_tax_included">>;

export type StoredParty = Pick<PartyRow, "name" | "phone_number" | "type">;

const unlessNone = (warnings: Warning[]) => warnings.filter(({ count }) => count > 0);

/** Finds the product that a row means, by its code or name. */
function finderIn(products: readonly StoredProduct[]) {
  const byCode = new Map(products.map((product) => [matchKey(product.code), product]));
  const byName = new Map(products.map((product) => [matchKey(product.name), product]));
  return ({ code, name }: Pick<Cells<"product">, "code" | "name">) => {
    const named = byName.get(matchKey(name));
    if (!filledIn(code)) return named;
    return byCode.get(matchKey(code)) ?? (filledIn(named?.code ?? "") ? undefined : named);
  };
}

const taxedCodes = (taxList: readonly TaxRow[]) =>
  new Set<unknown>(taxList.filter(({ rate }) => rate > 0).map(({ code }) => code));

/** GST has had neither since September 2025. */
const ENDED_RATES = [12, 28];

export function productWarnings(
  rows: readonly Row<"product">[],
  products: readonly StoredProduct[],
  taxList: readonly TaxRow[],
): Warning[] {
  if (taxList.length === 0) return [];
  const find = finderIn(products);
  const taxed = taxedCodes(taxList);
  const isPricedWithoutTax = (product?: StoredProduct) =>
    taxed.has(product?.tax_code) &&
    !(isFlagOn(product?.is_tax_included) && isFlagOn(product?.is_tax_included_for_purchase));
  return unlessNone([
    {
      message:
        "These items are priced without tax, and a tax rate in the file makes their prices include it. To prevent that, leave the rate empty. Items:",
      count: rows.filter(({ cells }) => Number(cells.tax_rate) > 0 && isPricedWithoutTax(find(cells))).length,
    },
    {
      message: "New items without a tax rate will be sold without GST. Items:",
      count: rows.filter(({ cells }) => !cells.tax_rate.trim() && !find(cells)).length,
    },
    {
      message: "The GST rates of 12% and 28% ended in September 2025. Enter the rates of today. Items:",
      count: rows.filter(({ cells }) => ENDED_RATES.includes(Number(cells.tax_rate))).length,
    },
  ]);
}

export function untaxedWarnings(
  rows: readonly Row<"voucher">[],
  products: readonly StoredProduct[],
  taxList: readonly TaxRow[],
): Warning[] {
  if (taxList.length === 0) return [];
  const find = finderIn(products);
  const taxed = taxedCodes(taxList);
  function lacksTax({ product_code: code, product_name: name, item_price, tax_percentage }: Cells<"voucher">): boolean {
    const product = find({ code, name });
    return !tax_percentage.trim() && Number(item_price) > 0 && (!product || taxed.has(product.tax_code));
  }
  return unlessNone([
    {
      message: "These rows have no tax rate, and will come in without GST. Rows:",
      count: rows.filter(({ cells }) => lacksTax(cells)).length,
    },
  ]);
}

export function membershipWarnings(
  rows: readonly Row<"membership">[],
  plan: StoredPlan,
  taxList: readonly TaxRow[],
): Warning[] {
  const { taxable_value } = buildVoucherLine({ ...plan, item_price: plan.sale_price, quantity: 1 }, { taxList });
  return unlessNone([
    {
      message:
        "A file is for one plan: all its members get the one chosen above. Rows whose price is not that plan's price without tax:",
      count: rows.filter(({ cells }) => toPaise(cells.sales_price) !== toPaise(taxable_value)).length,
    },
  ]);
}

/** A bill goes to whoever has its phone number, whatever name it bears. */
export function partyWarnings(
  rows: readonly (Row<"voucher"> | Row<"membership">)[],
  parties: readonly StoredParty[],
  type: PartyType,
): Warning[] {
  // Where a customer and a supplier share a number, the one of the bill's type comes last, and counts.
  const inOrder = parties.toSorted((a, b) => Number(a.type === type) - Number(b.type === type));
  const holders = new Map(inOrder.map(({ phone_number, name }) => [phone_number, name]));
  function isBilledToAnother({ cells: { party_phone, party_name } }: (typeof rows)[number]): boolean {
    const holder = holders.get(party_phone) ?? party_name;
    holders.set(party_phone, holder);
    return matchKey(holder) !== matchKey(party_name);
  }
  return unlessNone([
    {
      message:
        "These rows have the phone number of a party with another name, and will be billed to that one. To prevent that, give each party a number of its own. Rows:",
      count: rows.filter(isBilledToAnother).length,
    },
  ]);
}

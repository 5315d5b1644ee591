import type { FormErrors, UseFormReturnType } from "@mantine/form";
import { formatHsn, hasHsn } from "#shared/gst/hsn.ts";
import { USUAL_LOW_STOCK_LIMIT } from "#shared/records/catalogue.ts";
import type { ProductGraph, ProductRecord, ProductType } from "#shared/records/index.ts";
import { formatDate, nowTimestamp } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { roundPositiveMoney, roundUnitPrice, sumQuantities, toNumber } from "#shared/values/money.ts";
import { readText } from "#shared/values/texts.ts";
import { changedFields } from "#ui/core/kit/fields/edits.ts";
import { translate } from "#ui/i18n/index.ts";
import { stockOf } from "../stock.ts";

export interface StockAdjustment {
  /** Negative for a subtraction. */
  quantity: number;
  remarks: string;
}

export interface ProductFormValues {
  type: ProductType;
  name: string;
  category_id: number | null;
  code: string;
  unit: string;
  low_stock_limit: number | string;
  sale_price: number | string;
  is_tax_included: number;
  cost_price: number | string;
  is_tax_included_for_purchase: number;
  hsn: string;
  tax_code: string;
  /** What it would be taxed at as the other type. */
  other_tax_code: string;
  description: string;
  custom_attributes: string;
  image: string | null;
  adjustment: StockAdjustment;
}

export type ProductForm = UseFormReturnType<ProductFormValues>;

export const noAdjustment: StockAdjustment = { quantity: 0, remarks: "Opening stock" };

/** Goods start at the "Default Tax" of the business, if it has chosen one. */
export function defaultTaxCode(type: ProductType, chosen?: string | null): string {
  if (type === "service") return "GST_18";
  return chosen && chosen !== "GST_NONE" ? chosen : "GST_5";
}

/** The form of a stored product, or of a new one of which a few fields are known. That has its tax also while GST is off. */
export function toFormValues(product: Partial<ProductGraph>, chosenTax?: string | null): ProductFormValues {
  // A new product starts with tax included. A stored one without the flag is billed without, and reads so.
  const taxMode = (flag: unknown) => Number(isFlagOn(flag ?? !product.id));
  const type = product.type ?? "goods";
  return {
    type,
    name: product.name ?? "",
    category_id: toNumber(product.category_id) || null,
    code: product.code ?? "",
    unit: product.unit || "PCS",
    low_stock_limit: product.low_stock_limit ?? "",
    sale_price: product.sale_price || "",
    is_tax_included: taxMode(product.is_tax_included),
    cost_price: product.cost_price || "",
    is_tax_included_for_purchase: taxMode(product.is_tax_included_for_purchase),
    hsn: hasHsn(product.hsn) ? formatHsn(product.hsn) : "",
    tax_code: product.tax_code || (product.id ? "GST_NONE" : defaultTaxCode(type, chosenTax)),
    other_tax_code: defaultTaxCode(type === "service" ? "goods" : "service", chosenTax),
    description: product.description ?? "",
    custom_attributes: product.custom_attributes ?? "{}",
    image: product.product_images?.[0]?.image ?? null,
    adjustment: noAdjustment,
  };
}

const priceRules = {
  sale_price: {
    round: roundPositiveMoney,
    missing: { message: "Sale price is required" },
    invalid: { message: "Please enter valid sale price" },
    tooLow: { message: "Sale price must be greater than 0" },
  },
  cost_price: {
    round: roundUnitPrice,
    missing: { message: "Cost price is required" },
    invalid: { message: "Please enter valid cost price" },
    tooLow: { message: "Cost price must be greater than 0" },
  },
};

function priceError(values: ProductFormValues, field: keyof typeof priceRules): string | null {
  const price = values[field];
  const { round, missing, invalid, tooLow } = priceRules[field];
  if (price === "") return translate(missing.message);
  if (!Number.isFinite(Number(price))) return translate(invalid.message);
  return round(price) > 0 ? null : translate(tooLow.message);
}

function codeError(code: string, catalogue: readonly ProductGraph[], ownId?: number): string | null {
  const wanted = matchKey(code);
  if (!wanted) return ownId ? translate("Code is required") : translate("Please enter product code");
  const isTaken = catalogue.some((other) => other.id !== ownId && matchKey(other.code) === wanted);
  return isTaken ? translate("Code already exists") : null;
}

export function validateProduct(
  values: ProductFormValues,
  catalogue: readonly ProductGraph[],
  ownId?: number,
): FormErrors {
  return {
    name: values.name.trim() ? null : translate("Please enter Product name"),
    code: codeError(values.code, catalogue, ownId),
    sale_price: priceError(values, "sale_price"),
    cost_price: values.type === "goods" ? priceError(values, "cost_price") : null,
  };
}

/** A new product's stock row is made from its opening movement; an edit logs a movement only when there is one. */
function stockFields({ type, adjustment }: ProductFormValues, userId: number, stored?: ProductGraph) {
  if (type === "service") return {};
  const row = { warehouse_id: 1, created_by: userId, updated_by: userId };
  const quantity = sumQuantities([stored && stockOf(stored), adjustment.quantity]);
  return {
    inventories: [{ ...row, quantity }],
    stock: stored && adjustment.quantity === 0 ? [] : [{ ...row, ...adjustment }],
  };
}

/** The product's columns as the form has them. */
function columnsOf({ image: _image, adjustment: _adjustment, other_tax_code: _other, ...fields }: ProductFormValues) {
  return {
    ...fields,
    name: fields.name.trim(),
    code: readText(fields.code).trim(),
    sale_price: roundPositiveMoney(fields.sale_price),
    cost_price: roundUnitPrice(fields.cost_price),
    hsn: fields.hsn || null,
    // To the other terminals, an emptied limit would say nothing. 0 would silence the alerts.
    low_stock_limit: toNumber(fields.low_stock_limit === "" ? USUAL_LOW_STOCK_LIMIT : fields.low_stock_limit),
  };
}

const imagesOf = ({ image }: ProductFormValues) => ({ product_images: image ? [{ image }] : [] });

export function toProductRecord(values: ProductFormValues, userId: number): ProductRecord {
  const now = nowTimestamp();
  const stamps = { created_by: userId, updated_by: userId, created_at: now, updated_at: now };
  const low_stock_limit = values.low_stock_limit === "" ? null : toNumber(values.low_stock_limit);
  return { ...columnsOf(values), low_stock_limit, ...stamps, ...imagesOf(values), ...stockFields(values, userId) };
}

/** What was changed in the form since it `opened`, for the product as it is stored now. */
export function toProductEdit(
  opened: ProductFormValues,
  values: ProductFormValues,
  stored: ProductGraph,
  userId: number,
): ProductRecord {
  const { name, code, sale_price, cost_price } = stored;
  return {
    // The back end requires these in every edit.
    name,
    code: code ?? "",
    sale_price: toNumber(sale_price),
    cost_price: toNumber(cost_price),
    ...changedFields(
      columnsOf(opened),
      columnsOf(values),
      ["sale_price", "is_tax_included"],
      ["cost_price", "is_tax_included_for_purchase"],
    ),
    created_by: stored.created_by ?? userId,
    updated_by: userId,
    updated_at: nowTimestamp(),
    ...(values.image !== opened.image && imagesOf(values)),
    ...stockFields(values, userId, stored),
  };
}

const COUNTER_KEY = "barcode_counter";

/** Twelve digits: the day, the end of the clock, and a counter that parts two codes of the same moment. */
export function generateCode(storage: Pick<Storage, "getItem" | "setItem">, now = Date.now()): string {
  const counter = Math.trunc(toNumber(storage.getItem(COUNTER_KEY))) + 1;
  storage.setItem(COUNTER_KEY, String(counter));
  return `${formatDate(now, "YYMMDD")}${String(now).slice(-4)}${String(counter % 100).padStart(2, "0")}`;
}

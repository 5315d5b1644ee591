/*
 * Turns a cart item, a plan or a saved line into a line with its full set of figures. New lines
 * and plans go through `calculateFigures`, which cleans the inputs with `termsOf`, has
 * `calculateLineTax` do the arithmetic and rounds the money. Saved lines share the cleaning but
 * skip the arithmetic, so later changes to tax rates leave them as they were.
 */
import type { ProductType } from "../records/catalogue.ts";
import type { DiscountType } from "../records/columns.ts";
import { isFlagOn } from "../values/flags.ts";
import { type Amount, roundPositiveMoney, toNumber } from "../values/money.ts";
import { calculateLineTax, type GstParts, type LineTerms, lineValue, roundEach, type TaxOptions } from "./lineTax.ts";

/** What the arithmetic reads of a line. */
interface PricedItem extends LineTerms {
  item_price?: Amount;
  quantity?: Amount;
  /**
   * A code that the tax list lacks bears no GST, but the line's own cess still applies.
   */
  tax_code?: string | null;
  is_tax_included?: boolean | number | string | null;
  /**
   * Empty or null counts as `rate`.
   */
  discount_type?: DiscountType | "" | null;
}

/** What a line says about its product; carried along unchanged. */
interface LineDetails {
  id?: number | string;
  product_id?: number | null;
  warehouse_id?: number | null;
  product_name?: string | null;
  product_code?: string | null;
  hsn?: number | string | null;
  exp_date?: string | null;
  mfg_date?: string | null;
  unit?: string | null;
  type?: ProductType | null;
  sub_type?: string | null;
  created_at?: string | null;
}

export type CartItem = LineDetails & PricedItem;

export interface LineFigures extends GstParts {
  item_price: number;
  quantity: number;
  /** Price times quantity, as `lineValue` has it. */
  subtotal: number;
  is_tax_included: 0 | 1;
  /** In percent, whichever way the discount was given. */
  item_discount: number;
  item_discount_amount: number;
  tax_code: string | null;
  net_total: number;
  /**
   * Equal to `net_total` on a line worked out here; a saved line keeps the two as stored.
   */
  grand_total: number;
  discount_type: DiscountType;
}

export interface VoucherLine extends LineDetails, LineFigures {
  /**
   * Null until the line belongs to a saved voucher.
   */
  voucher_id: number | null;
  product_id: number | null;
}

export interface LineOptions extends TaxOptions {
  /** The line's own by default, else `rate`. */
  discountType?: DiscountType;
}

/**
 * Copies by name, so that old figures or other extra fields on the item do not slip into the
 * result. A product id of 0 becomes null.
 */
function detailsOf(item: LineDetails) {
  const { id, warehouse_id, product_name, product_code, hsn, exp_date, mfg_date, unit, type, created_at } = item;
  const copied = { id, warehouse_id, product_name, product_code, hsn, exp_date, mfg_date, unit, type, created_at };
  return { ...copied, product_id: item.product_id || null, sub_type: item.sub_type || null };
}

/**
 * The inputs in clean form, shared by new and saved lines so that both read flags, missing amounts
 * and an empty discount type alike.
 */
function termsOf(item: PricedItem) {
  const item_price = toNumber(item.item_price);
  const quantity = toNumber(item.quantity);
  return {
    item_price,
    quantity,
    subtotal: lineValue(item_price, quantity),
    tax_code: item.tax_code ?? null,
    is_tax_included: isFlagOn(item.is_tax_included) ? 1 : 0,
    discount_type: item.discount_type || "rate",
  } as const;
}

function calculateFigures(item: PricedItem, options: LineOptions): LineFigures {
  const terms = termsOf(item);
  // The caller's choice beats the line's own, and is what the result reports as `discount_type`.
  const discountType = options.discountType ?? terms.discount_type;
  // The three percentages are taken out of `money` so that the money rounding below does not touch
  // them. The raw item goes in as `cartItem` because an empty `cess_rate` must still be told from
  // 0: empty takes the code's cess, 0 switches it off.
  const { tax_rate, cess_rate, discount_percent, ...money } = calculateLineTax({
    ...options,
    taxCode: item.tax_code,
    isTaxIncluded: terms.is_tax_included === 1,
    cartItem: item,
    discountType,
    quantity: terms.quantity,
    itemPrice: terms.item_price,
  });
  // For 500 × 3 with 150 off as an amount, at 12% between states: the discount is 10 percent, 1350
  // is taxable, IGST is 162 and the total 1512.
  const { discount_amount, ...taxes } = roundEach(money, roundPositiveMoney);
  return {
    ...terms,
    ...taxes,
    tax_rate,
    cess_rate,
    item_discount: discount_percent,
    item_discount_amount: discount_amount,
    grand_total: taxes.net_total,
    discount_type: discountType,
  };
}

/**
 * Works out every figure of a line. The result names its cess rate, so a caller that
 * changes a line's tax code empties `cess_rate` to get the new code's.
 */
export function buildVoucherLine(item: CartItem, options: LineOptions = {}): VoucherLine {
  return { ...detailsOf(item), voucher_id: null, ...calculateFigures(item, options) };
}

interface PlanItem extends CartItem {
  code?: string | null;
  product?: { name?: string | null } | null;
  plan?: { created_at?: string | null } | null;
  expires_after?: Amount;
  trial_days?: Amount;
  interval?: Amount;
  interval_unit?: string | null;
  setup_fee?: Amount;
}

/** The line of a membership plan, add-on or setup fee. */
export function buildPlanLine(item: PlanItem, options: LineOptions = {}) {
  // These are passed on as they are; unlike in `detailsOf`, a product id of 0 stays 0.
  const { id, product_id, expires_after, trial_days, interval, unit, interval_unit, setup_fee } = item;
  const figures = calculateFigures(item, options);
  // The product's name wins over the line's, and `product_code` over `code`. `net_taxable_amount`
  // is price times quantity before any discount, and the creation date is the plan's, not the
  // line's.
  return {
    id,
    product_id,
    expires_after,
    trial_days,
    interval,
    unit,
    interval_unit,
    setup_fee,
    ...figures,
    product_name: item.product?.name || item.product_name,
    code: item.product_code || item.code,
    net_taxable_amount: figures.subtotal,
    created_at: item.plan?.created_at,
    sub_type: item.sub_type || null,
  };
}

/**
 * Stored figures may be missing or not yet numbers, hence `Amount` for each.
 */
type StoredLine = CartItem & { voucher_id?: number | null } & {
  [Figure in keyof GstParts | "subtotal" | "net_total" | "grand_total"]?: Amount;
};

/** A saved line as the form holds it. Nothing is worked out again, so an old bill keeps its figures. */
export function normalizeVoucherLine(line: StoredLine): VoucherLine {
  // Supplies the cleaned inputs, and a subtotal for lines that stored none or 0: 100 × 2 gives
  // 200.
  const terms = termsOf(line);
  return {
    ...detailsOf(line),
    ...terms,
    voucher_id: line.voucher_id || null,
    subtotal: toNumber(line.subtotal) || terms.subtotal,
    item_discount: toNumber(line.item_discount),
    tax_rate: toNumber(line.tax_rate),
    cess_rate: toNumber(line.cess_rate),
    item_discount_amount: roundPositiveMoney(line.item_discount_amount),
    taxable_value: roundPositiveMoney(line.taxable_value),
    cgst: roundPositiveMoney(line.cgst),
    sgst: roundPositiveMoney(line.sgst),
    igst: roundPositiveMoney(line.igst),
    cess: roundPositiveMoney(line.cess),
    tax_total: roundPositiveMoney(line.tax_total),
    net_tax: roundPositiveMoney(line.tax_total),
    net_total: roundPositiveMoney(line.net_total),
    grand_total: roundPositiveMoney(line.grand_total),
  };
}

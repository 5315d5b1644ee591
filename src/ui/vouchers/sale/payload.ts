/*
 * Turns a bill and its worked-out totals into the one object that the back end stores for a sale.
 * `prepareVoucherPayload` calculates no tax itself: figures come from `BillTotals` and from the
 * lines, and are only picked by key, rounded and renamed. Lines pass through `filledLines` first,
 * so spare rows are not sent. A bill with `stored` set keeps its creation fields out of the
 * payload, since those belong to the first save alone.
 */
import { voucherRules } from "#shared/documents/voucherTypes.ts";
import { supplyTo } from "#shared/gst/placeOfSupply.ts";
import type { SaleOrderPayload, VoucherLinePayload } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { toFixed2, toNumber } from "#shared/values/money.ts";
import { familyOf } from "../families.ts";
import { type Bill, type BillLine, type BillParty, filledLines } from "./bill.ts";
import type { BillTotals } from "./totals.ts";

// The back end refuses keys that it does not know, so everything sent is named here.

const lineKeys = [
  "product_name",
  "product_code",
  "hsn",
  "exp_date",
  "mfg_date",
  "unit",
  "type",
  "sub_type",
  "item_price",
  "quantity",
  "subtotal",
  "item_discount",
  "item_discount_amount",
  "discount_type",
  "is_tax_included",
  "taxable_value",
  "tax_code",
  "tax_rate",
  "cgst",
  "sgst",
  "igst",
  "cess_rate",
  "cess",
  "tax_total",
  "net_tax",
  "net_total",
  "grand_total",
] as const;

/**
 * These sums are sent as text with two decimals, 118 as "118.00".
 */
const sumKeys = [
  "subtotal",
  "taxable_value",
  "tax_total",
  "cgst_total",
  "sgst_total",
  "igst_total",
  "cess_total",
] as const;

/**
 * Picks by `lineKeys` instead of spreading the line, so form-only fields such as `key` or
 * `addsGst` stay behind. A new column has to be added to `lineKeys` to be sent.
 */
function linePayload(line: BillLine): VoucherLinePayload {
  const fields = Object.fromEntries(lineKeys.map((key) => [key, line[key]]));
  // A line typed by hand has no product, and then the key is left out altogether.
  return line.product_id ? { ...fields, product_id: line.product_id } : fields;
}

/** Without an order discount, the voucher's discount columns sum up those of its lines. */
function discountColumns({ orderDiscount: given }: Bill, { orderDiscount, linesTotal, sums }: BillTotals) {
  if (orderDiscount === 0) return { discount: sums.discount, discount_amount: toFixed2(sums.discount_amount) };
  // Worked out from the rounded amount, 10 % of a small bill would read 10.01 %.
  const percent = given?.type === "rate" ? given.value : (orderDiscount / linesTotal) * 100;
  // An amount of 50 off lines of 1000 is sent as 5 percent, next to the 50 itself.
  return { discount: toFixed2(percent), discount_amount: orderDiscount };
}

/**
 * `homeState` also serves as the place of supply of a bill that names none.
 */
interface Author {
  userId: number | undefined;
  homeState: number | null;
}

/** A bill as `saveSalesOrder` and `editSalesOrder` take it. */
export function prepareVoucherPayload(
  bill: Bill & { party: BillParty },
  totals: BillTotals,
  author: Author,
): SaleOrderPayload {
  const { type, party, voucher_number, notes, reference, tnc, custom_attributes, billing } = bill;
  const { mode, reference_number } = bill.payment;
  const now = nowTimestamp();
  // A bill without a date of its own gets the moment of saving, which is then also the fallback
  // for its due date.
  const voucher_date = bill.voucher_date ?? now;
  // The lines were taxed by the bill's own place, so an older voucher without one does not take its party's now.
  const { place_of_supply, supply_type } = supplyTo(party, author.homeState, bill.place_of_supply ?? author.homeState);
  // A bill of zero counts as paid too, and a paid bill is sent without a due date.
  const isPaid = totals.balance <= 0;
  // "billing" repeats the billing address; "none" gives null, which is sent as an empty object.
  const shipping = { billing, other: bill.shipping, none: null }[bill.shipTo];
  return {
    type,
    voucher_number,
    voucher_date,
    notes,
    reference,
    tnc,
    custom_attributes,
    ...Object.fromEntries(sumKeys.map((key) => [key, totals.sums[key].toFixed(2)])),
    ...discountColumns(bill, totals),
    due_date: familyOf(type).hasDueDate && !isPaid ? (bill.due_date ?? voucher_date) : null,
    roundoff: totals.roundoff,
    member_discount: totals.memberDiscount,
    grand_total: totals.payable,
    paid_amount: totals.receivedNow,
    is_paid: isPaid,
    party: party.id ? { id: party.id, name: party.name } : { name: party.name, phone_number: party.phone_number },
    place_of_supply,
    supply_type,
    ...(bill.stored && party.gstin && { gstin: party.gstin }),
    addresses: { billing: billing ?? {}, shipping: shipping ?? {} },
    metadata: {
      has_shipping: bill.shipTo !== "none",
      ...(totals.orderDiscount > 0 && { order_discount_type: bill.orderDiscount?.type }),
    },
    items: filledLines(bill).map(linePayload),
    charges: bill.charges
      .filter((charge) => charge.charge_type.trim() || toNumber(charge.charge_value))
      .map(({ charge_type, charge_value }) => ({
        charge_type: charge_type.trim(),
        charge_value: toFixed2(charge_value),
      })),
    payment: { mode, reference_number, amount: totals.receivedNow, type: voucherRules[type].settledBy },
    updated_by: author.userId,
    updated_at: now,
    ...(!bill.stored && { created_by: author.userId, created_at: now, is_closed: 0 }),
  };
}

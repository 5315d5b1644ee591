import type { Dayjs } from "dayjs";
import { localDay } from "#shared/dates.ts";
import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { buildVoucherLine } from "#shared/gst/voucherLine.ts";
import { without } from "#shared/json.ts";
import { subtractMoney, toFixed2 } from "#shared/money.ts";
import type { PaymentMode } from "#shared/records/index.ts";
import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import { type VoucherType, voucherRules } from "#shared/voucherTypes.ts";
import type { Party, Product } from "./masters.ts";
import type { SampleSet } from "./sampleSet.ts";

export interface Line {
  product: Product;
  quantity: number;
  /** In percent. */
  discount?: number;
}

export interface Deal {
  type: VoucherType;
  /** The walk-in customer when absent. */
  party?: Party;
  lines: Line[];
  notes?: string;
}

function priceLine({ product, quantity, discount = 0 }: Line, type: VoucherType, isSameState: boolean) {
  const isSale = voucherRules[type].side === "sales";
  const item = {
    product_id: product.id,
    warehouse_id: 1,
    product_name: product.name,
    product_code: product.code,
    hsn: product.hsn,
    unit: product.unit,
    type: product.type,
    tax_code: product.tax_code,
    item_price: isSale ? product.sale_price : product.cost_price,
    is_tax_included: isSale ? product.is_tax_included : product.is_tax_included_for_purchase,
    item_discount: discount,
    quantity,
  };
  return buildVoucherLine(item, { isSameState });
}

export function addVoucher(set: SampleSet, at: Dayjs, homeState: number, { type, party, lines, notes = "" }: Deal) {
  const placeOfSupply = party?.place_of_supply ?? homeState;
  const isSameState = placeOfSupply === homeState;
  const items = lines.map((line) => priceLine(line, type, isSameState));
  const totals = sumVoucherTotals(items);
  const grandTotal = Math.round(totals.grand_total);
  const creditDays = party?.credit_period ?? 0;
  const isCashSale = type === "sales_invoice" && creditDays === 0;

  return set.add("voucher", at, (id) => ({
    type,
    voucher_number: set.documentNumber(type),
    voucher_date: at.toISOString(),
    payment_terms: creditDays,
    due_date: isCashSale ? null : localDay(at.add(creditDays, "day").toDate()),
    party_id: party?.id ?? WALK_IN_PARTY_ID,
    gstin: party?.gstin ?? null,
    place_of_supply: placeOfSupply,
    supply_type: `${isSameState ? "INTRA" : "INTR"}${party?.gstin ? "B2B" : "B2C"}`,
    subtotal: toFixed2(totals.subtotal),
    taxable_value: toFixed2(totals.taxable_value),
    tax_total: toFixed2(totals.tax_total),
    cgst_total: toFixed2(totals.cgst_total),
    sgst_total: toFixed2(totals.sgst_total),
    igst_total: toFixed2(totals.igst_total),
    cess_total: toFixed2(totals.cess_total),
    discount: totals.discount,
    discount_amount: toFixed2(totals.discount_amount),
    member_discount: 0,
    roundoff: subtractMoney(grandTotal, totals.grand_total),
    grand_total: grandTotal,
    is_closed: 0,
    notes,
    metadata: { has_shipping: false },
    voucher_items: items.map((item) => ({
      ...without({ ...item }, ["net_tax", "sub_type"]),
      ...set.row(at),
      voucher_id: id,
    })),
    voucher_charges: [],
    voucher_address: (party?.party_addresses ?? []).map((address) => ({
      ...address,
      ...set.row(at),
      voucher_id: id,
      type: "billing",
    })),
  }));
}

export type Voucher = ReturnType<typeof addVoucher>;

export function addPayment(set: SampleSet, at: Dayjs, voucher: Voucher, amount: number, mode: PaymentMode): void {
  const type = voucherRules[voucher.type].settledBy;
  set.add("payment", at, (id) => ({
    type,
    payment_number: set.documentNumber(type),
    payment_date: localDay(at.toDate()),
    party_id: voucher.party_id,
    amount,
    mode,
    reference_number: mode === "cash" ? null : String(set.between(100_000_000, 999_999_999)),
    balance: 0,
    status: "close",
    voucher_payment: [{ ...set.row(at), voucher_id: voucher.id, payment_id: id, amount }],
  }));
}

/*
 * Supplies a business's settings and a voucher of any length for drawing invoices. `sampleVoucher`
 * builds its lines from their index alone and sums its totals from them, so the same count gives
 * the same voucher each time and the figures agree with one another.
 */
import type { BusinessSettings } from "#shared/records/settings.ts";
import { sumMoney, toFixed2 } from "#shared/values/money.ts";
import type { VoucherViewLine, VoucherViewRecord } from "#ui/invoices/model/voucherView.ts";

export const sampleSettings: BusinessSettings = {
  business_name: "Kaveri Hardware & Home Stores",
  business_address: "118, Cross Cut Road, Gandhipuram",
  city: "Coimbatore",
  state: "33",
  place_of_supply: "33",
  pincode: "641012",
  business_phone: "9000054321",
  gstin: "33AAAAK4821M1ZP",
  pan: "AAAAK4821M",
  card_holder_name: "Kaveri Hardware",
  account_number: "50100234567890",
  ifsc_code: "TOWN0001234",
  bank: "Town Co-operative Bank",
  branch_name: "Gandhipuram",
  upi_payment: "kaveri.stores@townbank",
  terms_and_conditions: "Goods once sold will not be taken back or exchanged. Subject to Coimbatore jurisdiction.",
};

/**
 * Lines take these in turn, so the fifth line has the first name again. They mix scripts and
 * lengths.
 */
const names = [
  "बासमती चावल प्रीमियम",
  "Stainless steel pressure cooker with induction base and glass lid, 5 litres",
  "நல்லெண்ணெய் செக்கு",
  "Toned milk",
];

/** Every line can be found again by its code: SKU001, SKU002 and so on. */
function sampleLine(index: number): VoucherViewLine {
  // Index 0 gives 1 × 240, index 1 gives 2 × 64999 and index 2 gives 2.5 × 310, so a few lines
  // already show a large amount and a fractional quantity.
  const [quantity, price] = [index % 5 === 2 ? 2.5 : 1 + (index % 3), index === 1 ? 64999 : 240 + 35 * index];
  // Every fourth line, from index 1, has 10 % off. There 129998 less 12999.80 leaves a taxable
  // value of 116998.20.
  const discount = index % 4 === 1 ? toFixed2(quantity * price * 0.1) : 0;
  const taxable = toFixed2(quantity * price - discount);
  // All the tax is IGST, as the buyer's state 27 differs from the seller's 33. A taxable value of
  // 240 bears 67.20 of tax and 28.80 of cess, 336 in total.
  const [tax, cess] = [toFixed2(taxable * 0.28), toFixed2(taxable * 0.12)];
  return {
    product_name: names[index % names.length],
    product_code: `SKU${String(index + 1).padStart(3, "0")}`,
    hsn: index % 2 === 0 ? 401 : 73239390,
    quantity,
    unit: "Nos",
    item_price: price,
    subtotal: quantity * price,
    item_discount: discount && 10,
    item_discount_amount: discount,
    taxable_value: taxable,
    tax_rate: 28,
    igst: tax,
    tax_total: tax,
    cess_rate: 12,
    cess,
    net_total: sumMoney([taxable, tax, cess]),
  };
}

/** An inter-state sale with cess, charges, a member discount, a round-off and a part payment. */
export function sampleVoucher(lineCount: number): VoucherViewRecord {
  const items = Array.from({ length: lineCount }, (_, index) => sampleLine(index));
  const total = (key: "taxable_value" | "igst" | "cess" | "net_total" | "item_discount_amount") =>
    sumMoney(items.map((item) => item[key]));
  // 62.75 is the sum of the two charges below and 25 is the member discount, so a change to either
  // must be made here too. One line gives 336 + 62.75 - 25 = 373.75, hence a grand total of 374
  // and a round-off of 0.25.
  const unrounded = sumMoney([total("net_total"), 62.75, -25]);
  const address = {
    name: "शर्मा ट्रेडर्स",
    address: "Shop 14, Laxmi Market, Station Road",
    city: "Pune",
    state: 27,
    pincode: "411001",
  };
  return {
    type: "sales_invoice",
    voucher_number: "INV/25-26/0042",
    voucher_date: "2025-12-08",
    due_date: "2026-01-07",
    place_of_supply: 27,
    party: { name: "Sharma Traders", phone_number: "9000011111", gstin: "27AAAPS7310R1Z4", pan: "AAAPS7310R" },
    address: [address, { ...address, name: "முருகன் ஸ்டோர்ஸ்", city: "Panaji", state: 30, pincode: "403001" }],
    custom_attributes: JSON.stringify({
      4: { name: "Vehicle No", value: "TN 38 AB 1234" },
      7: { name: "E-way Bill", value: "181000609270" },
    }),
    items,
    charges: [{ charge_value: 50 }, { charge_value: 12.75 }],
    member_discount: 25,
    discount_amount: total("item_discount_amount"),
    taxable_value: total("taxable_value"),
    igst_total: total("igst"),
    tax_total: total("igst"),
    cess_total: total("cess"),
    roundoff: toFixed2(Math.round(unrounded) - unrounded),
    grand_total: Math.round(unrounded),
    paid_amount: 100,
    notes: "Deliver before noon.",
  };
}

/*
 * Builds one fixed sales invoice with four lines. Each line's tax and net amount are computed from
 * quantity, price and discount, while the voucher's totals are written out as constants.
 */
import type { VoucherViewLine, VoucherViewRecord } from "./voucherView.ts";

const TAX_RATE = 18;

/**
 * `discount` is an amount for the whole line, not per piece: 2 × 1200 - 200 gives 2200 taxable.
 */
function line(
  name: string,
  code: string,
  hsn: number,
  quantity: number,
  unit: string,
  price: number,
  discount = 0,
): VoucherViewLine {
  const taxable = quantity * price - discount;
  const tax = (taxable * TAX_RATE) / 100;
  return {
    product_name: name,
    product_code: code,
    hsn,
    quantity,
    unit,
    item_price: price,
    item_discount_amount: discount,
    item_discount: (100 * discount) / (quantity * price),
    taxable_value: taxable,
    tax_rate: TAX_RATE,
    cgst: tax / 2,
    sgst: tax / 2,
    tax_total: tax,
    net_total: taxable + tax,
  };
}

const address = { name: "Sample Party", address: "24, Market Road", city: "Coimbatore", pincode: "641001", state: 33 };

/**
 * The totals must be kept in step with the lines by hand: 15300 - 700 = 14600, 18% of that is
 * 2628, and together they make 17228.
 */
export const previewSampleVoucher: VoucherViewRecord = {
  type: "sales_invoice",
  voucher_number: "INV-1042",
  voucher_date: "2025-12-08",
  due_date: "2025-12-15",
  party: { name: address.name, phone_number: "9000012345", gstin: "33ABCDE1234F1Z7", pan: "ABCDE1234F" },
  address: [address, address],
  items: [
    line("Flush Door Panel", "DP-01", 3925, 1, "Nos", 7500, 500),
    line("Mortise Door Lock", "DL-14", 8301, 1, "Nos", 4200),
    line("Brass Door Handle", "DH-07", 8302, 2, "Set", 1200, 200),
    line("Steel Door Hinge", "HG-03", 8302, 4, "Nos", 300),
  ],
  subtotal: 15300,
  discount_amount: 700,
  taxable_value: 14600,
  cgst_total: 1314,
  sgst_total: 1314,
  tax_total: 2628,
  grand_total: 17228,
  paid_amount: 10000,
};

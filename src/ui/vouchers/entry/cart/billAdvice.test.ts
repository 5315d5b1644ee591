/*
 * Checks which advice a bill with a single item gets, depending on the voucher type, the party,
 * the item and whether GST is on. Each row builds its bill with `newBill` and `addItem`, so the
 * tax rate that `billAdvice` reads is the one the line code works out from the tax code.
 */
import { expect, test } from "vitest";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { taxes } from "#shared/gst/taxes.ts";
import type { CartItem } from "#shared/gst/voucherLine.ts";
import { type BillParty, newBill } from "../../sale/bill.ts";
import { typedCartItem } from "../../sale/cartItems.ts";
import { addItem } from "../../sale/lines.ts";
import { billAdvice } from "./billAdvice.ts";

/**
 * The `product_id` makes these known goods. `besan` has none, and so draws the advice on new
 * goods.
 */
const phone: CartItem = { ...typedCartItem("Phone"), product_id: 7, tax_code: "GST_18" };
const untaxed: CartItem = { ...phone, tax_code: "GST_NONE" };
const besan = typedCartItem("Besan");
const customer: BillParty = { name: "Devi", type: "customer" };
const supplier: BillParty = { name: "Ravi Traders", type: "supplier" };
const registered: BillParty = { ...supplier, gstin: "33ABCDE1234F1Z5" };

// `/^$/` demands that there is no advice at all. The last row expects two sentences, in the order
// in which `billAdvice` lists them.
test.each<[VoucherType, BillParty | null, CartItem, isGstEnabled: boolean, advice: RegExp]>([
  ["sales_invoice", customer, besan, true, /^$/],
  ["purchase_invoice", null, phone, true, /^$/],
  ["purchase_invoice", registered, phone, true, /^$/],
  ["purchase_invoice", supplier, untaxed, true, /^$/],
  ["purchase_invoice", supplier, phone, true, /^Enter the supplier's GSTIN, or choose the tax None\.$/],
  ["purchase_invoice", supplier, phone, false, /^Enter prices with GST\.$/],
  ["purchase_invoice", registered, besan, true, /^New goods: /],
  ["purchase_invoice", registered, { ...besan, type: "service" }, true, /^$/],
  ["credit_note", customer, phone, true, /^For a price alone, choose the type Service\.$/],
  ["debit_note", registered, { ...phone, type: "service" }, true, /^$/],
  ["debit_note", customer, phone, false, /^Charge a customer by a sale.* For a price alone/],
])("a %s, %j, %j, GST on: %j", (type, party, item, isGstEnabled, advice) => {
  const rules = { taxList: taxes, isGstEnabled, homeState: 33, priceListItems: [] };
  expect(billAdvice(addItem({ ...newBill(type), party }, item, rules), rules)).toMatch(advice);
});

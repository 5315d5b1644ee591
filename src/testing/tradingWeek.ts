/**
 * One week of a shop in Tamil Nadu (state 33), Sunday 6 to Saturday 12 December 2026, small enough to work out by
 * hand. A sale lies ten minutes inside and ten minutes outside each end of it.
 */
import type { Knex } from "knex";
import { vi } from "vitest";
import { type VoucherType, voucherRules } from "#shared/documents/voucherTypes.ts";
import { localDay } from "#shared/time/dates.ts";
import { createTestBackend } from "./backend.ts";

export const week = { startDate: "2026-12-06 00:00:00", endDate: "2026-12-12 23:59:59" };

export const ids = { asha: 10, bala: 11, otherBala: 12, dev: 13, mill: 14, pen: 20, rice: 21, loom: 22, trade: 30 };

const categories = [
  { id: ids.trade, name: "Trade", type: "party" },
  { id: 31, name: "Stationery", type: "product" },
];

const parties = [
  { id: ids.asha, name: "Asha", type: "customer", gstin: "33AAAAA0000A1Z5", opening_balance: 500, category_id: 30 },
  { id: ids.bala, name: "Bala", type: "customer", gstin: " " },
  { id: ids.otherBala, name: "Bala", type: "customer" },
  { id: ids.dev, name: "Dev", type: "customer", gstin: "29BBBBB0000B1Z5" },
  { id: ids.mill, name: "Mill", type: "supplier" },
];

// The pen's HSN code was corrected after its sales.
const products = [
  {
    id: ids.pen,
    name: "Pen",
    code: "P",
    hsn: 9608,
    sale_price: 100,
    cost_price: 60,
    tax_code: "GST_18",
    category_id: 31,
    stock: 20,
  },
  { id: ids.rice, name: "Rice", code: "R", hsn: 1006, sale_price: 50, cost_price: 40, stock: 4 },
  { id: ids.loom, name: "Loom", code: "L", hsn: 8446, sale_price: 300_000, cost_price: 200_000, stock: -1 },
  { id: 23, name: "Deleted", code: "D", sale_price: 9, cost_price: 9, stock: 9, queued_for_delete: 1 },
];

const line = (product_id: number, product_name: string, hsn: number | null, tax_rate: number, price: number) => {
  const tax_code = tax_rate ? `GST_${tax_rate}` : "GST_EXEMPT";
  return (quantity: number, item_price = price) => ({
    product_id,
    product_name,
    hsn,
    tax_rate,
    tax_code,
    quantity,
    item_price,
  });
};
export const pens = line(ids.pen, "Pen", 9999, 18, 100);
const rice = line(ids.rice, "Rice", null, 0, 50);
export const loom = line(ids.loom, "Loom", 8446, 12, 300_000);
// No longer in the catalogue.
const ink = line(99, "Ink", 3215, 18, 200);

const at = (day: string, time = "12:00") => new Date(`2026-12-${day}T${time}:00+05:30`).toISOString();

interface Extras {
  is_sample_data?: number;
  paid_amount?: number;
  place_of_supply?: number;
  gstin?: string;
  supply_type?: string;
  due_date?: string;
  queued_for_delete?: number;
}

type Entry = [
  number: string,
  type: VoucherType,
  date: string,
  party: number,
  lines: (ReturnType<typeof pens> & { type?: "service" })[],
  Extras?,
];

const entries: Entry[] = [
  ["S0", "sales_invoice", at("05", "23:50"), ids.asha, [pens(1)], { paid_amount: 118 }],
  [
    "S1",
    "sales_invoice",
    at("06", "00:10"),
    ids.asha,
    [pens(10), rice(4), ink(1)],
    { paid_amount: 616, due_date: "2026-12-11" },
  ],
  ["P1", "purchase_invoice", at("07"), ids.mill, [pens(20, 60)], { paid_amount: 416 }],
  ["S2", "sales_invoice", "2026-12-08", ids.bala, [pens(2)], { paid_amount: 236, place_of_supply: 33 }],
  ["S3", "sales_invoice", at("09"), ids.otherBala, [loom(1)], { place_of_supply: 29, due_date: "2026-11-22" }],
  ["X1", "sales_invoice", at("09"), ids.asha, [pens(7)], { paid_amount: 826, queued_for_delete: 1 }],
  ["R1", "sales_return", at("10"), ids.bala, [pens(1)], { paid_amount: 118 }],
  ["Q1", "quote", at("10"), ids.asha, [pens(3)]],
  // Over the price alone.
  ["C1", "credit_note", at("11"), ids.asha, [{ ...pens(2), type: "service" }]],
  ["S4", "sales_invoice", at("12", "23:50"), ids.dev, [pens(5)], { place_of_supply: 29, due_date: "2026-12-20" }],
  ["S5", "sales_invoice", at("13", "00:10"), 1, [pens(1)]],
];

/** Stores a voucher with its taxed lines and the payment that was taken with it. */
export async function storeVoucher(db: Knex, id: number, [number, type, date, party_id, lines, extras = {}]: Entry) {
  const interState = extras.place_of_supply === 29;
  const items = lines.map((item) => {
    const value = item.quantity * item.item_price;
    const tax = (value * item.tax_rate) / 100;
    const parts = interState ? { igst: tax, cgst: 0, sgst: 0 } : { igst: 0, cgst: tax / 2, sgst: tax / 2 };
    const totals = {
      subtotal: value,
      taxable_value: value,
      tax_total: tax,
      net_total: value + tax,
      grand_total: value + tax,
    };
    return { ...item, ...parts, ...totals, voucher_id: id, unit: "PCS", created_at: date };
  });
  const sum = (column: "grand_total" | "tax_total") => items.reduce((total, item) => total + item[column], 0);
  const head = { id, party_id, created_at: date };
  const totals = { grand_total: sum("grand_total"), tax_total: sum("tax_total") };
  await db("voucher").insert({ ...head, ...totals, type, voucher_number: number, voucher_date: date, ...extras });
  await db("voucher_item").insert(items);

  const { paid_amount: amount, queued_for_delete = 0 } = extras;
  if (!amount) return;
  const payment = { id: id + 1, type: voucherRules[type].settledBy, payment_number: `${number}/pay`, amount };
  await db("payment").insert({ ...head, ...payment, payment_date: localDay(date), queued_for_delete });
  await db("voucher_payment").insert({ voucher_id: id, payment_id: payment.id, amount });
}

/** The shop on that Saturday, five minutes before midnight. */
export async function createTradingWeek() {
  vi.useFakeTimers({ toFake: ["Date"], now: new Date(at("12", "23:55")) });
  const terminal = await createTestBackend({ appConfig: { settings: { place_of_supply: "33" } } });
  await terminal.db.transaction(async (db) => {
    await db("category").insert(categories);
    for (const party of parties) await db("party").insert(party);
    for (const { stock, ...product } of products) {
      await db("catalog_product").insert({ ...product, type: "goods" });
      await db("catalog_product_inventory").insert({ product_id: product.id, warehouse_id: 1, quantity: stock });
    }
    for (const [index, voucher] of entries.entries()) await storeVoucher(db, 100 + 2 * index, voucher);
    // An advance, entered on Saturday for the Monday before.
    const advance = { id: 200, type: "payment_in", payment_number: "A1", party_id: ids.dev, amount: 100 };
    await db("payment").insert({ ...advance, payment_date: "2026-12-07", created_at: at("12") });
  });
  return terminal;
}

import type { Knex } from "knex";
import { sumVoucherTotals } from "#shared/gst/totals.ts";
import { buildVoucherLine, type CartItem } from "#shared/gst/voucherLine.ts";
import type { PaymentRecord, SaleOrderPayload, VoucherLinePayload } from "#shared/records/index.ts";

/** A line as the form sends it. Without a `product_id` it makes a new product. */
export function orderLine(item: CartItem = {}): VoucherLinePayload {
  const line = buildVoucherLine({ product_name: "Rice", item_price: 1000, quantity: 1, ...item });
  return { ...line, product_id: line.product_id ?? undefined, warehouse_id: 1 };
}

/** An unpaid sales invoice of one untaxed line of 1000 to the walk-in customer, unless changed. */
export function saleOrder(changes: Partial<SaleOrderPayload> = {}): SaleOrderPayload {
  const items = changes.items ?? [orderLine()];
  const { subtotal, taxable_value, tax_total, cgst_total, sgst_total, igst_total, grand_total } =
    sumVoucherTotals(items);
  return {
    subtotal,
    taxable_value,
    tax_total,
    cgst_total,
    sgst_total,
    igst_total,
    grand_total,
    discount: 0,
    discount_amount: 0,
    member_discount: 0,
    paid_amount: 0,
    created_by: 1,
    updated_by: 1,
    type: "sales_invoice",
    voucher_number: "INV/1",
    party: { id: 1, name: "Walk-in" },
    items,
    addresses: {},
    charges: [],
    ...changes,
  };
}

/** A party's payment in cash that gives each of the vouchers its part. */
export function partyPayment(
  party_id: number,
  amount: number,
  parts: [voucherId: number, amount: number][] = [],
): PaymentRecord {
  const selectedVoucher = parts.map(([id, part]) => ({ id, amount: part, queued_for_delete: 0 }));
  return {
    type: "payment_in",
    party_id,
    amount: String(amount),
    mode: "cash",
    created_by: 1,
    updated_by: 1,
    selectedVoucher,
  };
}

/** The queue in its order, each row as its type and operation: "voucher add". */
export async function queuedChanges(db: Knex): Promise<string[]> {
  const rows = await db("sync_queue").orderBy("id");
  return rows.map((row) => `${row.resource_type} ${row.operation}`);
}

const writtenTables = [
  "voucher",
  "voucher_item",
  "voucher_charge",
  "voucher_address",
  "voucher_payment",
  "voucher_draft",
  "payment",
  "party",
  "catalog_product",
  "document_sequence",
  "sync_queue",
];

/** Every row that a voucher or payment operation can touch, to show that a refusal changed none. */
export function tableDump(db: Knex): Promise<unknown[]> {
  return Promise.all(writtenTables.map((table) => db(table)));
}

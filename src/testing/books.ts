/*
 * Makes the form data for simple products and parties, and reads a terminal's database so that
 * tests can compare terminals. One reader takes a sorted snapshot of the business records, the
 * other gathers the rows still waiting in the sync tables. The snapshot means little until the
 * second list is empty, as a waiting change may be missing elsewhere.
 */
import type { Knex } from "knex";
import type { ProductRecord } from "#shared/records/index.ts";

const authors = { created_by: 1, updated_by: 1 };

/** A product as its form sends it, with a stock movement of `quantity`. */
export function productForm(name: string, quantity: number): ProductRecord {
  // The authors go on the stock row as well as on the product, since each is a record of its own.
  const stock = [{ warehouse_id: 1, quantity, ...authors }];
  return { type: "goods", name, code: name, cost_price: 80, sale_price: 100, stock, ...authors };
}

export function partyForm(name: string) {
  return { name, phone_number: "", type: "customer" as const, ...authors };
}

/** What must be the same on every terminal of a business once all is quiet. */
export async function readBooks(db: Knex) {
  // Sorts by all the selected columns, in the order given, so two databases with the same rows
  // give equal lists whatever order the rows were written in. Tables read without an `id`, such as
  // the charges, sort by voucher and then by value.
  const rows = <Row>(table: string, ...columns: (keyof Row & string)[]): Promise<Row[]> =>
    db(table).select(columns).orderBy(columns);
  type Named = { id: number; name: string; queued_for_delete: number };
  type Voucher = Omit<Named, "name"> &
    Record<"party_id" | "grand_total" | "paid_amount" | "is_paid", number> & { notes: string };
  type Payment = Omit<Named, "name"> & { party_id: number; amount: number; reference_number: string };
  type Numbers<Column extends string> = Record<Column, number>;
  return {
    products: await rows<Named>("catalog_product", "id", "name", "queued_for_delete"),
    parties: await rows<Named>("party", "id", "name", "queued_for_delete"),
    vouchers: await rows<Voucher>(
      "voucher",
      "id",
      "party_id",
      "notes",
      "grand_total",
      "paid_amount",
      "is_paid",
      "queued_for_delete",
    ),
    payments: await rows<Payment>("payment", "id", "party_id", "reference_number", "amount", "queued_for_delete"),
    lines: await rows<Numbers<"id" | "voucher_id" | "product_id" | "quantity"> & { type: string | null }>(
      "voucher_item",
      "id",
      "voucher_id",
      "product_id",
      "quantity",
      "type",
    ),
    charges: await rows<Numbers<"voucher_id" | "charge_value">>("voucher_charge", "voucher_id", "charge_value"),
    allocations: await rows<Numbers<"id" | "voucher_id" | "payment_id" | "amount">>(
      "voucher_payment",
      "id",
      "voucher_id",
      "payment_id",
      "amount",
    ),
    stock: await rows<Numbers<"product_id" | "quantity">>("catalog_product_inventory", "product_id", "quantity"),
  };
}

/** Everything that has yet to go to the server or to be settled with it. */
export async function unsettledWork(db: Knex): Promise<unknown[]> {
  // Batches stay in their table after they are checked, so only the unchecked ones count; in the
  // other three tables any row is unfinished work. An empty list means that all is settled.
  return [
    ...(await db("sync_queue")),
    ...(await db("sync_batch").where("is_checked", false)),
    ...(await db("sync_held_change")),
    ...(await db("catalog_inventory_log")),
  ];
}

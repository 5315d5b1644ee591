/*
 * Reads vouchers together with the rows that belong to them, and holds the base queries that leave
 * out what is marked for deletion. Related rows are fetched for the whole list of vouchers at
 * once, grouped by key in memory and then joined to each voucher, so the number of queries does
 * not grow with the list. Lists and single reads share this path.
 */
import type { Knex } from "knex";
import type {
  OpenVoucher,
  PartyAddressRow,
  PartyRow,
  PaymentRow,
  ProductRow,
  VoucherAddressRow,
  VoucherChargeRow,
  VoucherGraph,
  VoucherItemRow,
  VoucherPaymentRow,
  VoucherRow,
} from "#shared/records/index.ts";
import { sumMoney } from "#shared/values/money.ts";
import { groupedBy, lookUp, rowsOf } from "../frame/queries/related.ts";

function childRows<Row extends { voucher_id: number }>(db: Knex, table: string, vouchers: VoucherRow[]) {
  return rowsOf<Row>(
    db,
    table,
    "voucher_id",
    vouchers.map((voucher) => voucher.id),
  );
}

/**
 * The vouchers keep their order, and their lines and charges are laid over copies, so the given
 * rows stay unchanged.
 */
export async function withLines(db: Knex, vouchers: VoucherRow[]): Promise<OpenVoucher[]> {
  const itemsOf = groupedBy(await childRows<VoucherItemRow>(db, "voucher_item", vouchers), "voucher_id");
  const chargesOf = groupedBy(await childRows<VoucherChargeRow>(db, "voucher_charge", vouchers), "voucher_id");
  return vouchers.map((voucher) => ({ ...voucher, items: itemsOf(voucher.id), charges: chargesOf(voucher.id) }));
}

/** Adds everything that hangs on the vouchers, with one query for each table. */
export async function withVoucherGraph(db: Knex, rows: VoucherRow[]): Promise<VoucherGraph[]> {
  // Lines and allocations have to be read first: the product ids come from the lines and the
  // payment ids from the allocations.
  const vouchers = await withLines(db, rows);
  const partyIds = vouchers.map((voucher) => voucher.party_id);
  const productIds = vouchers.flatMap((voucher) => voucher.items.map((item) => item.product_id));
  const allocations = await childRows<VoucherPaymentRow>(db, "voucher_payment", rows);
  const paymentIds = allocations.map((allocation) => allocation.payment_id);

  const partyOf = await lookUp<PartyRow>(db, "party", partyIds);
  const productOf = await lookUp<ProductRow>(db, "catalog_product", productIds);
  const paymentOf = await lookUp<PaymentRow>(db, "payment", paymentIds);
  const partyAddressesOf = groupedBy(
    await rowsOf<PartyAddressRow>(db, "party_address", "party_id", partyIds),
    "party_id",
  );
  const addressesOf = groupedBy(await childRows<VoucherAddressRow>(db, "voucher_address", rows), "voucher_id");
  const allocationsOf = groupedBy(allocations, "voucher_id");

  // `totalPaidAmount` is null without allocations, which keeps "nothing allocated" apart from a
  // sum of 0; parts of 300 and 200 give 500. A party that is not found stays empty instead of
  // becoming an object with nothing but addresses.
  return vouchers.map((voucher) => {
    const party = partyOf(voucher.party_id);
    const parts = allocationsOf(voucher.id);
    return {
      ...voucher,
      totalPaidAmount: parts.length > 0 ? sumMoney(parts.map((part) => part.amount)) : null,
      items: voucher.items.map((item) => ({ ...item, product: productOf(item.product_id) })),
      party: party && { ...party, party_addresses: partyAddressesOf(party.id) },
      address: addressesOf(voucher.id),
      payments: parts.map((part) => ({ ...part, payment: paymentOf(part.payment_id) })),
    };
  });
}

/** One voucher as a write answers it. */
export async function readVoucherGraph(db: Knex, id: number): Promise<VoucherGraph> {
  // The id alone decides here, so a voucher marked for deletion is still read, unlike in
  // requireVoucher.
  const [graph] = await withVoucherGraph(db, await db("voucher").where({ id }));
  if (!graph) throw new Error(`Voucher ${id} was not found`);
  return { ...graph, totalPaidAmount: graph.totalPaidAmount ?? 0 };
}

/** The vouchers that are not marked for deletion. */
export function liveVouchers(db: Knex) {
  // The column carries its table's name, so the condition stays unambiguous when a caller joins
  // another table that has the same column.
  return db<VoucherRow>("voucher").whereRaw("voucher.queued_for_delete = 0");
}

/** The payments that are not marked for deletion. */
export function livePayments(db: Knex) {
  return db<PaymentRow>("payment").whereRaw("payment.queued_for_delete = 0");
}

/**
 * A voucher marked for deletion is refused like one that does not exist, so a write that starts
 * from this read cannot change it any more.
 */
export async function requireVoucher(db: Knex, id: number): Promise<VoucherRow> {
  const voucher = await liveVouchers(db).where("id", id).first();
  if (!voucher) throw new Error(`Voucher ${id} was not found`);
  return voucher;
}

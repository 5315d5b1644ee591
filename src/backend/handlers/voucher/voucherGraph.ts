import type { Knex } from "knex";
import type { QueryBuilder } from "objection";
import type { VoucherGraph, VoucherRow } from "#shared/records/index.ts";
import { Voucher } from "../../db/models/index.ts";
import { ALLOCATED_SQL } from "../../helpers/allocations.ts";

const relations = {
  items: { product: true },
  charges: true,
  party: { party_addresses: true },
  address: true,
  payments: { payment: true },
};

/** The vouchers that a query finds, each with everything that hangs on it. */
export function withVoucherGraph(query: QueryBuilder<Voucher>): PromiseLike<VoucherGraph[]> {
  return query
    .select("voucher.*", Voucher.raw(`${ALLOCATED_SQL} as totalPaidAmount`))
    .withGraphFetched(relations)
    .castTo<VoucherGraph[]>();
}

/** One voucher as a write answers it. */
export async function readVoucherGraph(db: Knex, id: number): Promise<VoucherGraph> {
  const [graph] = await withVoucherGraph(Voucher.query(db).where("id", id));
  if (!graph) throw new Error(`Voucher ${id} was not found`);
  return { ...graph, totalPaidAmount: graph.totalPaidAmount ?? 0 };
}

/** The vouchers that are not marked for deletion. */
export function liveVouchers(db: Knex) {
  return db<VoucherRow>("voucher").whereRaw("voucher.queued_for_delete = 0");
}

export async function requireVoucher(db: Knex, id: number): Promise<VoucherRow> {
  const voucher = await liveVouchers(db).where("id", id).first();
  if (!voucher) throw new Error(`Voucher ${id} was not found`);
  return voucher;
}

/*
 * Writes pulled records into the local tables and removes deleted ones, on the database handle
 * that the caller passes. writeRecords stores the rows first, then their children, then what
 * vouchers, payments and subscriptions embed; the bills of a subscription run through writeRecords
 * again as vouchers. Embedded payments and bills are first tested with sortByLocalState, but the
 * records handed to writeRecords are written without that test, so the caller must have made it.
 * Voucher amounts are recalculated last, once the allocations are in place.
 */
import type { Knex } from "knex";
import { isVoucherType } from "#shared/documents/voucherTypes.ts";
import { isBlank, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { recalcVouchers } from "../../db/allocations.ts";
import { listOf, upsertRows } from "../../db/bulkRows.ts";
import { pendingIdsOf } from "../../db/changeQueue.ts";
import { alignDocSequences } from "../../db/documentNumbers.ts";
import { metadataObject } from "../metadata.ts";
import { isLocalPath } from "../push/trainingPlanUpload.ts";
import { keepAdjustments, keepDeletions } from "../recovery/traces.ts";
import { type Resource, resourceOf } from "../resources.ts";
import { deleteChildren, replaceChildren } from "./childRows.ts";
import { pendingAmong, sortByLocalState } from "./localWins.ts";

const idsOf = (records: UnknownRecord[]) => records.map((record) => Number(record.id));

function rowOf({ pull }: Resource, record: UnknownRecord): UnknownRecord {
  // The fixed fields follow the spread, so they win over the server's: storing a record clears its
  // local deletion mark.
  const row: UnknownRecord = { ...record, queued_for_delete: 0, metadata: metadataObject(record.metadata) };
  // Local columns lose the pulled value in any case, filled columns only when it is blank.
  for (const column of pull.localColumns ?? []) row[column] = undefined;
  for (const column of pull.filledColumns ?? []) if (isBlank(row[column])) row[column] = undefined;
  if (isLocalPath(row.pdf_path)) row.pdf_path = undefined;
  return row;
}

/** After a new installation, this terminal must not hand out again the numbers that it finds on the server. */
async function alignDocumentNumbers(db: Knex, { pull }: Resource, records: UnknownRecord[]): Promise<void> {
  const { numbers } = pull;
  if (!numbers || records.length === 0) return;
  const documents = records.flatMap((record) => {
    // A resource with a fixed `of` list yields one entry per listed type. Otherwise the record's
    // own type counts, and a record whose type is no voucher type yields none.
    const types = numbers.of ?? [record.type].filter(isVoucherType);
    return types.map((type) => ({ type, number: String(record[numbers.column]) }));
  });
  await alignDocSequences(db, documents);
}

async function writeRows(db: Knex, resource: Resource, records: UnknownRecord[]): Promise<void> {
  const rows = records.map((record) => rowOf(resource, record));
  await upsertRows(db, resource.model.tableName, rows);
  await alignDocumentNumbers(db, resource, records);
}

function allocationsOf(db: Knex, key: "voucher_id" | "payment_id", ids: number[]) {
  return db("voucher_payment").whereIn(key, listOf(db, ids));
}

/** A voucher brings its allocations and their payments; those of a payment with a pending change stay as they are. */
async function writeVoucherPayments(db: Knex, vouchers: UnknownRecord[]): Promise<void> {
  const payments = resourceOf("payment");
  const carrying = vouchers.filter((voucher) => recordsIn(voucher.voucher_payments).length > 0);
  const links: UnknownRecord[] = carrying.flatMap((voucher) =>
    recordsIn(voucher.voucher_payments).map((link) => ({ ...link, voucher_id: voucher.id })),
  );
  // Read before anything is deleted, because a payment with a pending change may be linked here
  // and be absent from the pulled voucher.
  const settling: number[] = await allocationsOf(db, "voucher_id", idsOf(vouchers)).pluck("payment_id");
  const pending = await pendingAmong(db, payments, [...settling, ...links.map((link) => Number(link.payment_id))]);
  const embedded = links.flatMap((link) => recordsIn(link.payment));
  // Contested and overtaken payments are both left out of `writable`, and so keep their local
  // rows.
  const { writable } = await sortByLocalState(db, payments, embedded);
  await writeRows(db, payments, writable);

  const written = new Set(idsOf(writable));
  // Kept are payments with a pending change and embedded ones that were not written. With 5
  // pending, 6 older than its local record and 7 written, this gives 5 and 6.
  const kept = new Set([...pending, ...idsOf(embedded).filter((id) => !written.has(id))]);
  const ofKeptPayments = listOf(db, [...kept]);
  // Clears what the server no longer lists, but spares the allocations of kept payments. Vouchers
  // that came without allocations are not in `carrying`, so their local rows stay.
  await allocationsOf(db, "voucher_id", idsOf(carrying)).whereNotIn("payment_id", ofKeptPayments).delete();
  // The server's allocation to a kept payment is refused, since it would overwrite the local one.
  // One whose payment is not embedded is accepted unless that payment is pending.
  const { refused = [], accepted = [] } = Object.groupBy(links, (link) =>
    kept.has(Number(link.payment_id)) ? "refused" : "accepted",
  );
  await upsertRows(db, "voucher_payment", accepted);
  // With nothing kept, the allocations match the server's and its paid amounts can stand.
  if (kept.size === 0) return;

  // The paid amounts that came from the server leave out the payments that stayed as they are here.
  const withKept = await allocationsOf(db, "voucher_id", idsOf(vouchers))
    .whereIn("payment_id", ofKeptPayments)
    .pluck("voucher_id");
  // Refused links are added because their voucher may have no local allocation to a kept payment,
  // and `withKept` would then miss it.
  await recalcVouchers(db, [...withKept, ...refused.map((link) => Number(link.voucher_id))]);
}

/**
 * Here the payment is the owner: its id replaces the one in the link, and entries without an id or
 * a voucher are skipped.
 */
async function writePaymentAllocations(db: Knex, payments: UnknownRecord[]): Promise<void> {
  const links = payments.flatMap((payment) =>
    recordsIn(payment.voucher_payment ?? payment.voucher_payments ?? payment.vouchers)
      .filter((link) => link.id && link.voucher_id)
      .map((link) => ({ ...link, payment_id: payment.id, voucher_id: Number(link.voucher_id) })),
  );
  // Must be read before the delete, or vouchers that lose their allocation would keep an outdated
  // paid amount. If a payment moves from voucher 3 to voucher 4, both are recalculated.
  const before: number[] = await allocationsOf(db, "payment_id", idsOf(payments)).pluck("voucher_id");
  // Most have come with their vouchers already, and are then not written again.
  await allocationsOf(db, "payment_id", idsOf(payments))
    .whereNotIn("id", listOf(db, idsOf(links)))
    .delete();
  await upsertRows(db, "voucher_payment", links);
  await recalcVouchers(db, [...before, ...links.map((link) => link.voucher_id)]);
}

async function writeSubscriptionBills(db: Knex, subscriptions: UnknownRecord[]): Promise<void> {
  const vouchers = resourceOf("voucher");
  const links = subscriptions.flatMap((subscription) => recordsIn(subscription.subscription_vouchers));
  const bills = links.flatMap((link) => recordsIn(link.voucher));
  // Goes through writeRecords rather than writeRows, so that the children and payments of a bill
  // are stored too.
  await writeRecords(db, vouchers, (await sortByLocalState(db, vouchers, bills)).writable);
}

/** Stores a page of records with all that they embed. */
export async function writeRecords(db: Knex, resource: Resource, records: UnknownRecord[]): Promise<void> {
  if (records.length === 0) return;
  // The parent rows go in before the children and embedded records that refer to them.
  await writeRows(db, resource, records);
  for (const rule of resource.pull.children ?? []) await replaceChildren(db, rule, records);
  if (resource.type === "catalog_product") await keepAdjustments(db, records);
  if (resource.type === "voucher") await writeVoucherPayments(db, records);
  if (resource.type === "payment") await writePaymentAllocations(db, records);
  if (resource.type === "subscription") await writeSubscriptionBills(db, records);
}

/** Removes records for good, with their children. */
export async function deleteRecords(db: Knex, resource: Resource, records: UnknownRecord[]): Promise<void> {
  if (records.length === 0) return;
  const { type, model, pull, dependants = [] } = resource;
  const ids = listOf(db, idsOf(records));
  // Runs while the rows and their children still exist.
  await keepDeletions(db, resource, records);
  // The vouchers can be found only through the allocations, so their ids are taken before the
  // deletes below.
  const settled = type === "payment" ? await allocationsOf(db, "payment_id", idsOf(records)).pluck("voucher_id") : [];
  for (const rule of pull.children ?? []) await deleteChildren(db, rule, ids);
  for (const { table, parentKey, queuedAs } of dependants) {
    const rows = db(table).whereIn(parentKey, ids);
    // Dependants that have a change waiting under `queuedAs` survive the deletion of their parent;
    // without `queuedAs` they all go.
    await (queuedAs ? rows.whereNotIn("id", pendingIdsOf(db, queuedAs)) : rows).delete();
  }
  await db(model.tableName).whereIn("id", ids).delete();
  // Comes last, so that the sums no longer include the deleted payments.
  await recalcVouchers(db, settled);
}

/*
 * Extends the sync tables and adds new ones for held changes, marks, deletions and stock
 * adjustments, along with indexes for the lookups that syncing makes.
 */
import { inOrder, type Migrations, sql } from "./steps.ts";

/**
 * Order matters across entries: `sync_held_change` and `sync_mark` must exist before later names
 * add `fault` and `seal` to them. The unique pair allows one held change per record, so a newer
 * one has to replace the old. The partial indexes take in rows whose `syncstamp` is null or 0;
 * SQLite uses them only for queries whose condition implies theirs, so queries should repeat the
 * `coalesce` expression.
 */
export const syncMigrations: Migrations = {
  "20261001000300_sync_batch_item_carried_data": inOrder(
    sql("alter table sync_batch_item add column extra_payload text"),
    sql("alter table sync_batch_item add column stock_movements text"),
    sql("create index sync_batch_is_checked_index on sync_batch (is_checked)"),
  ),
  "20261001000400_sync_held_change": sql(`create table sync_held_change (
    id integer primary key,
    resource_type text not null,
    resource_id integer not null,
    action text not null check (action in ('upsert', 'delete')),
    record text not null,
    unique (resource_type, resource_id)
  )`),
  // Every pull looks for records that the server never accepted.
  "20261001000500_index_unaccepted_records": inOrder(
    ...["party", "catalog_product", "voucher", "payment"].map((table) =>
      sql(`create index ${table}_unaccepted_index on ${table} (id) where coalesce(syncstamp, 0) = 0`),
    ),
  ),
  // What a terminal needs in order to refill a server that was put back from a backup.
  "20261001000550_sync_recovery": inOrder(
    sql("create table sync_mark (id integer primary key, epoch text not null unique, stamp integer not null)"),
    sql(`create table sync_deletion (
      resource_type text not null,
      resource_id integer not null,
      syncstamp integer not null,
      record text,
      primary key (resource_type, resource_id)
    )`),
    sql(`create table sync_stock_adjustment (
      id text primary key,
      product_id integer not null,
      quantity double not null,
      remarks text,
      created_at text,
      stamp integer
    )`),
    sql("alter table sync_held_change add column fault text"),
  ),
  "20261226000150_sync_mark_seal": sql("alter table sync_mark add column seal text"),
};

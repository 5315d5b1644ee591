/*
 * Builds the tables that track the app's configuration, number sequences, queued changes, sync
 * batches, pull cursors and imports, as a map from migration name to step. The name lists below
 * are spliced into column definitions, or split into arrays where a step needs one row or one
 * table per name. The map is merged with the other subjects and sorted by name, so a step may rely
 * on tables from any earlier name. Knex records applied names, so renaming a key breaks databases
 * that have already run it.
 */
import { randomUUID } from "node:crypto";
import type { Knex } from "knex";
import {
  AUTHORS,
  addColumns,
  addMissingColumns,
  createTable,
  ID,
  inOrder,
  type Migrations,
  oneOf,
  STRING,
  SYNC_STATES,
  sql,
  TIMES,
} from "./steps.ts";

/**
 * Shared by `sync_queue` and `sync_batch_item`, which adds `resource_backup`. A name added here
 * reaches only databases that have yet to run those steps; existing tables keep the definition
 * they were created with.
 */
const QUEUED_TYPES = `catalog_product voucher payment party category subscription member member_progress
  subscription_product enquiry enquiry_notes training_plan party_notes`;
const NUMBERED_RESOURCES = `catalog_product category payment party party_address voucher voucher_item voucher_payment
  voucher_address member subscription subscription_product training_plans enquiry enquiry_notes member_progress
  party_notes`;
const DOCUMENT_TYPES = `sales_invoice sales_return credit_note quote proforma_invoice purchase_order purchase_invoice
  purchase_return debit_note payment_in payment_out member subscription`;
/**
 * Each name becomes a row of `sync_state`, whose primary key it is, so a repeated name would make
 * the insert fail. The spelling is stored as data: `trainingPlans` here, `training_plan` in the
 * queue's types and `training_plans` as the table's name.
 */
const PULL_CURSORS = `party catalog_product voucher category payment enquiry enquiry_notes deletedResources member
  subscription member_progress trainingPlans party_notes`.split(/\s+/);
/**
 * These must be real table names, since each is passed on as the table to alter.
 */
const TABLES_WITH_METADATA = `party catalog_product category payment voucher member subscription training_plans enquiry
  enquiry_notes member_progress party_notes`.split(/\s+/);

const sequenceColumns = (names: string) =>
  `${ID}, ${oneOf("resource_name", names)}, prefix ${STRING}, sequence integer, ${TIMES}`;

/**
 * Gives a key to rows queued before the column existed. It needs the column to be there already,
 * and it passes over rows that have a key.
 */
async function fillIdempotencyKeys(db: Knex): Promise<void> {
  for (const row of await db("sync_queue").whereNull("idempotency_key")) {
    // Adding voucher 42 gives `direct-voucher-add-42-` and a random UUID, so keys differ even
    // where the other parts are equal.
    const key = `direct-${row.resource_type}-${row.operation}-${row.resource_id}-${randomUUID()}`;
    await db("sync_queue").where("id", row.id).update("idempotency_key", key);
  }
}

/**
 * In `sync_queue_integrity` duplicates go first, because the unique index cannot be created while
 * two rows share a resource. The lowest id stays whatever the operations: of rows 3 and 7 for
 * voucher 42, row 3 is kept. In the cursor step, the copy makes `cursor_syncstamp` start from the
 * old `last_pulled_at` instead of the default 0.
 */
export const bookkeepingMigrations: Migrations = {
  "20231102065353_app_config": createTable(
    "app_config",
    `${ID}, terminal_id integer, terminal_code ${STRING}, token text, user json, settings json, permissions json,
    features json, last_pulled_at bigint, is_installed boolean default 0, tenant_id integer, ${TIMES}`,
  ),
  "20231102065406_sync_queue": createTable(
    "sync_queue",
    `${ID}, resource_id bigint, ${oneOf("resource_type", QUEUED_TYPES)}, ${oneOf("operation", "add delete")},
    is_batch boolean default 0, ${TIMES}`,
  ),
  "20231102070729_resource_sequence": createTable("resource_sequence", sequenceColumns(NUMBERED_RESOURCES)),
  "20231102070730_document_sequence_": createTable("document_sequence", sequenceColumns(DOCUMENT_TYPES)),
  "20240711064756_sync_batch": createTable(
    "sync_batch",
    `${ID}, remote_batch_id bigint, status boolean default 0, queued integer default 0, synced integer default 0,
    errored integer default 0, log text, is_checked boolean default 0, ${TIMES}, ${AUTHORS}`,
  ),
  "20240711082832_sync_batch_item": createTable(
    "sync_batch_item",
    `${ID}, batch_id bigint, resource_id bigint, ${oneOf("type", `${QUEUED_TYPES} resource_backup`)},
    ${oneOf("operation", "add delete")}, ${oneOf("status", SYNC_STATES)} default 'queued', log ${STRING}, ${TIMES}`,
  ),
  "20241218121014_last_stock_pulled_for_app_config": addColumns("app_config", "last_stock_pulled_at bigint"),
  "20260320000001_sync_state": inOrder(
    createTable(
      "sync_state",
      `resource_type ${STRING} primary key, last_pulled_at bigint default 0, status ${STRING} default 'pending'`,
    ),
    async (db) => db("sync_state").insert(PULL_CURSORS.map((resource_type) => ({ resource_type }))),
  ),
  "20260320000002_app_config_reverb": addColumns(
    "app_config",
    `reverb_key ${STRING}`,
    `reverb_host ${STRING}`,
    "reverb_port integer",
    `reverb_scheme ${STRING}`,
    "initial_sync_completed boolean default 0",
  ),
  "20260430120000_add_metadata_to_sync_resources": inOrder(
    ...TABLES_WITH_METADATA.map((table) => addMissingColumns(table, "metadata text")),
  ),
  "20260529000000_create_import_queue_table": createTable(
    "import_queue",
    `${ID}, type text not null, ${oneOf("status", "pending processing completed failed stopped")} default 'pending',
    total_count integer not null default 0, processed_count integer not null default 0,
    success_count integer not null default 0, failed_count integer not null default 0, error text,
    started_at datetime, finished_at datetime, created_at datetime not null default current_timestamp,
    updated_at datetime not null default current_timestamp`,
  ),
  "20260714090000_sync_queue_integrity": inOrder(
    sql("delete from sync_queue where id not in (select min(id) from sync_queue group by resource_type, resource_id)"),
    addMissingColumns("sync_queue", `idempotency_key ${STRING}`),
    fillIdempotencyKeys,
    sql("create unique index sync_queue_resource_unique on sync_queue (resource_id, resource_type)"),
    sql("create unique index sync_queue_idempotency_unique on sync_queue (idempotency_key)"),
  ),
  "20260714091000_sync_state_cursor_tuple": inOrder(
    addMissingColumns("sync_state", "cursor_syncstamp bigint default 0"),
    sql("update sync_state set cursor_syncstamp = last_pulled_at"),
  ),
  "20260714110000_sync_state_snapshot": addMissingColumns("sync_state", "snapshot_syncstamp bigint"),
  "20260717180000_add_remote_sync_fields_to_import_queue": addMissingColumns(
    "import_queue",
    `remote_batch_id ${STRING}`,
    `server_sync_status ${STRING}`,
    "server_synced_at datetime",
    "server_error text",
  ),
  "20260721100000_add_notification_shown_at_to_import_queue": addMissingColumns(
    "import_queue",
    "notification_shown_at datetime",
  ),
  "20260722120000_add_file_name_to_import_queue": addMissingColumns("import_queue", "file_name text"),
  "20260722150000_drop_import_queue_items_table": sql("drop table if exists import_queue_items"),
  "20260826090000_add_v2_resource_id_watermark": addMissingColumns("app_config", "last_v2_resource_id bigint"),
  "20261001000100_sync_queue_extra_payload": addColumns("sync_queue", "extra_payload text"),
};

/*
 * Builds the tables for members, plans, subscriptions, their bills, enquiries, progress and
 * training plans, as a map from migration name to step. Rows refer to each other through integer
 * id columns: `subscription_voucher` ties a subscription to its vouchers, and `bill_queue` holds
 * its billing cycles, of which `latestCycle` in `memberships.ts` picks the one ending last. Most
 * steps only create a table or add columns, but the enquiry rebuild and the final service code
 * update also handle existing rows. That update writes to `catalog_product`, which another subject
 * creates, so it depends on all subjects being sorted together by name.
 */
import { FITNESS_SAC } from "#shared/gst/hsn.ts";
import {
  AUTHORS,
  addColumns,
  createTable,
  ID,
  inOrder,
  type Migrations,
  oneOf,
  SAMPLE,
  SOFT_DELETE,
  STRING,
  SYNCED,
  sql,
  TIMES,
} from "./steps.ts";

/**
 * Carries the column's name and its `not null`, so `plan` and `addon` both demand a unit on insert
 * and have no default to fall back on. `plan` sets it beside an integer `interval`, while `addon`
 * has the unit alone.
 */
const INTERVAL_UNIT = `${oneOf("interval_unit", "day week month year")} not null`;
/**
 * For the training plan tables, which keep their times as text. There is no default, so a row
 * inserted without times has null in both. SQLite turns a number written to a text column into
 * text, so 1700000000000 is read back as a string.
 */
const TEXT_TIMES = "created_at text, updated_at text";

/**
 * Defines `enquiry` twice, first with an integer delete flag and then with a boolean one for the
 * rebuilt table. Both must have the same columns in the same order, because the rows are copied
 * with `select *`, which matches by position. A new column belongs in a later step of its own, as
 * `deleted_at` has: added here, it would be absent from databases that have already run these
 * steps.
 */
const enquiryColumns = (deleteFlagType: string) =>
  `${ID}, name ${STRING} not null, mobile ${STRING}, notes text, product_id integer, followup_date ${STRING},
  status integer not null, ${oneOf("lead_status", "new open interested not_interested converted closed")} not null,
  ${TIMES}, ${AUTHORS}, sync_status ${STRING}, last_synced_at ${STRING}, syncstamp bigint, sync_message text,
  queued_for_delete ${deleteFlagType} default 0, terminal_number ${STRING}`;

/**
 * The enquiry rebuild must copy before it drops, and drop before it renames, since the old name
 * has to be free. It also has to sort before the step adding `deleted_at`, or the copy would have
 * one column too many. `indexes.ts` later drops `member_member_id_unique` by name, so that index
 * must keep its name. In the service code update, `is not 'goods'` also matches a null type, which
 * `<>` would miss, and `coalesce(hsn + 0, 0) = 0` takes null, blank and 0 as missing, while a code
 * such as 9983 stays.
 */
export const clubMigrations: Migrations = {
  "20250724095201_member": inOrder(
    createTable(
      "member",
      `${ID}, member_name ${STRING} not null, mobile ${STRING} not null, age integer, member_id ${STRING} not null,
      weight float, height float, dob ${STRING}, ${AUTHORS}, trainer_id integer, gender ${STRING},
      custom_attributes text, training_plan_ids text, ${TIMES}, sync_status ${STRING}, last_synced_at ${STRING},
      syncstamp bigint, sync_message text, queued_for_delete integer default 0, terminal_number ${STRING},
      deleted_at datetime, ${SAMPLE}`,
    ),
    sql("create unique index member_member_id_unique on member (member_id)"),
  ),
  "20250725094143_setup_fee": createTable(
    "setup_fee",
    `${ID}, product_id integer not null, is_refundable integer, ${TIMES}`,
  ),
  "20250725100514_plan": createTable(
    "plan",
    `${ID}, product_id integer not null, interval integer not null, ${INTERVAL_UNIT}, expires_after integer,
    free_trial_days integer, setup_fee float, ${SAMPLE},
    ${oneOf("pricing_type", "standard member_pricing")} default 'standard', discount_rate double default 0, ${TIMES}`,
  ),
  "20250725100559_addon": createTable(
    "addon",
    `${ID}, product_id integer not null, ${oneOf("type", "one-time recurring")} not null, ${INTERVAL_UNIT},
    ${SAMPLE}, ${TIMES}`,
  ),
  "20250728065154_create_subscription_table": createTable(
    "subscription",
    `${ID}, party_id integer, member_id integer, product_id integer, subscription_number ${STRING},
    free_trial_days integer, start_date date, expires_after integer, payment_terms ${STRING}, grand_total float,
    paid_amount float, tax_total float, cgst_total float, sgst_total float, igst_total float, cess_total float,
    discount float, discount_amount float, roundoff float, notes text, place_of_supply ${STRING},
    is_active boolean default 1, cancelled_at datetime, activated_at datetime, discount_note text, ${AUTHORS},
    qr_code_hash ${STRING}, membership_card_url text,
    ${oneOf("status", "pending active inactive cancelled")} default 'pending', deactivated_at date,
    last_paid_date datetime, ${SYNCED}, ${SAMPLE}, ${TIMES}`,
  ),
  "20250728070506_create_subscription_item_table": createTable(
    "subscription_item",
    `${ID}, ${oneOf("type", "plan addon setup_fee")}, subscription_id integer, product_id integer,
    product_code ${STRING}, price float, quantity integer, tax_code ${STRING}, cgst float, sgst float, igst float,
    item_discount float, item_discount_amount float, cess_rate float, cess float, tax_total float,
    is_tax_included boolean default 0, unit ${STRING}, ${SAMPLE}, ${TIMES}`,
  ),
  "20250728070930_create_subscription_voucher_table": createTable(
    "subscription_voucher",
    `${ID}, subscription_id integer, voucher_id integer, bill_date date, status boolean default 1, ${AUTHORS},
    ${TIMES}, voucher_number ${STRING}, ${SAMPLE}`,
  ),
  "20250728071106_create_bill_queue_table": createTable(
    "bill_queue",
    `${ID}, subscription_id integer, start_date text, next_bill_date text, last_bill_date text, ${AUTHORS},
    cycle_start_date text, cycle_end_date text, ${TIMES}`,
  ),
  "20250728071145_create_enquiry_table": createTable("enquiry", enquiryColumns("integer")),
  "20250728071741_membership_member_table": createTable(
    "membership_member",
    `${ID}, membership_id integer, member_id integer, ${TIMES}`,
  ),
  "20250801134455_create_enquiry_notes_table": createTable(
    "enquiry_notes",
    `${ID}, enquiry_id integer not null, notes text not null, ${TIMES}, syncstamp bigint, terminal_number ${STRING},
    queued_for_delete integer default 0`,
  ),
  // SQLite cannot change a column's type in place.
  "20250804073206_alter_enquiry_queued_for_delete": inOrder(
    createTable("enquiry_rebuilt", enquiryColumns("boolean")),
    sql("insert into enquiry_rebuilt select * from enquiry"),
    sql("drop table enquiry"),
    sql("alter table enquiry_rebuilt rename to enquiry"),
  ),
  "20250804092215_alter_enquiry_notes_add_sync_fields": addColumns(
    "enquiry_notes",
    `sync_status ${STRING} default 'pending'`,
    "last_synced_at datetime",
    "sync_message text",
  ),
  "20250806075037_member_progress_table": createTable(
    "member_progress",
    `${ID}, member_id integer not null, trainer_id integer, weight_kg double, height_cm double, measured_at date,
    notes text, workout_duration_minutes integer, calories_burned integer, ${TIMES}, sync_status text,
    last_synced_at text, syncstamp bigint, ${SOFT_DELETE}, sync_message text, terminal_number ${STRING},
    deleted_at text`,
  ),
  "20250814061834_create_training_plans": createTable(
    "training_plans",
    `id integer primary key, trainer_id integer, title ${STRING}, pdf_path ${STRING}, ${oneOf("type", "diet workout")},
    is_dynamic boolean default 0, ${TEXT_TIMES}, sync_status text, last_synced_at text, syncstamp integer,
    sync_message text, queued_for_delete integer default 0, terminal_number text, deleted_at text`,
  ),
  "20250814073247_create_plan_items": createTable(
    "plan_items",
    `${ID}, plan_day_id integer, name ${STRING}, description text, ${oneOf("type", "meal exercise")}, ${TEXT_TIMES}`,
  ),
  "20250814073743_create_plan_days": createTable(
    "plan_days",
    `${ID}, plan_id integer, day_title ${STRING}, ${TEXT_TIMES}`,
  ),
  "20250814123217_alter_enquiry_notes_add_createdby": addColumns(
    "enquiry_notes",
    "created_by integer",
    "updated_by integer",
  ),
  "20250817092845_alter_enquiry__add_delete_at": addColumns("enquiry", "deleted_at datetime"),
  "20251104071405_membership_member_field_add_subscription": addColumns("subscription", "membership_member datetime"),
  "20251217075552_add_photo_field_member": addColumns("member", "photo datetime"),
  "20251229124130_create_member_assigned_plans": createTable(
    "member_assigned_plans",
    `${ID}, member_id integer not null, training_plan_id integer not null,
    created_at datetime default current_timestamp, updated_at datetime`,
  ),
  "20260123124312_add_future_discount_safe": addColumns("subscription", "future_discount boolean default 0"),
  "20260327113322_alter_plan_add_queued_for_delete": addColumns("plan", SOFT_DELETE),
  "20260327113541_alter_addon_add_queued_for_delete": addColumns("addon", SOFT_DELETE),
  "20260327113627_alter_setupfee_add_queued_for_delete": addColumns("setup_fee", SOFT_DELETE),
  "20260413150942_add_discount_type_column_subscription_item_table": addColumns(
    "subscription_item",
    oneOf("discount_type", "rate amount"),
  ),
  "20260427111639_add_fields_to_subscription_voucher": addColumns(
    "subscription_voucher",
    "group_discount_amount float",
  ),
  // For the terminals and the server alike, so nothing is queued.
  "20261227000200_package_service_code": sql(
    `update catalog_product set hsn = ${FITNESS_SAC}
     where is_subscribable = 1 and type is not 'goods' and coalesce(hsn + 0, 0) = 0`,
  ),
};

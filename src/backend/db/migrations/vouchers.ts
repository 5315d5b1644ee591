/*
 * Creates the tables for vouchers with their lines, addresses and charges, for held vouchers,
 * payments and drafts, and adds the columns that came later. Most entries are fixed SQL built when
 * the module loads; the draft table alone looks at the database before it acts. An entry that adds
 * columns must sort after the one that creates its table.
 */
import {
  AUTHORS,
  addColumns,
  createTable,
  ID,
  inOrder,
  type Migrations,
  ORIGIN,
  oneOf,
  SAMPLE,
  SOFT_DELETE,
  STRING,
  SYNCED,
  sql,
  TIMES,
} from "./steps.ts";

/**
 * The eight types that a held voucher may have; `voucher` appends `proforma_invoice` and so takes
 * nine. `oneOf` splits on whitespace, so a blank at either end would let the empty string through
 * the check. A word added here reaches only databases created afterwards, because SQLite keeps the
 * check that a table was created with.
 */
const HELD_TYPES =
  "sales_invoice sales_return credit_note quote purchase_order purchase_invoice purchase_return debit_note";
/**
 * Shared by voucher lines and charges. It is spliced between other columns, so it has no comma at
 * either end. Held lines don't use it: they have `tax_id`, `tax_total` and `net_total` of their
 * own.
 */
const LINE_TAX = `tax_code ${STRING}, tax_rate double, cgst double, sgst double, igst double, cess_rate double,
  cess double, tax_total double, net_total double`;

/**
 * The table comes first because the index names its columns. The id is text, so the database
 * doesn't number drafts and the writer has to supply one. Both times are filled in on insert only;
 * an update has to set `updated_at` itself. The index serves lookups that fix its columns from the
 * left, starting with `user_id`.
 */
const createDraftTable = inOrder(
  createTable(
    "voucher_draft",
    `id ${STRING} primary key, user_id bigint, terminal_id ${STRING}, voucher_type ${STRING} not null,
    payload text not null, status ${STRING} not null default 'in_progress', payment_intent text,
    created_at datetime not null default current_timestamp, updated_at datetime not null default current_timestamp`,
  ),
  sql("create index voucher_draft_scope_status on voucher_draft (user_id, terminal_id, voucher_type, status)"),
);

/**
 * Columns added with a check, such as `oneOf("discount_type", "rate amount")`, become
 * `discount_type text check (discount_type in ('rate', 'amount'))`. Rows from before then hold
 * null, which passes, since a check fails only when it is false. Readers must therefore expect
 * null in `discount_type` and in the payment's `status`. A payment's `balance`, by contrast, has a
 * default, so older payments read 0 there.
 */
export const voucherMigrations: Migrations = {
  "20230905085219_voucher": createTable(
    "voucher",
    `${ID}, ${oneOf("type", `${HELD_TYPES} proforma_invoice`)}, voucher_number ${STRING}, voucher_date date,
    party_id integer, payment_terms integer, due_date date, subtotal double, taxable_value double, grand_total double,
    paid_amount double, is_paid boolean, is_closed boolean, tax_total double, cgst_total double, sgst_total double,
    igst_total double, cess_total double, discount double, discount_amount double, roundoff double, notes text,
    reference text, tnc text, ${oneOf("supply_type", "INTRB2B INTRB2C INTRAB2B INTRAB2C")}, custom_attributes json,
    ${AUTHORS}, synced_at datetime, place_of_supply integer, ${SOFT_DELETE}, gstin ${STRING}, ${SAMPLE},
    is_service boolean default 0, discount_note text, ${TIMES}, ${SYNCED}, is_subscription boolean default 0,
    deleted_at datetime, payment_info_link ${STRING}, url text`,
  ),
  "20230905090311_voucher_item": createTable(
    "voucher_item",
    `${ID}, voucher_id integer, product_id integer, warehouse_id integer, product_name ${STRING},
    product_code ${STRING}, unit ${STRING}, hsn integer, exp_date date, mfg_date date, item_price double,
    quantity double, item_discount double, item_discount_amount double, subtotal double, taxable_value double,
    ${LINE_TAX}, grand_total double, is_tax_included boolean, ${oneOf("type", "goods service")}, ${TIMES}`,
  ),
  "20230905090439_voucher_payment": createTable(
    "voucher_payment",
    `${ID}, voucher_id integer, payment_id integer, amount double, ${TIMES}, ${AUTHORS}`,
  ),
  "20230905090848_hold_voucher": createTable(
    "hold_voucher",
    `${ID}, ${oneOf("type", HELD_TYPES)}, voucher_number ${STRING}, voucher_date date, party_id integer,
    payment_terms integer, due_date date, subtotal double, grand_total double, paid_amount double, is_paid boolean,
    tax_id integer, tax_amount double, notes text, is_tnc boolean, ${AUTHORS}, ${TIMES}`,
  ),
  "20230905090854_hold_item": createTable(
    "hold_voucher_item",
    `${ID}, hold_id integer, product_id integer, warehouse_id integer, product_name ${STRING}, product_code ${STRING},
    hsn integer, exp_date date, mfg_date date, item_price double, quantity double, item_discount double,
    tax_id integer, tax_total double, net_total double, ${TIMES}`,
  ),
  "20231010132545_voucher_address": createTable(
    "voucher_address",
    `${ID}, voucher_id integer, party_id integer, name ${STRING}, phone_number ${STRING}, address text, city ${STRING},
    pincode ${STRING}, ${oneOf("type", "billing shipping")}, state integer, label ${STRING}, ${AUTHORS}, ${TIMES}`,
  ),
  "20231010133038_voucher_charge": createTable(
    "voucher_charge",
    `${ID}, voucher_id integer, charge_type ${STRING}, charge_value double, ${LINE_TAX}, ${TIMES}`,
  ),
  "20231011064353_payment": createTable(
    "payment",
    `${ID}, payment_number ${STRING}, ${oneOf("type", "payment_in payment_out")}, party_id integer, amount double,
    ${oneOf("mode", "cash upi card")}, ${SOFT_DELETE}, ${SAMPLE}, ${TIMES}, ${AUTHORS}, ${SYNCED}, payment_date date,
    ${ORIGIN}`,
  ),
  "20240911063922_add_column_for_payment": addColumns(
    "payment",
    "balance double default 0",
    oneOf("status", "open close"),
  ),
  "20241226051752_add_reference_number_in_payment": addColumns("payment", `reference_number ${STRING}`),
  "20250703110928_add_custom_attributes_for_payment": addColumns("payment", "custom_attributes json"),
  "20250814062500_add_member_discount_to_voucher": addColumns("voucher", "member_discount float default 0"),
  "20260114054440_alter_voucher_is_slot": addColumns(
    "voucher",
    "is_slot integer default 0",
    "external_id integer",
    `source ${STRING}`,
  ),
  "20260201090409_alter_voucher_invoice_preview": addColumns("voucher", "is_invoice_preview boolean default 0"),
  "20260410134606_add_discount_type_column_voucher_item": addColumns(
    "voucher_item",
    oneOf("discount_type", "rate amount"),
  ),
  "20260714100000_create_voucher_draft": async (db) => {
    // A table that is already there is kept with its rows, and the index is then not created
    // either. Without this test, `create table` would fail and stop the migration.
    if (!(await db.schema.hasTable("voucher_draft"))) await createDraftTable(db);
  },
};

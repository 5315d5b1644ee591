import { inOrder, type Migrations, sql } from "./steps.ts";

const indexedColumns = {
  catalog_product: ["category_id", "parent_product", "code", "created_at"],
  catalog_inventory_log: ["product_id"],
  catalog_product_image: ["product_id"],
  party: ["category_id", "phone_number", "created_at"],
  party_address: ["party_id"],
  party_notes: ["party_id"],
  voucher: [
    "type, voucher_date",
    "type, created_at",
    "party_id, type",
    "voucher_date",
    "voucher_number",
    "due_date",
    "created_at",
  ],
  voucher_item: ["voucher_id", "product_id"],
  voucher_charge: ["voucher_id"],
  voucher_address: ["voucher_id", "party_id"],
  voucher_payment: ["voucher_id", "payment_id"],
  payment: ["type, payment_date", "party_id, type", "payment_date", "payment_number", "created_at"],
  plan: ["product_id"],
  addon: ["product_id"],
  setup_fee: ["product_id"],
  subscription: ["party_id", "member_id", "product_id", "start_date"],
  subscription_item: ["subscription_id", "product_id"],
  subscription_voucher: ["subscription_id", "voucher_id", "bill_date"],
  bill_queue: ["subscription_id", "next_bill_date"],
  membership_member: ["membership_id", "member_id"],
  enquiry: ["product_id", "followup_date"],
  enquiry_notes: ["enquiry_id"],
  member_progress: ["member_id", "measured_at"],
  member_assigned_plans: ["member_id", "training_plan_id"],
  plan_days: ["plan_id"],
  plan_items: ["plan_day_id"],
  sync_batch: ["remote_batch_id"],
  sync_batch_item: ["batch_id", "resource_id"],
};

export const indexMigrations: Migrations = {
  "20261001000200_index_links_and_dates": inOrder(
    ...Object.entries(indexedColumns).flatMap(([table, indexes]) =>
      indexes.map((columns) =>
        sql(`create index ${table}_${columns.replace(", ", "_")}_index on ${table} (${columns})`),
      ),
    ),
  ),
  "20261001000900_index_long_lists": inOrder(
    sql("create index payment_type_created_at_index on payment (type, created_at)"),
    sql("create index payment_day_index on payment (coalesce(nullif(payment_date, ''), created_at))"),
    // Sums of quantities need not read the wide lines. With the product second, SQLite would try every product on every voucher.
    sql("create index voucher_item_quantities_index on voucher_item (voucher_id, quantity, product_id)"),
  ),
  // Two terminals may give out one member number while offline, and each must still take the other's member.
  "20261001001000_allow_twin_member_numbers": inOrder(
    sql("drop index member_member_id_unique"),
    sql("create index member_member_id_index on member (member_id)"),
  ),
  "20261226000100_index_payment_list": sql(
    "create index payment_type_day_index on payment (type, coalesce(nullif(payment_date, ''), created_at))",
  ),
  "20261226000200_index_set_offs": sql("create index payment_set_off_index on payment (id) where amount = 0"),
  // What goods cost depends on the tax of the line that sold them.
  "20261227000100_index_rates_of_lines": inOrder(
    sql("drop index voucher_item_quantities_index"),
    sql(
      "create index voucher_item_quantities_index on voucher_item (voucher_id, quantity, product_id, tax_rate, cess_rate)",
    ),
  ),
  // A long list is read in chunks, each of which passes over the live vouchers before it without reading them.
  "20261227000300_index_live_vouchers": inOrder(
    sql("drop index voucher_type_created_at_index"),
    sql("create index voucher_type_created_at_index on voucher (type, queued_for_delete, created_at)"),
  ),
};

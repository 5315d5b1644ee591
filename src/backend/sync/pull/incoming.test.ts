/*
 * Pulls records and deletions into a test database and reads the tables back, to pin down which
 * side wins when server and terminal disagree. Each test calls setUp for a backend of its own, and
 * its helpers go through the same entry points as a real pull. A change queued with changeLocally
 * makes a row pending, so whether it comes before or after a pull decides the outcome.
 */
import { expect, test } from "vitest";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import type { UnknownRecord } from "#shared/values/json.ts";
import { createTestBackend } from "#testing/backend.ts";
import { dumpToSyncQueue } from "../../db/changeQueue.ts";
import { resourceOf } from "../resources.ts";
import { releaseHeldChanges, storeDeletions, storeRecords } from "./incoming.ts";

async function setUp() {
  const { db, logger } = await createTestBackend();
  return {
    db,
    logger,
    pull: (type: SyncResourceType, ...records: UnknownRecord[]) => storeRecords(db, logger, resourceOf(type), records),
    pullDeletion: (resource_type: string, resource_id: number) =>
      storeDeletions(db, logger, [{ resource_type, resource_id }]),
    changeLocally: (type: SyncResourceType, id: number) => dumpToSyncQueue(db, { type, id, operation: "add" }),
    paid: (id: number) => db("voucher").where({ id }).first("paid_amount", "is_paid"),
  };
}

const invoice = (id: number, fields: UnknownRecord = {}) => ({
  id,
  type: "sales_invoice",
  grand_total: 500,
  ...fields,
});
/**
 * The allocation id is the payment id plus 100, so receipt(1, ...) carries allocation 101. Later
 * tests reuse that id to mean the same allocation.
 */
const receipt = (id: number, amount: number, voucher_id: number) => ({
  id,
  type: "payment_in",
  amount,
  voucher_payment: [{ id: id + 100, voucher_id, amount }],
});

test("a record overwrites the columns that it carries, except a limit that it leaves blank, and foreign fields are ignored", async () => {
  const { db, pull } = await setUp();
  // The largest integer that a JavaScript number holds exactly; an id that lost precision on the
  // way would no longer match.
  const id = 2 ** 53 - 1;
  await db("catalog_product").insert({ id, name: "Tea", unit: "KGS", low_stock_limit: 5, queued_for_delete: 1 });
  // 0.1 + 0.2 is 0.30000000000000004, and the comparison is exact, so any rounding of the price
  // would show.
  const product = { id, name: "Green tea", category_id: 12, sale_price: 0.1 + 0.2, is_tax_included: true };
  // The last key would break out of a quoted column name if it ever reached the SQL. The metadata
  // text holds a list instead of an object, and is expected back as an empty object.
  await pull("catalog_product", { ...product, low_stock_limit: null, metadata: "[1]", 'x"; drop table party': 1 });
  await pull("catalog_product", { id: 2, metadata: { a: 1 } });

  expect(await db("catalog_product").orderBy("id")).toMatchObject([
    { metadata: '{"a":1}' },
    {
      ...product,
      category_id: "12",
      is_tax_included: 1,
      unit: "KGS",
      low_stock_limit: 5,
      queued_for_delete: 0,
      metadata: "{}",
    },
  ]);
});

test("children that each terminal numbers itself never take over another parent's rows", async () => {
  const { db, pull } = await setUp();
  // Parent 20 brings the same child ids as parent 10. The second round for 10 then shows that
  // replacing its children neither duplicates them nor touches those of 20.
  for (const id of [10, 20, 10]) {
    await pull("voucher", invoice(id, { voucher_charges: [{ id: 1, charge_value: id }] }));
    await pull("catalog_product", {
      id,
      product_images: [{ id: 1, image: "front" }, "back", ""],
      inventories: [{ id: 1, warehouse_id: 1, quantity: id }],
      plan: { id: id * 2, interval: 1, interval_unit: "month" },
    });
    const plan_days = [{ id: 1, training_plan_items: [{ id: 1, plan_day_id: 1, name: `Meal ${id}` }] }];
    await pull("training_plan", { id, is_dynamic: true, plan_days });
  }

  const parents = async (table: string, key: string) => (await db(table).pluck(key)).sort();
  expect(await parents("voucher_charge", "voucher_id")).toEqual([10, 20]);
  // Two images per product: the bare string counts as one, the empty string does not.
  expect(await parents("catalog_product_image", "product_id")).toEqual([10, 10, 20, 20]);
  expect(await parents("catalog_product_inventory", "product_id")).toEqual([10, 20]);
  // Plan 20 belongs to product 10 although there is a product 20 too, so mixing up the two kinds
  // of id would show here.
  expect(await parents("plan", "product_id")).toEqual([10, 20]);
  // Both items arrive with plan_day_id 1, yet each must hang on the day of its own plan. The left
  // join keeps an orphaned item visible, with a null plan_id.
  expect(
    await db("plan_items")
      .leftJoin("plan_days", "plan_days.id", "plan_day_id")
      .orderBy("name")
      .select("name", "plan_id"),
  ).toEqual([
    { name: "Meal 10", plan_id: 10 },
    { name: "Meal 20", plan_id: 20 },
  ]);
});

// The numbers are the rows left after the second pull. They cover the outcomes that
// replacementRows has for a rule without replace (1, 1), with "listed" (0, 1) and with "always"
// (0, 0).
test.each([
  ["voucher", "voucher_items", "voucher_item", { id: 5 }, { empty: 1, missing: 1 }],
  ["voucher", "voucher_charges", "voucher_charge", { charge_value: 5 }, { empty: 0, missing: 1 }],
  ["subscription", "subscription_items", "subscription_item", { price: 5 }, { empty: 0, missing: 0 }],
  ["member", "training_plans", "member_assigned_plans", { id: 5 }, { empty: 0, missing: 1 }],
] as const)("%s with an empty or missing list of %s", async (type, field, table, child, rowsLeft) => {
  const { db, pull } = await setUp();
  const record = { id: 10, member_name: "Anu", mobile: "9", member_id: "MBR/1" };
  const rowsAfter = async (list: unknown) => {
    // Puts the child back first, so the second call does not depend on what the first one left.
    await pull(type, { ...record, [field]: [child] });
    await pull(type, { ...record, [field]: list });
    return (await db(table)).length;
  };
  expect({ empty: await rowsAfter([]), missing: await rowsAfter(undefined) }).toEqual(rowsLeft);
});

test("paid amounts follow pulled payments to the paisa, and their deletion", async () => {
  const { pull, pullDeletion, paid } = await setUp();
  await pull("voucher", invoice(10, { grand_total: 0.8 }));
  // As floating point numbers 0.1 + 0.7 give 0.7999999999999999, which is less than the total of
  // 0.8. Without rounding the invoice would stay unpaid.
  await pull("payment", receipt(1, 0.1, 10), receipt(2, 0.7, 10));
  expect(await paid(10)).toEqual({ paid_amount: 0.8, is_paid: 1 });
  await pullDeletion("payment", 2);
  expect(await paid(10)).toEqual({ paid_amount: 0.1, is_paid: 0 });
});

test("a pulled voucher leaves a pending payment and its allocation alone", async () => {
  const { db, pull, changeLocally, paid } = await setUp();
  await pull("voucher", invoice(10));
  await pull("payment", receipt(1, 200, 10), receipt(2, 250, 10));
  await changeLocally("payment", 1);
  await changeLocally("payment", 2);

  // Link 1 has the id of the pending allocation 101 but another amount, so it competes with the
  // local row. Link 3 is new.
  const link = (id: number, amount: number) => ({ id: id + 100, payment_id: id, amount, payment: { id, amount } });
  await pull("voucher", invoice(10, { paid_amount: 149, voucher_payments: [link(1, 99), link(3, 50)] }));
  expect(await db("payment").orderBy("id").pluck("amount")).toEqual([200, 250, 50]);
  // 200 + 250 + 50 from the local rows, not the 149 that the server sent: payment 2, which it does
  // not mention, still counts.
  expect(await paid(10)).toEqual({ paid_amount: 500, is_paid: 1 });
});

test("a local change wins under every name and wherever it waits", async () => {
  const { db, pull, pullDeletion, changeLocally } = await setUp();
  await pull("catalog_product", { id: 10 });
  await pull("enquiry_notes", { id: 10, enquiry_id: 1, notes: "Call back" });
  await pull("voucher", invoice(10, { notes: "Local" }));
  await pull("category", { id: 10, name: "Local" });
  for (const type of ["catalog_product", "enquiry_notes", "voucher"] as const) await changeLocally(type, 10);
  // The category waits in a batch instead of the queue, and must be protected just the same.
  const [batch_id] = await db("sync_batch").insert({ remote_batch_id: 1 });
  await db("sync_batch_item").insert({ batch_id, type: "category", resource_id: 10, operation: "add" });

  // Deletions come under other names than the local types, here product for catalog_product. The
  // pending change has to be found all the same.
  await pullDeletion("product", 10);
  await pullDeletion("enquiry_note", 10);
  // The voucher arrives inside a subscription, a path on which its pending change must win too.
  await pull("subscription", { id: 1, subscription_vouchers: [{ voucher: invoice(10, { notes: "Remote" }) }] });
  await pull("category", { id: 10, name: "Remote" });

  expect(await db("catalog_product")).toHaveLength(1);
  expect(await db("enquiry_notes")).toHaveLength(1);
  expect(await db("voucher").pluck("notes")).toEqual(["Local"]);
  expect(await db("category").pluck("name")).toEqual(["Local"]);
});

test("counters rise to this terminal's pulled numbers only", async () => {
  const { db, pull } = await setUp();
  await pull("voucher", invoice(1, { voucher_number: "SI/726030512" }), invoice(2, { voucher_number: "SI/826030599" }));
  // Of the endings 12 and 99 only the first may move the counter. The filter leaves out counters
  // that still stand at zero.
  expect(await db("document_sequence").where("sequence", ">", 0)).toMatchObject([{ prefix: "SI", sequence: 12 }]);
});

// An absolute POSIX path, a Windows drive path and a network share.
test.each(["/home/asha/tax.pdf", "C:\\Users\\asha\\tax.pdf", "\\\\office\\share\\tax.pdf"])(
  "the server cannot point a plan at the local file %s",
  async (pdf_path) => {
    const { db, pull } = await setUp();
    await pull("training_plan", { id: 1, pdf_path }, { id: 2, pdf_path: "https://files.example/diet.pdf" });
    // The plan itself is still stored, only without its path, while a web address is kept.
    expect(await db("training_plans").orderBy("id").pluck("pdf_path")).toEqual([
      null,
      "https://files.example/diet.pdf",
    ]);
  },
);

test("a held voucher is applied once the local change is through, without the payments deleted since", async () => {
  const { db, logger, pull, pullDeletion, changeLocally, paid } = await setUp();
  await pull("voucher", invoice(10));
  await changeLocally("voucher", 10);
  const voucher_payments = [{ id: 101, payment_id: 1, amount: 500, payment: { id: 1, amount: 500 } }];
  // The voucher is pending, so this version is held, and its embedded payment is dropped at that
  // point.
  await pull("voucher", invoice(10, { notes: "Remote", paid_amount: 500, is_paid: 1, voucher_payments }));
  await pullDeletion("payment", 1);
  // The queue entry is still there, so nothing is released.
  expect(await releaseHeldChanges(db, logger)).toBe(false);

  // Stands in for a push that went through: the voucher is no longer pending.
  await db("sync_queue").delete();
  expect(await releaseHeldChanges(db, logger)).toBe(true);
  expect(await db("voucher").pluck("notes")).toEqual(["Remote"]);
  expect(await db("payment")).toEqual([]);
  // The held version said 500 and paid, but releasing a voucher recalculates it from the
  // allocations present, and there are none.
  expect(await paid(10)).toEqual({ paid_amount: 0, is_paid: 0 });
});

/*
 * Checks that a deleted record stays in the bin while a live one holds a value that must be its
 * own. Each row of the table deletes a record, gives its value to a second one and expects 409,
 * then changes the second and expects the restore to succeed. The last two tests cover records
 * that return along with another.
 */
import { expect, test } from "vitest";
import { startBusiness } from "#testing/terminal.ts";

/**
 * Each pair holds the address that saves and deletes a record, and the one that restores it.
 */
const members = ["subscriptions-members/member", "subscriptions-members/member-restore"] as const;
const leads = ["enquiry", "enquiry/restore"] as const;
const products = ["catalog/products", "catalog/restore/products"] as const;

const member = { member_name: "Ravi", mobile: "9000000001", member_id: "M1" };
const vouchers = ["voucher", "restore/vouchers"] as const;
const bill = { type: "sales_invoice", voucher_number: "A-1", voucher_date: "2026-04-01", party_id: 5 };
const lead = { name: "Ravi", mobile: "9000000001", status: 1, lead_status: "new" };
const plan = { name: "Monthly", code: "MON", sub_type: "plan", is_subscribable: 1 };

// After the record come the fields in which the second differs while still a twin, and then the
// change that ends the likeness. RAVI equals Ravi, and a trailing space in a mobile is ignored.
// The bill dated 2026-03-31 falls in the financial year before that of 2026-04-01, so both may be
// A-1.
test.each([
  ["a member's number", members, member, { mobile: "9000000002" }, { member_id: "M2" }],
  ["a member's mobile", members, member, { member_id: "M2" }, { mobile: "9000000002" }],
  [
    "a name in a family with one mobile",
    members,
    member,
    { member_id: "M2", member_name: "RAVI" },
    { member_name: "Uma" },
  ],
  ["a lead's mobile", leads, lead, { mobile: "9000000001 " }, { mobile: "" }],
  ["an invoice's number", vouchers, bill, { party_id: 6 }, { voucher_date: "2026-03-31" }],
  ["a supplier's number", vouchers, { ...bill, type: "purchase_invoice" }, {}, { party_id: 6 }],
  ["a plan's code", products, plan, {}, { sub_type: "addon" }],
])("%s that was given again keeps its record in the bin", async (_, [path, restorePath], record, twin, cure) => {
  const { owner } = await startBusiness();
  await owner.call(`POST ${path}`, { id: 1, ...record });
  await owner.call(`DELETE ${path}/1`);
  await owner.call(`POST ${path}`, { id: 2, ...record, ...twin });
  const restore = async () => (await owner.request(`POST ${restorePath}/1`)).status;
  expect(await restore()).toBe(409);
  // The id is 2 again, so this changes the second record and adds no third.
  await owner.call(`POST ${path}`, { id: 2, ...record, ...twin, ...cure });
  expect(await restore()).toBe(200);
});

test("so does the code of a plan that would come back with its package", async () => {
  const { owner } = await startBusiness();
  await owner.call("POST catalog/products", { id: 1, name: "Gym", is_subscribable: 1 });
  await owner.call("POST catalog/products", { id: 2, ...plan, parent_product: 1 });
  // The plan goes into the bin with its package, which leaves its code to product 3.
  await owner.call("DELETE catalog/products/1");
  await owner.call("POST catalog/products", { id: 3, ...plan });
  const restore = async (body: object) => (await owner.request("POST catalog/restore/products/1", body)).status;
  // The calls run in turn: the first is refused and leaves the package in the bin for the second,
  // which returns without the plan.
  expect([await restore({}), await restore({ without_children: true })]).toEqual([409, 200]);
});

test("so does the code of a product that would come back with a voucher, but not that of one that never left", async () => {
  const { owner } = await startBusiness();
  // Both products bear T1 while live, as saving does not refuse a shared code.
  const tea = { name: "Tea", type: "goods", code: "T1" };
  for (const id of [1, 2]) {
    await owner.call("POST catalog/products", { id, ...tea });
    await owner.call("POST voucher", { id, type: "sales_invoice", voucher_items: [{ id, product_id: id }] });
    await owner.call(`DELETE voucher/${id}`);
  }
  const restore = async (id: number) => (await owner.request(`POST restore/vouchers/${id}`)).status;
  // Product 1 was never deleted, so it does not count as having come back, and its shared code
  // does no harm.
  expect(await restore(1)).toBe(200);
  await owner.call("DELETE catalog/products/2");
  // Product 2 would now return with its voucher, while product 1 holds the code.
  expect(await restore(2)).toBe(409);
});

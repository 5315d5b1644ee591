/*
 * Checks which records outlive the deletion of sample data, on the server and on terminals. Each
 * test installs the samples before a terminal connects, so that the terminal receives them, then
 * edits or sells something, deletes, and compares ids. Work on a terminal is pushed before the
 * server deletes, unless the test is about bills that are still unsent, and terminals reconcile
 * before they are read. Each test ends by asking the status, which must be false although former
 * samples remain.
 */
import { expect, test } from "vitest";
import type { Block } from "#shared/records/bookings.ts";
import type { ExpenseListAnswer } from "#shared/records/expenses.ts";
import type { ProductRow, SubscriptionProductRecord } from "#shared/records/index.ts";
import type { StaffUser } from "#shared/records/staff.ts";
import { dataOf } from "#testing/backend.ts";
import { saleOf, sell } from "#testing/club.ts";
import { csvOf, importOnServer } from "#testing/imports.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";

test("what a business has made its own outlives the sample data, with the bills from before the edit", async () => {
  const server = await startBusiness();
  // The gym flavor, because the other one gets no members, package or leads.
  const business = { ...(await server.createBusiness({ flavor: "vestramolin" })), url: server.url };
  await business.owner.call("POST sample-data/install");
  const desk = await connectTerminal(business);
  const { api, db } = desk;
  // Four of these goods have a part below: 0 is edited, 1 is just sold, 2 goes into a combo and 3
  // is changed by an import.
  const goods: ProductRow[] = await db("catalog_product").where({ is_subscribable: 0, is_slot: 0, type: "goods" });
  // Sells one piece for 100, unpaid and to the walk-in customer unless told otherwise, and returns
  // the id of the bill.
  const sellGoods = async (product: ProductRow | undefined, party = { id: 1, name: "Walk-in" }, paid_amount = 0) => {
    const items = [orderLine({ product_id: product?.id, item_price: 100 })];
    const payment = { type: "payment_in" as const, mode: "cash" as const, amount: String(paid_amount) };
    return dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ party, items, paid_amount, payment }) })).id;
  };
  // The first party is edited further down, while the second stays a sample and takes its bill
  // with it.
  const [parties, member] = [await db("party").where("is_sample_data", 1), await db("member").first()];
  const gym = await db("catalog_product").where({ is_subscribable: 1, parent_product: null }).first();
  const packages = dataOf(await api.getSubscriptionProducts()) as SubscriptionProductRecord[];
  const plan = packages.find(({ parent_product, sub_type }) => parent_product === gym.id && sub_type === "plan");
  if (!plan) throw new Error("The sample package has no plan");

  // Sold while the product and the party are both still samples. The bill must stay because both
  // are edited afterwards, and its 40 is the one payment left at the end.
  const before = await sellGoods(goods[0], parties[0], 40);
  const { name, code, type, unit, tax_code } = goods[0] as ProductRow;
  const priced = { cost_price: 80, sale_price: 120, created_by: 1, updated_by: 1 };
  const singleProduct = { name: `Our ${name}`, code, type, unit, tax_code, ...priced } as never;
  dataOf(await api.updateProduct({ id: Number(goods[0]?.id), singleProduct }));
  dataOf(await api.editParty({ id: parties[0].id, name: "Meena Stores", type: "customer" }));
  const lead = await db("enquiry").first("id");
  dataOf(await api.editEnquiry({ id: lead.id, enquiry: { name: "Our lead", status: 1, lead_status: "open" } }));
  // An import that names a sample product counts as an edit, so this one is among the goods that
  // stay.
  await importOnServer(business.owner, "product", csvOf("product", [`${goods[3]?.name},,60,90,5`]));
  // Changes one plan, yet the whole package is expected to become the business's own.
  dataOf(await api.editSubscriptionProduct({ id: plan.id, subProduct: { name: "Our month", sale_price: 1500 } }));
  // The member is not edited. It has to stay because this membership names it.
  const sale = saleOf({ gym, plan, party: parties[0], ravi: member });
  const membership = await sell(desk, sale);
  // The three bills that must remain: the one from before the edit, a walk-in sale of the edited
  // product, and the bill of the membership.
  const own = [before, await sellGoods(goods[0]), membership.billId];
  // This bill and the next each name something that is still a sample, first the product and then
  // the party. They make up the 2 bills of 200 and the payment of 100 that are counted below.
  await sellGoods(goods[1], undefined, 100);
  await sellGoods(goods[0], parties[1]);
  // The component is not edited either, but a product of the business needs it, so it must stay.
  const combo_items = [{ component_product_id: goods[2]?.id, quantity: 1 }];
  const combo = { name: "Our pack", code: "PACK", sale_price: 90, is_tax_included: 1, tax_code: "GST_5", combo_items };
  await business.owner.call("POST catalog/combos", combo);
  // Puts the sample mark back on the terminal's plan rows. The local deletion then meets a marked
  // plan whose product belongs to the business, and has to leave it in place.
  await db("plan").update({ is_sample_data: 1 });
  // The server decides by what it knows, so the edits and sales must have arrived before it
  // deletes.
  await desk.pushed();

  expect(dataOf(await api.getSampleDataUse())).toEqual({
    bills: { count: 2, total: 200 },
    memberships: { count: 0, total: 0 },
    bookings: { count: 0, total: 0 },
    payments: { count: 1, total: 100 },
  });
  const stockOf = ({ db }: typeof desk) =>
    db("catalog_product_inventory").where("product_id", goods[0]?.id).pluck("quantity");
  // The stock is noted after the terminal has caught up, to have a firm figure for comparison
  // after the deletion.
  await desk.reconcile();
  const [stock] = await stockOf(desk);
  await business.owner.call("DELETE sample-data/delete");
  // The terminal clears its own copy after the server has deleted, and then reconciles.
  expect(await api.deleteLocalSampleData()).toEqual({ success: true });
  await desk.reconcile();
  // Connects after the deletion and so receives just what the server still holds. Holding both
  // terminals to the same expectations shows that the local deletion and the server's agree.
  const second = await connectTerminal(business);
  for (const terminal of [desk, second]) {
    // Id 1 is left out because it is the walk-in customer among the parties, which is there
    // without sample data too.
    const idsOf = (table: string) => terminal.db(table).where("id", ">", 1).orderBy("id").pluck("id");
    expect(await idsOf("voucher")).toEqual(own.toSorted((first, next) => first - next));
    expect(await idsOf("subscription")).toEqual([membership.id]);
    expect(await idsOf("member")).toEqual([member.id]);
    expect(await idsOf("party")).toEqual([parties[0].id]);
    expect(await idsOf("enquiry")).toEqual([lead.id]);
    expect(await terminal.db("payment").pluck("amount")).toEqual([40]);
    // The bill for a sample party went, and gave its piece back.
    expect(await stockOf(terminal)).toEqual([stock + 1]);
    expect(await terminal.db("plan").where("product_id", plan.id)).toHaveLength(1);
    // The product that was merely sold is gone. Without a comparator toSorted compares as text,
    // which gives the order of the numbers as long as the ids have equally many digits.
    expect(await terminal.db("catalog_product").where({ type: "goods" }).orderBy("id").pluck("id")).toEqual(
      [goods[0]?.id, goods[2]?.id, goods[3]?.id].toSorted(),
    );
    // Distinct values leave a single row when no member of the package family is still marked.
    const family = await terminal.db("catalog_product").where("is_subscribable", 1).distinct("is_sample_data");
    expect(family).toEqual([{ is_sample_data: 0 }]);
    expect(await terminal.db("catalog_product").where("parent_product", gym.id).pluck("id")).toContain(plan.id);
  }
  expect(await business.owner.call("GET sample-data/status")).toMatchObject({ is_sample_data_installed: false });
});

// Here nothing that came with the samples is edited. The business adds something of its own to
// them, and that alone must keep them.
test("a sample package or block to which the business adds a plan, slot or price is its own too", async () => {
  const server = await startBusiness();
  const business = { ...(await server.createBusiness({ flavor: "vestramolin" })), url: server.url };
  const { owner } = business;
  await owner.call("POST sample-data/install");
  const { api, db, pushed, reconcile } = await connectTerminal(business);
  const gym = await db("catalog_product").where({ is_subscribable: 1, parent_product: null }).first();
  // A new plan under the sample package, which it names as its parent.
  const student = {
    name: "Student",
    code: "STUDENT",
    sale_price: 900,
    parent_product: gym.id,
    sub_type: "plan" as const,
  };
  dataOf(await api.createSubscriptionProduct({ subProduct: { ...student, tax_code: "GST_5" } }));
  await pushed();
  const readBlocks = async () => (await owner.call<{ blocks: Block[] }>("GET blocks")).blocks;
  // The blocks come in the order in which they were installed, the studio with 4 slots and the
  // court with 6.
  const [studio, court] = await readBlocks();
  // The studio's own slots end at 20:00, so this one overlaps none of them.
  await owner.call("POST slots", { block_id: studio?.id, start_time: "21:00", end_time: "22:00" });
  // The court gets no new slot but a price rule, to show that this is enough to keep it.
  await owner.call(`POST blocks/${court?.id}/price-rules`, { rule_type: "weekdays", price: 450 });

  await owner.call("DELETE sample-data/delete");
  await reconcile();
  // The studio has its 4 slots and the added one, the court its 6.
  expect((await readBlocks()).map(({ block_slots }) => block_slots.length)).toEqual([5, 6]);
  // Each slot has a product behind it: 5 + 6 = 11.
  expect(await db("catalog_product").where("is_slot", 1)).toHaveLength(11);
  expect(await db("catalog_product").where("parent_product", gym.id).pluck("name")).toContain("Student");
  // The package itself was not touched and stays for the sake of the new plan.
  expect(await db("catalog_product").where("id", gym.id)).toHaveLength(1);
  expect(await owner.call("GET sample-data/status")).toMatchObject({ is_sample_data_installed: false });
});

// Each edit goes through the call that its form uses, and what the edited record refers to has to
// stay with it: parties, products, payments and the expense category.
test("a sample deal, expense or employee that is edited on its form stays, with all that it names", async () => {
  const server = await startBusiness();
  const business = { ...(await server.createBusiness({ flavor: "vestramolin" })), url: server.url };
  const { owner } = business;
  await owner.call("POST sample-data/install");
  const desk = await connectTerminal(business);
  const { api, db } = desk;
  // Its bills are noted now, since the edit of the membership has to keep them as well.
  const [membership] = dataOf(await api.getSubscriptionData({})).data.filter(({ status }) => status === "active");
  const bills = membership?.subscription_voucher ?? [];
  await owner.call(`PUT subscriptions/${membership?.id}`, { ...membership, notes: "Ours" });
  // Sales of goods and services alone, without the bills of memberships and bookings, which have
  // edits of their own.
  const ofPlainSale = () => db("voucher").where({ type: "sales_invoice", is_subscription: 0, is_slot: 0 });
  // Two paid bills to named parties. The first is edited itself, while the second is left alone
  // and has its payment edited. Walk-in sales are passed over because their party would stay in
  // any case.
  const [invoice, settled] = await ofPlainSale().whereNot("party_id", 1).where("is_paid", 1).orderBy("id");
  const [product_id] = await db("voucher_item").where("voucher_id", invoice.id).pluck("product_id");
  const party = await db("party").where("id", invoice.party_id).first("id", "name");
  dataOf(await api.editSalesOrder({ ...saleOrder({ party, items: [orderLine({ product_id })] }), id: invoice.id }));
  const [paymentId] = await db("voucher_payment").where("voucher_id", settled.id).pluck("payment_id");
  // The payment still settles the whole bill, as a pair of voucher id and amount. The bill must
  // stay because an edited payment names it.
  const parts: [number, number][] = [[settled.id, settled.grand_total]];
  dataOf(await api.editPayment({ ...partyPayment(settled.party_id, settled.grand_total, parts), id: paymentId }));
  const expenses = async () => (await owner.call<ExpenseListAnswer>("GET expenses")).data;
  const [expense] = await expenses();
  // The version that was read goes along as the expected one.
  await owner.call(`PATCH expenses/${expense?.id}`, { ...expense, expected_version: expense?.version, notes: "Ours" });
  const staff = () => owner.call<StaffUser[]>("GET tenant-users/all");
  const employee = (await staff()).find(({ name }) => name === "Divya Menon");
  // Names no superior, so that this employee does not hold on to another one.
  await owner.call(`PUT tenant-users/${employee?.id}`, { ...employee, name: "Divya M", reports_to: null });
  await desk.pushed();

  // No new bill was made, and the edited ones are now the business's own, so there is nothing to
  // warn about.
  expect(dataOf(await api.getSampleDataUse()).bills.count).toBe(0);
  await owner.call("DELETE sample-data/delete");
  await api.deleteLocalSampleData();
  await desk.reconcile();
  for (const terminal of [desk, await connectTerminal(business)]) {
    const idsOf = (table: string) => terminal.db(table).where("id", ">", 1).orderBy("id").pluck("id");
    expect(await idsOf("subscription")).toEqual([membership?.id]);
    // The edited bill, the one with the edited payment and the bills of the membership. The other
    // sample vouchers are gone.
    expect(await idsOf("voucher")).toEqual([invoice.id, settled.id, ...bills.map(({ id }) => id)].toSorted());
    const named = [invoice.party_id, settled.party_id, membership?.party_id];
    // The set is needed because two of the three deals may belong to the same party.
    expect(await idsOf("party")).toEqual([...new Set(named)].toSorted());
    // No line of a remaining bill may name a product that was deleted.
    expect(await terminal.db("voucher_item").whereNotIn("product_id", await idsOf("catalog_product"))).toEqual([]);
    expect(await idsOf("payment")).toContain(paymentId);
  }
  expect((await staff()).map(({ name }) => name)).toContain("Divya M");
  // One expense is left of all the samples, and it still finds the name of its category.
  expect(await expenses()).toMatchObject([{ notes: "Ours", category_name: expense?.category_name }]);
  expect(await owner.call("GET sample-data/status")).toMatchObject({ is_sample_data_installed: false });
});

// Three terminals hold the same samples but learn of the changes at different times, so the server
// must not rely on what one of them knows.
test("the deletion spares what another terminal has edited, and bills that are still unsent", async () => {
  const server = await startBusiness();
  const business = { ...(await server.createBusiness({ flavor: "zentrova" })), url: server.url };
  await business.owner.call("POST sample-data/install");
  const connect = () => connectTerminal(business);
  // The desk edits a product. The till and the van each sell offline, the till being back before
  // the deletion and the van after it.
  const [desk, till, van] = [await connect(), await connect(), await connect()] as const;
  const [product, untouched]: ProductRow[] = await desk.db("catalog_product").limit(2);
  const { id, name, code, type, unit, tax_code } = product as ProductRow;
  const singleProduct = { name: `Our ${name}`, code, type, unit, tax_code, cost_price: 80, sale_price: 120 };
  dataOf(
    await desk.api.updateProduct({ id, singleProduct: { ...singleProduct, created_by: 1, updated_by: 1 } as never }),
  );
  // From here the server knows the edit, while the till and the van have not fetched it.
  await desk.pushed();
  const customer = await desk.db("party").where("type", "customer").whereNot("id", 1).first("id", "name");
  // The attempt to push runs into the broken network, so the bill stays on the terminal until
  // interfere is set back.
  const sellOffline = async ({ api, network, pushed }: typeof desk, party: object, product_id?: number) => {
    network.interfere = offline;
    const order = saleOrder({ party, items: [orderLine({ product_id, item_price: 100 })], paid_amount: 100 });
    const bill = dataOf(await api.saveSalesOrder({ saleOrder: order }));
    await pushed();
    return bill.id;
  };
  // The till sells the edited product to the walk-in customer. The van sells an untouched sample
  // to a sample customer, so its bill names two records that the deletion removes.
  const bills = [await sellOffline(till, { id: 1 }, id), await sellOffline(van, customer, untouched?.id)];
  till.network.interfere = undisturbed;

  // The till's unsent bill names a product that the desk has made the business's own, so it is not
  // counted as at risk.
  expect(dataOf(await till.api.getSampleDataUse()).bills.count).toBe(0);
  await business.owner.call("DELETE sample-data/delete");
  await till.api.deleteLocalSampleData();
  // Nobody was asked about this bill, so it is no sample data any more.
  van.network.interfere = undisturbed;
  // The van goes first to hand in its late bill, and again at the end to fetch what the till has
  // sent since.
  for (const terminal of [van, till, desk, van]) await terminal.reconcile();
  for (const { db } of [van, till, desk]) {
    expect(await db("voucher").orderBy("id").select("id", "is_sample_data", "paid_amount")).toEqual(
      bills.toSorted().map((bill) => ({ id: bill, is_sample_data: 0, paid_amount: 100 })),
    );
    expect(await db("payment").pluck("is_sample_data")).toEqual([0, 0]);
    expect(await db("catalog_product").pluck("id")).toEqual([id]);
    // The customer was never edited. It is back because the van's bill names it.
    expect(await db("party").whereNot("id", 1).select("id", "name")).toEqual([customer]);
  }
  expect(await business.owner.call("GET sample-data/status")).toMatchObject({ is_sample_data_installed: false });
});

/*
 * Checks what becomes of changes to the same records when terminals, or a terminal and the server,
 * are out of step. Two terminals start from a shared party and then work apart: `offline` holds
 * their changes back, `undisturbed` lets them go, and the function that `backUp()` returns puts an
 * earlier state back. Reconciling has to join the changes field by field, after which the tests
 * compare the server's records or the terminals' tables. The order of the reconciles matters,
 * because one terminal can pull another's change only after that has been pushed.
 */
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm, readBooks, unsettledWork } from "#testing/books.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import { pulled } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";

/** Two terminals that both know a party. */
async function openShop() {
  const server = await startBusiness();
  const [till, office] = [await connectTerminal(server), await connectTerminal(server)];
  const { id } = dataOf(await till.api.saveParty(partyForm("Asha")));
  // The till goes first, so that its party is on the server when the office pulls. From then on
  // the same `id` names the party on both terminals, which `edit` relies on.
  await till.reconcile();
  await office.reconcile();
  // Sends only the fields that a test names, so whatever is left out must count as untouched.
  const edit = async ({ api }: ConnectedTerminal, fields: object) => dataOf(await api.editParty({ id, ...fields }));
  return { server, till, office, id, edit };
}

test("an edit that joins another's is not lost when the server goes back before the next pull", async () => {
  const { server, till, office, edit } = await openShop();
  // The copy is older than both edits. Once it is restored, the server knows neither of them
  // although both pushes had ended, so the name and the email can come back only from the
  // terminals.
  const restore = server.backUp();
  await edit(office, { email: "asha@example.com" });
  await office.pushed();
  await edit(till, { name: "Asha Stores" });
  await till.pushed();
  await restore();
  for (const terminal of [till, office]) await terminal.reconcile();
  expect(await pulled(server, "parties")).toMatchObject([{ name: "Asha Stores", email: "asha@example.com" }]);
});

test.each([
  ["the version that it belongs to", false],
  ["a later version that another terminal returns", true],
])("an edit that waits while the server goes back keeps %s", async (_, isLater) => {
  const { server, till, office, edit } = await openShop();
  const restore = server.backUp();
  await edit(till, { name: "Asha Stores", email: "old@example.com" });
  await till.pushed();
  // The credit limit now waits on top of a name and email that the server already has, and that
  // the restore takes away again.
  till.network.interfere = offline;
  await edit(till, { credit_limit: 500 });
  if (isLater) {
    await office.reconcile();
    await edit(office, { email: "new@example.com" });
    await office.pushed();
  }
  await restore();
  if (isLater) await office.reconcile();
  till.network.interfere = undisturbed;
  await till.reconcile();
  const email = isLater ? "new@example.com" : "old@example.com";
  expect(await pulled(server, "parties")).toMatchObject([{ name: "Asha Stores", email, credit_limit: 500 }]);
});

test("what had arrived undoes no correction once its terminal is put back from a copy", async () => {
  const { server, till, office, id, edit } = await openShop();
  const save = async (voucher_number: string) =>
    dataOf(await till.api.saveSalesOrder({ saleOrder: saleOrder({ voucher_number, party: { id } }) })).id;
  const [open, kept] = [await save("INV/1"), await save("INV/2")];
  await till.reconcile();
  till.network.interfere = offline;
  await edit(till, { name: "Asha Stores" });
  const payment = dataOf(await till.api.createPaymentParty(partyPayment(id, 500, [[open, 500]])));
  dataOf(await till.api.deleteSalesOrder(kept));
  await till.pushed();
  // The copy holds three unsent changes: the name, the payment of 500 and the deletion of `kept`.
  // All three are sent and corrected below, so `putBack` leaves the till with changes to send that
  // the server has long moved past.
  const putBack = till.backUp();

  // This one replaces the first before that is sent.
  await edit(till, { name: "Asha and Co" });
  till.network.interfere = undisturbed;
  await till.reconcile();
  await edit(till, { name: "Asha & Sons" });
  dataOf(await till.api.deletePayment(payment.id));
  await till.pushed();
  // The deletion is undone on the server itself, so the till has no change of its own that says
  // so.
  await server.owner.call(`POST restore/vouchers/${kept}`);

  await putBack();
  // The only new change after the copy is back. "Asha Stores" never reached the server under that
  // name, as "Asha and Co" went in its place, yet it must not overwrite "Asha & Sons".
  await edit(till, { email: "asha@example.com" });
  for (const terminal of [till, office]) await terminal.reconcile();
  expect(await pulled(server, "parties")).toMatchObject([{ name: "Asha & Sons", email: "asha@example.com" }]);
  const books = await readBooks(office.db);
  // With the payment still deleted, nothing is paid on `open`; `kept` is there because the old
  // deletion did not take effect a second time.
  expect(books).toMatchObject({ vouchers: [{ id: open, paid_amount: 0 }, { id: kept }], payments: [] });
  expect([await readBooks(till.db), await unsettledWork(till.db)]).toEqual([books, []]);
});

test("an edit by a terminal that has never pulled a new column keeps that column", async () => {
  const { server, till, office, id, edit } = await openShop();
  await edit(office, { gstin: "29ABCDE1234F1Z5" });
  await office.pushed();
  await till.reconcile();
  // As the update leaves it that adds the column.
  await till.db("party").update({ gstin: null });
  // The till's row has a null `gstin` at this point. Sending the whole row would wipe the number
  // that the office entered, so only the name may count as changed.
  await edit(till, { name: "Asha Stores" });
  await till.pushed();
  const expected = [{ id, name: "Asha Stores", gstin: "29ABCDE1234F1Z5" }];
  expect(await pulled(server, "parties")).toMatchObject(expected);
  // No reconcile comes after the push, so the till must have its `gstin` back by the time
  // `pushed()` ends.
  expect(await till.db("party").where({ id })).toMatchObject(expected);
});

test("an edit made during a push does not repeat what has arrived", async () => {
  const { server, till, office, edit } = await openShop();
  // The request is forwarded first, so the server has the name and the limit of 100. The second
  // edit is then made before the till gets its answer, and being offline keeps that edit waiting.
  till.network.interfere = at("POST parties", async (_, forward) => {
    const answer = await forward();
    till.network.interfere = offline;
    await edit(till, { email: "asha@example.com", credit_limit: 500 });
    return answer;
  });
  await edit(till, { name: "Asha Stores", credit_limit: 100 });
  await till.pushed();
  await office.reconcile();
  await edit(office, { name: "Asha & Sons" });
  await office.pushed();

  till.network.interfere = undisturbed;
  await till.reconcile();
  // Repeating the name from the first push would undo "Asha & Sons". The limit did change again,
  // from 100 to 500, so it has to be sent.
  const expected = { name: "Asha & Sons", email: "asha@example.com", credit_limit: 500 };
  expect(await pulled(server, "parties")).toMatchObject([expected]);
  expect(await till.db("party").where("name", "Asha & Sons")).toMatchObject([expected]);
});

test("booked stock, a payment and a closed quote take nothing else along", async () => {
  const { server, till, office } = await openShop();
  const product = dataOf(await till.api.createProduct({ products: productForm("Tea", 5) }));
  const order = saleOrder({ items: [orderLine({ product_id: product.id, item_price: 100 })], type: "quote" });
  const quote = dataOf(await till.api.saveSalesOrder({ saleOrder: order }));
  await till.reconcile();
  await office.reconcile();

  till.network.interfere = offline;
  const { api } = till;
  // The quantity in the form is added to the stock, it does not replace it: 5 at first, 2 more
  // here and 1 sold by the invoice make the 6 expected below.
  dataOf(await api.updateProduct({ id: product.id, singleProduct: productForm("Tea", 2) }));
  const invoice = { ...order, type: "sales_invoice" } as const;
  // Converting the quote closes it on the till, while the office, which has not heard of this,
  // goes on to edit its notes.
  dataOf(await api.saveSalesOrder({ saleOrder: invoice, conversionSourceId: quote.id }));
  await till.pushed();
  dataOf(
    await office.api.updateProduct({ id: product.id, singleProduct: { ...productForm("Tea", 0), sale_price: 120 } }),
  );
  dataOf(await office.api.editSalesOrder({ ...order, id: quote.id, notes: "Valid for a week" }));
  await office.pushed();

  till.network.interfere = undisturbed;
  await till.reconcile();
  // The office's price and the till's stock both survive, although each terminal saved the product
  // without knowing of the other's save.
  expect(await pulled(server, "products")).toMatchObject([{ sale_price: 120, inventories: [{ quantity: 6 }] }]);
  expect(await pulled(server, "vouchers")).toEqual(
    expect.arrayContaining([expect.objectContaining({ id: quote.id, notes: "Valid for a week", is_closed: 1 })]),
  );
});

test("custom fields, a stock limit and the removal of an address reach the others, and a blank field is no edit", async () => {
  const { till, office, id, edit } = await openShop();
  const address = { name: "Office", address: "12 MG Road" };
  await edit(till, { party_address: [address] });
  const order = saleOrder({ party: { id }, addresses: { billing: address }, custom_attributes: '{"PO":"7"}' });
  const bill = dataOf(await till.api.saveSalesOrder({ saleOrder: { ...order, paid_amount: 10 } }));
  const tea = dataOf(
    await till.api.createProduct({ products: { ...productForm("Tea", 5), low_stock_limit: 3, code: "T" } }),
  );
  const seen = async ({ db }: ConnectedTerminal) => ({
    limit: await db("catalog_product").where("id", tea.id).pluck("low_stock_limit"),
    fields: [...(await db("voucher").pluck("custom_attributes")), ...(await db("payment").pluck("custom_attributes"))],
    addresses: [...(await db("party_address").pluck("address")), ...(await db("voucher_address").pluck("address"))],
  });
  const exchange = async () => {
    // The till goes before the office, so what the office changes reaches the till only in the
    // second round.
    for (const terminal of [till, office, till, office]) await terminal.reconcile();
  };
  await exchange();
  // Each value appears twice because the payment of 10 carries the bill's custom fields, and the
  // address belongs to both the party and the bill.
  const known = { limit: [3], fields: ['{"PO":"7"}', '{"PO":"7"}'], addresses: ["12 MG Road", "12 MG Road"] };
  expect(await seen(office)).toEqual(known);

  // Emptied in the table itself, not through the API. The save that follows then finds no limit to
  // remove, so its blank must not travel, and both sides end with the 3 again.
  await office.db("catalog_product").where("id", tea.id).update({ low_stock_limit: null });
  dataOf(await office.api.updateProduct({ id: tea.id, singleProduct: { ...productForm("Green tea", 1), code: "T" } }));
  await edit(office, { party_address: [] });
  // Takes the bill's own address away; the edit above did so for the party. The custom fields are
  // sent unchanged and have to stay.
  dataOf(await office.api.editSalesOrder({ ...order, id: bill.id, party: { id: 1 }, addresses: {} }));
  await exchange();
  for (const terminal of [till, office]) expect(await seen(terminal)).toEqual({ ...known, addresses: [] });
});

test("of a training plan and of a member's plans, all that two desks add meanwhile is kept", async () => {
  const { till, office } = await openShop();
  const daysOf = (days: Record<string, string>) =>
    Object.entries(days).map(([day_title, names]) => ({
      day_title,
      training_plan_items: names.split(" ").map((name) => ({ name, description: "3 sets", type: "exercise" as const })),
    }));
  const plan = { trainer_id: 1, title: "Strength", type: "workout", is_dynamic: true } as const;
  const stored = { ...plan, plan_days: daysOf({ Monday: "Squats Lunges", Friday: "Plank" }) };
  const { id } = dataOf(await till.api.createTrainingPlan(stored));
  const member = { member_name: "Ravi", mobile: "9000000001", member_id: "M1", training_plan_ids: [id] };
  const ravi = dataOf(await till.api.createMember({ member }));
  await till.reconcile();
  await office.reconcile();

  // Both start from Monday "Squats Lunges" and Friday "Plank". The till turns Squats into Squat
  // and adds Rowing; the office adds Curls and Sunday, and drops Friday.
  const edits = [
    [till, { Monday: "Squat Lunges Rowing", Friday: "Plank" }, 7],
    [office, { Monday: "Squats Lunges Curls", Sunday: "Yoga" }, 8],
  ] as const;
  for (const [{ api, network, pushed }, days, planId] of edits) {
    network.interfere = offline;
    dataOf(await api.editTrainingPlan({ data: { ...plan, id, plan_days: daysOf(days) } }));
    dataOf(await api.editMember({ id: ravi.id, member: { training_plan_ids: [id, planId] } }));
    await pushed();
  }
  for (const { network } of [till, office]) network.interfere = undisturbed;
  for (const terminal of [till, office, till]) await terminal.reconcile();
  for (const { api, db } of [till, office]) {
    // Additions from both sides stay, and so do removals: Squats is gone because of the till,
    // Friday because of the office. Lunges, which both kept, appears once.
    expect(dataOf(await api.getTrainingPlan(undefined))).toMatchObject([
      { plan_days: daysOf({ Monday: "Lunges Curls Squat Rowing", Sunday: "Yoga" }) },
    ]);
    // Both sent the shared plan along with one of their own, 7 or 8, and it must not be doubled.
    expect(await db("member_assigned_plans").orderBy("id").pluck("training_plan_id")).toEqual([id, 7, 8]);
  }
});

test("what follows from another change arrives, and brings back nothing that was deleted meanwhile", async () => {
  const { till, office, id: party_id } = await openShop();
  const sell = async () => {
    const order = saleOrder({ party: { id: party_id }, paid_amount: 1000 });
    const bill = dataOf(await till.api.saveSalesOrder({ saleOrder: order }));
    return { order, id: bill.id, paymentId: Number(bill.payments[0]?.payment_id) };
  };
  // All four bills are paid in full. The names tell what happens next: the payment of `bounced` is
  // deleted, `cancelled` is deleted itself, `moved` goes to another party and `corrected` gets a
  // new payment reference.
  const [bounced, cancelled, moved, corrected] = [await sell(), await sell(), await sell(), await sell()];
  await till.reconcile();
  await office.reconcile();

  office.network.interfere = offline;
  for (const { paymentId } of [bounced, cancelled]) dataOf(await office.api.deletePayment(paymentId));
  dataOf(await office.api.editSalesOrder({ ...moved.order, id: moved.id, party: { id: 1 }, paid_amount: 0 }));
  const { created_by: _, ...payment } = partyPayment(party_id, 1000, [[corrected.id, 1000]]);
  const correction = { ...payment, id: corrected.paymentId, reference_number: "UTR 7" };
  expect(await office.api.editPayment(correction)).toMatchObject({ success: true });
  await office.pushed();
  // The till is online, so its deletions are on the server before the office's changes arrive.
  dataOf(await till.api.deleteSalesOrder(cancelled.id));
  for (const { paymentId } of [moved, corrected]) dataOf(await till.api.deletePayment(paymentId));
  await till.pushed();

  office.network.interfere = undisturbed;
  for (const terminal of [office, till, office]) await terminal.reconcile();
  for (const { db } of [till, office]) {
    // `cancelled` stays away, though deleting its payment had also changed that bill at the
    // office. `moved` keeps its new party and stays unpaid.
    expect(await db("voucher").orderBy("id").select("id", "party_id", "paid_amount", "due_date")).toEqual([
      { id: bounced.id, party_id, paid_amount: 0, due_date: expect.any(String) },
      { id: moved.id, party_id: 1, paid_amount: 0, due_date: expect.any(String) },
      { id: corrected.id, party_id, paid_amount: 1000, due_date: expect.any(String) },
    ]);
    // Only the payment that was itself edited outlives its deletion. Moving a bill does not revive
    // the payment that belonged to it.
    expect(await db("payment").pluck("reference_number")).toEqual(["UTR 7"]);
  }
});

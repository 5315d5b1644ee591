import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm } from "#testing/books.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import { pulled } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";

/** Two terminals that both know a party. */
async function openShop() {
  const server = await startBusiness();
  const [till, office] = [await connectTerminal(server), await connectTerminal(server)];
  const { id } = dataOf(await till.api.saveParty(partyForm("Asha")));
  await till.reconcile();
  await office.reconcile();
  const edit = async ({ api }: ConnectedTerminal, fields: object) => dataOf(await api.editParty({ id, ...fields }));
  return { server, till, office, id, edit };
}

test("an edit that joins another's is not lost when the server goes back before the next pull", async () => {
  const { server, till, office, edit } = await openShop();
  const restore = server.backUp();
  await edit(office, { email: "asha@example.com" });
  await office.pushed();
  await edit(till, { name: "Asha Stores" });
  await till.pushed();
  await restore();
  for (const terminal of [till, office]) await terminal.reconcile();
  expect(await pulled(server, "parties")).toMatchObject([{ name: "Asha Stores", email: "asha@example.com" }]);
});

test("an edit made during a push does not repeat what has arrived", async () => {
  const { server, till, office, edit } = await openShop();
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
  dataOf(await api.updateProduct({ id: product.id, singleProduct: productForm("Tea", 2) }));
  const invoice = { ...order, type: "sales_invoice" } as const;
  dataOf(await api.saveSalesOrder({ saleOrder: invoice, conversionSourceId: quote.id }));
  await till.pushed();
  dataOf(
    await office.api.updateProduct({ id: product.id, singleProduct: { ...productForm("Tea", 0), sale_price: 120 } }),
  );
  dataOf(await office.api.editSalesOrder({ ...order, id: quote.id, notes: "Valid for a week" }));
  await office.pushed();

  till.network.interfere = undisturbed;
  await till.reconcile();
  expect(await pulled(server, "products")).toMatchObject([{ sale_price: 120, inventories: [{ quantity: 6 }] }]);
  expect(await pulled(server, "vouchers")).toEqual(
    expect.arrayContaining([expect.objectContaining({ id: quote.id, notes: "Valid for a week", is_closed: 1 })]),
  );
});

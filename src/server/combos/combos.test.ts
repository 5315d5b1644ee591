/*
 * Tests combos against a server and connected terminals, with a business of its own for each test,
 * so ids and stock do not mix. The first test uses only requests to the server: paging, search,
 * refused input and rights. The other two sell combos through a terminal and then change or delete
 * them, to show that a sale keeps the parts it was billed with. Terminal and server learn of each
 * other's changes through reconcile, so it has to run before either is asked about the other's
 * work.
 */
import { expect, test } from "vitest";
import type { Combo } from "#shared/records/combos.ts";
import { dataOf } from "#testing/backend.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";

/**
 * By default a pack holds two of product 7, which the tests do not create themselves.
 */
const combo = (code: string, component_product_id = 7, quantity = 2) => ({
  name: `Pack ${code}`,
  code,
  sale_price: 90,
  is_tax_included: 1,
  tax_code: "GST_5",
  combo_items: [{ component_product_id, quantity }],
});

test("combos are listed in pages, searched, and guarded against bad input and staff", async () => {
  const { owner, addUser } = await startBusiness();
  // The percent sign in this code lets the search below show that it is taken literally.
  const { data: first } = await owner.call<{ data: Combo }>("POST catalog/combos", combo("50%"));
  // These make 101 combos with the first. The newest come first, so page 2 holds the oldest alone.
  for (let n = 1; n <= 100; n += 1) await owner.call("POST catalog/combos", combo(`C${n}`));
  expect(await owner.call("GET catalog/combos?page=2&search=")).toEqual({ data: [first], total: 101 });
  expect(await owner.call("GET catalog/combos?page=1&search=%25")).toEqual({ data: [first], total: 1 });

  const cashier = await addUser(["voucher"]);
  const storekeeper = await addUser(["catalog"]);
  const own = `catalog/combos/${first.id}`;
  // The order counts: the owner's deletion comes before the last change, which therefore finds
  // nothing. The code "c१" ends in a Devanagari one and clashes with C1. Keeping "50%" on its own
  // combo is no clash. The storekeeper has the catalog right, yet deleting is closed to staff.
  for (const [user, address, body, status] of [
    [owner, "POST catalog/combos", combo("c१"), 409],
    [owner, "POST catalog/combos", combo("new", 7, 0), 422],
    [owner, "POST catalog/combos", combo("new", 7, 1e16), 422],
    [owner, "POST catalog/combos", { ...combo("new"), combo_items: [] }, 422],
    [owner, `PUT ${own}`, combo("50%"), 200],
    [cashier, `GET ${own}`, undefined, 200],
    [cashier, `PUT ${own}`, combo("new"), 403],
    [storekeeper, `DELETE ${own}`, undefined, 403],
    [owner, `DELETE ${own}`, undefined, 200],
    [owner, `PUT ${own}`, combo("new"), 404],
  ] as const) {
    expect((await user.request(address, body)).status, address).toBe(status);
  }
});

test("a combo's sale is found under the combo, and moves the components that it had when it was billed", async () => {
  const server = await startBusiness();
  const { api, reconcile } = await connectTerminal(server);
  const authors = { created_by: 1, updated_by: 1 };
  const fields = { name: "Tea", code: "TEA", cost_price: 30, sale_price: 50, stock: [{ quantity: 20, ...authors }] };
  const tea = dataOf(await api.createProduct({ products: { ...fields, ...authors, type: "goods" } }));
  await reconcile();
  const stockMoves = async () =>
    (await server.owner.call<{ data: { quantity: number }[] }>(`GET catalog/stocklog?product_id=${tea.id}`)).data.map(
      ({ quantity }) => quantity,
    );

  // The product's code is TEA, so a combo's code clashes with it whatever the case.
  expect((await server.owner.request("POST catalog/combos", combo("tea", tea.id))).status).toBe(409);
  const { data: pack } = await server.owner.call<{ data: Combo }>("POST catalog/combos", combo("P1", tea.id));
  const line = orderLine({ product_name: pack.name, product_code: pack.code, item_price: 90, quantity: 3 });
  const items = [{ ...line, product_id: pack.id, sub_type: "combo" }];
  const sale = dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ items }) }));
  await reconcile();
  // The opening stock of 20, then 3 packs of 2 teas each.
  expect(await stockMoves()).toEqual([20, -6]);
  expect((await api.getPartyReport({ product_id: pack.id })).data).toMatchObject([{ sales_count: 3 }]);
  // The line bears no tax, so 3 x (90 - 2 x 30).
  const comboSale = async () => dataOf(await api.getComboSales({ code: "", name: " pack p1" }))[0];
  expect(await comboSale()).toMatchObject({ id: sale.id, totalQty: 3, salesAmount: 270, profit: 90 });

  // Later prices of the combo and its parts reach the product under which it is billed. A part costs 35 without its 5 %.
  const taxed = { cost_price: 36.75, is_tax_included_for_purchase: 1, tax_code: "GST_5" } as const;
  await api.updateProduct({ id: tea.id, singleProduct: { ...fields, ...authors, type: "goods", ...taxed, stock: [] } });
  const dearer = { ...combo("P1", tea.id), sale_price: 80, tax_code: "GST_18" };
  await server.owner.call(`PUT catalog/combos/${pack.id}`, dearer);
  // The first reconcile brings the tea's new cost to the server, where the combos are then priced.
  // The second brings the result back to the terminal, whose reports are read next.
  await reconcile();
  server.priceCombos(server.tenantId);
  await reconcile();
  // The sale keeps its price of 90 while the cost of a part is now 35, so 3 x (90 - 2 x 35).
  expect(await comboSale()).toMatchObject({ profit: 60 });
  expect(await api.getRateListReport(undefined)).toContainEqual(expect.objectContaining({ sale_price: 80 }));

  // The pack now holds 5 teas, but editing the old sale must not turn its 6 into 15, and deleting
  // it gives back exactly 6.
  await server.owner.call(`PUT catalog/combos/${pack.id}`, combo("P1", tea.id, 5));
  await server.owner.call("POST voucher", { ...sale, notes: "Edited later" });
  expect(await stockMoves()).toEqual([20, -6]);
  await server.owner.call(`DELETE voucher/${sale.id}`);
  expect(await stockMoves()).toEqual([20, -6, 6]);
});

test("two combos of one name, sold at two counters that are apart, each move and count as what they were", async () => {
  const server = await startBusiness();
  const counters = [await connectTerminal(server), await connectTerminal(server)];
  const packs: Combo[] = [];
  // Both packs bear one name, so only their id and code tell them apart.
  for (const [code, quantity] of [["SMALL", 2] as const, ["LARGE", 5] as const]) {
    const { data } = await server.owner.call<{ data: Combo }>("POST catalog/combos", {
      ...combo(code, 7, quantity),
      name: "Family pack",
    });
    packs.push(data);
  }
  for (const { api, network } of counters) {
    // Each counter bills while cut off, so the server hears of the sales only after the packs have
    // changed.
    network.interfere = offline;
    const items = packs.map(({ id, name, code }) => {
      return { ...orderLine({ product_name: name, product_code: code }), product_id: id, sub_type: "combo" };
    });
    dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ items }) }));
  }
  const [small, large] = packs;
  // Were the parts looked up when the sales arrive, the small pack would move nine of product 8
  // and the large one nothing.
  await server.owner.call(`PUT catalog/combos/${small?.id}`, combo("SMALL", 8, 9));
  await server.owner.call(`DELETE catalog/combos/${large?.id}`);
  for (const { network } of counters) network.interfere = undisturbed;
  // Two rounds, so that the first counter also learns of the sale that the second one sends after
  // it.
  for (const { reconcile } of [...counters, ...counters]) await reconcile();

  const { data } = await server.owner.call<{ data: { quantity: number }[] }>("GET catalog/stocklog?product_id=7");
  // One entry for each counter's sale, of 2 from the small pack and 5 from the large.
  expect(data.map(({ quantity }) => quantity)).toEqual([-7, -7]);
  for (const { id } of packs) {
    // The first counter counts its own sale and the other counter's, for each pack apart.
    expect((await counters[0]?.api.getPartyReport({ product_id: id }))?.data).toMatchObject([{ sales_count: 2 }]);
  }
});

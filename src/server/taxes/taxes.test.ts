/*
 * Checks the tax routes against a running server: which codes may change, what counts as a use,
 * and what happens to goods and renewals whose tax is missing. The first two tests work through
 * the owner's requests alone. The third reaches into the database, since the routes refuse to
 * remove a built-in tax.
 */
import { expect, test } from "vitest";
import { saleOf, sell } from "#testing/club.ts";
import { openClubWithServer } from "#testing/clubServer.ts";
import { listenAs } from "#testing/listening.ts";
import { startBusiness } from "#testing/terminal.ts";

test("a business adds and changes its own tax codes, never the built-in ones", async () => {
  const server = await startBusiness();
  const statusOf = async (address: string, body?: unknown) => (await server.owner.request(address, body)).status;
  // The space and the slash in the code make sure that it survives encoding in a path.
  const tax = { code: "GST 40/luxury", label: "GST @ 40%", rate: 40, cess_rate: 0 };

  // The elements are awaited in order, so this is a sequence: the tax is added, a built-in code in
  // other case is refused, the new tax is changed, and both attempts on a built-in one fail.
  expect([
    await statusOf("POST taxes", tax),
    await statusOf("POST taxes", { ...tax, code: "gst_18" }),
    await statusOf(`PUT taxes/${encodeURIComponent(tax.code)}`, { ...tax, cess_rate: 1 }),
    await statusOf("PUT taxes/GST_18", tax),
    await statusOf("DELETE taxes/GST_18"),
  ]).toEqual([200, 409, 200, 422, 422]);

  const { data } = await server.owner.call<{ data: { code: string }[] }>("GET taxes");
  expect(data.at(-1)).toEqual({ ...tax, cess_rate: 1, is_default: false });
  expect(data.find(({ code }) => code === "GST_18")).toMatchObject({ label: "GST @ 18%", rate: 18 });

  // Another terminal sends the list that it read before.
  await server.owner.call(`DELETE taxes/${encodeURIComponent(tax.code)}`);
  // The list still ends with the tax just deleted. The answer must be the server's own list
  // without it, which shows that the upload was not stored.
  expect(await server.owner.call("PUT update-tax", data)).toMatchObject({ data: data.slice(0, -1) });
});

// Each round puts the tax to one kind of use and removes it again, so that the next kind is tested
// as the sole use. Product 5 is already deleted when the combo names it as a component.
test("a tax stays as it is while anything is billed under it, and comes back with its goods", async () => {
  const { owner } = await startBusiness({ flavor: "vestramolin" });
  const tax = { code: "LUXURY", label: "GST @ 40%", rate: 40, cess_rate: 0 };
  await owner.call("POST taxes", tax);
  const named = { name: "Kit", tax_code: tax.code, is_tax_included: 0 };
  const combo = { ...named, code: "KIT", sale_price: 10, combo_items: [{ component_product_id: 5, quantity: 1 }] };
  const membership = { id: 7, subscription_items: [{ type: "plan", tax_code: tax.code }] };
  for (const [address, record, removal] of [
    ["POST catalog/products", { ...named, id: 5 }, "DELETE catalog/products/5"],
    ["POST catalog/combos", combo, "DELETE catalog/combos/1000001"],
    ["POST blocks", { ...named, block_seat_type: "no_seats", block_price: 100 }, "DELETE blocks/1"],
    ["POST subscriptions", membership, "DELETE subscriptions/7"],
  ] as const) {
    await owner.call(address, record);
    // The address is passed as the message, so a failure tells which kind of use was missed.
    expect(await owner.call("GET taxes/LUXURY/use"), address).toEqual({ isAssociated: true });
    expect((await owner.request("PUT taxes/LUXURY", { ...tax, rate: 18 })).status).toBe(409);
    expect(await owner.request("DELETE taxes/LUXURY")).toMatchObject({
      body: { message: "This tax is associated with products. You cannot delete this tax." },
    });
    await owner.call(removal);
  }
  expect(await owner.call("GET taxes/LUXURY/use")).toEqual({ isAssociated: false });
  await owner.call("DELETE taxes/LUXURY");
  // Restoring the product brings back the tax that it names, with its old figures and at the end
  // of the list.
  await owner.call("POST catalog/restore/products/5");
  expect((await owner.call<{ data: unknown[] }>("GET taxes")).data.at(-1)).toEqual({ ...tax, is_default: false });
});

test("a renewal under a tax that is gone waits for it, and the owner is told", async () => {
  const { server, owner, desk, club, on } = await openClubWithServer();
  const { id } = await sell(desk, saleOf(club, { paid_amount: 1180 }));
  await desk.reconcile();
  const heard = await listenAs(owner);
  // Renaming the code in the table stands for its disappearance, and renaming it back undoes that
  // without losing the rate.
  const rename = (from: string, to: string) =>
    server.withBooks(server.tenantId, ({ db }) => db.run("UPDATE taxes SET code = ? WHERE code = ?", to, from));
  rename("GST_18", "gone");
  // The renewal is due but must not be billed without its tax, so the first sale remains the sole
  // bill.
  expect((await on("02-10", id)).bills).toHaveLength(1);
  expect((await heard()).at(-1)).toMatchObject({ id, message: expect.stringContaining("The tax GST_18") });
  rename("gone", "GST_18");
  // The next day's run makes the bill that was held back, so a failed renewal is tried again and
  // not dropped.
  expect((await on("02-11", id)).bills).toMatchObject([{}, { grand_total: 1180 }]);
});

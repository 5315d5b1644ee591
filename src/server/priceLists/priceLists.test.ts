/*
 * Takes one price list through creation, replacement and deletion, watching the entries that
 * billing reads, and then sends bodies that must be refused. Each test starts a business of its
 * own, so the first list has id 1.
 */
import { expect, test } from "vitest";
import { startBusiness } from "#testing/terminal.ts";

/**
 * These are exactly the terms an entry carries, so the object serves both as part of the request
 * and as the expected price_list.
 */
const festival = {
  type: "product",
  discount_rate: 12.5,
  is_time_based: 1,
  start_date: "2026-11-01",
  end_date: "2026-11-08",
};
const body = { ...festival, name: "Deepavali", code: "DP", items: [{ product_id: 4627056416382841 }] };

async function owner() {
  const server = await startBusiness();
  return server.owner;
}

test("a price list's entries follow it from creation to deletion", async () => {
  const { request, call } = await owner();
  const entries = async () => (await call("GET products/price-list-items")).data;

  expect((await request("POST products/price-list", body)).status).toBe(201);
  expect(await entries()).toEqual([{ product_id: 4627056416382841, price_list: festival }]);

  const always = { type: "package", discount_rate: 5, is_time_based: 0 };
  const items = [
    { package_id: 7, plan_id: [8, 9] },
    { package_id: 10, plan_id: [] },
  ];
  // No dates are sent, so the festival's days must be gone afterwards.
  await call("PUT products/price-list/1", { ...always, name: "Members", code: "M", items });
  expect((await call("GET products/get-price-list/1")).data).toMatchObject({
    name: "Members",
    start_date: null,
    items,
  });

  expect(await call("DELETE products/1")).toEqual({ data: 1 });
  expect(await entries()).toEqual([]);
  expect((await request("DELETE products/1")).status).toBe(404);
});

test("a list that could never apply, or that gives goods away, is refused", async () => {
  const { request } = await owner();
  const days = [{ end_date: null }, { end_date: "2026-10-31" }];
  // Each fault spoils one part of a good body. With only the type changed to package, the items
  // still carry product_id and lack package_id.
  for (const fault of [...days, { discount_rate: 100 }, { type: "package" }, { items: [] }]) {
    expect((await request("POST products/price-list", { ...body, ...fault })).status).toBe(422);
  }
});

/*
 * Checks how price lists pass through the form and back, and how two edits of one list are merged,
 * on plain records without a server. The small builders below vary one base list, so that a test
 * shows only the items it is about.
 */
import { expect, test } from "vitest";
import type { PriceList } from "#shared/records/priceLists.ts";
import { appliedProducts } from "./items.ts";
import { priceListEditOf, toFormValues, toPriceListBody } from "./priceListForm.ts";

/**
 * The rate and the flag are text here, as a server may send them. It has no items and is of type
 * "package", which the second test uses as a list whose type no longer matches the form.
 */
const list: PriceList = {
  id: 1,
  name: "Members",
  code: "M",
  type: "package",
  discount_rate: "7.50",
  is_time_based: "0",
  start_date: "2026-01-01",
  end_date: "2026-01-31",
  created_at: "2026-01-01T00:00:00Z",
};

test("an edit keeps each package's own plans, and sends no dates that do not apply", () => {
  // Package 7 comes twice, with its id as text and as a number, and its plan alone and in an
  // array; null stands for no plans.
  const price_list_items = [
    { package_id: "7", plan_id: "8" },
    { package_id: 7, plan_id: [9] },
    { package_id: 10, plan_id: null },
  ];
  // The base list has dates but its flag is "0", so toEqual would fail if they were sent.
  expect(toPriceListBody(toFormValues({ ...list, price_list_items }), "edit")).toEqual({
    name: "Members",
    code: "M",
    type: "package",
    discount_rate: 7.5,
    is_time_based: 0,
    items: [
      { package_id: 7, plan_id: [8, 9] },
      { package_id: 10, plan_id: [] },
    ],
  });
});

test("products that two desks tick in one list all stay ticked", () => {
  const ofProducts = (...ids: number[]): PriceList => ({
    ...list,
    type: "product",
    items: ids.map((product_id) => ({ product_id })),
  });
  const opened = toFormValues(ofProducts(1, 2));
  const edited = { ...opened, selectedProducts: [2, 3] };
  // Here 1 was unticked and 3 ticked, while 4 was ticked elsewhere.
  expect(priceListEditOf(opened, edited, ofProducts(1, 2, 4)).items).toEqual(ofProducts(2, 3, 4).items);
  // The stored list is now of type "package", so there is nothing to merge with: the form's type
  // and items win.
  expect(priceListEditOf(opened, edited, list)).toMatchObject({ type: "product", items: ofProducts(2, 3).items });
});

test("plans that two desks tick in one package all stay ticked", () => {
  const ofPlans = (...plan_id: number[]): PriceList => ({ ...list, items: [{ package_id: 7, plan_id }] });
  // The same three versions as for products, but inside the plans of package 7.
  const edited = toFormValues(ofPlans(2, 3));
  expect(priceListEditOf(toFormValues(ofPlans(1, 2)), edited, ofPlans(1, 2, 4)).items).toEqual(ofPlans(2, 3, 4).items);
});

test("an item is named by the server, else by the catalogue, else by its id", () => {
  // The id "5" is text, yet finds the catalogue's number 5; 6 is not in there. The empty item has
  // neither name nor code and is left out, so four items give three rows.
  const items = [{ package_id: 3, package: { name: "Gym", code: "G" } }, { product_id: "5" }, { product_id: 6 }, {}];
  expect(appliedProducts({ ...list, items }, new Map([[5, { name: "Tea", code: "T" }]]))).toEqual([
    { name: "Gym", code: "G" },
    { name: "Tea", code: "T" },
    { name: "6", code: "-" },
  ]);
});

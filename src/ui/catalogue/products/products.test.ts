/*
 * Tests the product form's rules and the catalogue's helpers, partly as plain functions and partly
 * against a test back end. The back end tests go through `catalogue`, whose `add` and `edit` turn
 * form values into records as the store does. The rest pin exact results, such as messages, codes
 * and keys.
 */
import { expect, test } from "vitest";
import type { ProductGraph } from "#shared/records/index.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import {
  defaultTaxCode,
  generateCode,
  type ProductFormValues,
  toFormValues,
  toProductEdit,
  toProductRecord,
  validateProduct,
} from "./form/productForm.ts";
import { taxAdvice } from "./form/taxAdvice.ts";
import { productThumbnailKey } from "./images/thumbnails.ts";
import { changedProducts, withChanges } from "./productList.ts";
import { stockOf } from "./stock.ts";

/**
 * Products added without a code of their own all share "PEN".
 */
const filled = (values: Partial<ProductFormValues> = {}) => ({
  ...toFormValues({ name: "Pen", code: "PEN", sale_price: 10, cost_price: 6 }),
  ...values,
});

async function catalogue() {
  const { api, db } = await createTestBackend();
  return {
    api,
    db,
    add: async (values?: Partial<ProductFormValues>) =>
      dataOf(await api.createProduct({ products: toProductRecord(filled(values), 1) })),
    async edit(stored: ProductGraph, values: Partial<ProductFormValues>) {
      // The form as it was opened; `toProductEdit` gets it beside the new values and so can tell
      // what was touched.
      const opened = toFormValues(stored);
      const singleProduct = toProductEdit(opened, { ...opened, ...values }, stored, 1);
      return dataOf(await api.updateProduct({ id: stored.id, singleProduct }));
    },
  };
}

test("a held list is brought up to date by the changes alone, whoever made them", async () => {
  const { api, db, add } = await catalogue();
  const { id: category_id } = dataOf(await api.createCategory({ category: { name: "Ink", type: "product" } }));
  const [pen, ink, pad] = [await add(), await add({ category_id }), await add()];
  const whole = dataOf(await api.getProductChanges(null));
  let { revision } = whole;
  let held = changedProducts(whole);

  // Each row is a change and the number of product rows that the next answer must carry. Renaming
  // the category sends the one product in it. The deletion and the turn into a combo send none, so
  // the held list can follow them only through `removedIds`.
  for (const [change, sent] of [
    [() => undefined, 0],
    [() => db("catalog_product_inventory").where("product_id", pen.id).update({ quantity: 4 }), 1],
    [() => db("catalog_product_image").insert({ product_id: pad.id, image: "data:," }), 1],
    [() => db("category").where("id", category_id).update({ name: "Inks" }), 1],
    [() => add({ type: "service" }), 1],
    [() => api.deleteProduct(ink.id), 0],
    [() => db("catalog_product").where("id", pad.id).update({ sub_type: "combo" }), 0],
  ] as const) {
    await change();
    const changes = dataOf(await api.getProductChanges(revision));
    // Moving on each round makes every answer cover just its own row's change.
    revision = changes.revision;
    held = withChanges(held, changedProducts(changes), changes.removedIds);
    expect(changes.products.values).toHaveLength(sent);
    // Compared by position, so changed products must keep their place and a new one must come
    // last.
    expect(dataOf(await api.getProducts()).data).toMatchObject(held);
  }
  // `toBe` asks for the very same array, not an equal one.
  expect(withChanges(held, [], [])).toBe(held);
});

test("an edit logs only a real adjustment, keeps what it does not touch, and gives former services a stock", async () => {
  const { db, add, edit } = await catalogue();
  const pen = await add({
    hsn: "0401",
    low_stock_limit: 5,
    image: "data:,",
    adjustment: { quantity: 10, remarks: "Opening stock" },
  });
  const renamed = await edit(pen, { name: "Gel Pen" });
  expect(renamed.product_images).toEqual(pen.product_images);
  // The code is spelled out because both sides come from `toFormValues` and would still agree if
  // each lost the leading zero.
  expect(toFormValues(renamed)).toEqual({ ...toFormValues(pen), name: "Gel Pen", hsn: "0401" });

  const counted = await edit(renamed, {
    image: null,
    low_stock_limit: "",
    adjustment: { quantity: -3, remarks: "Damaged goods" },
  });
  // 10 less 3 leaves 7. An emptied limit keeps the stored 5, whereas the 0 at the end of this test
  // is a limit of its own.
  expect([stockOf(counted), counted.product_images, counted.low_stock_limit]).toEqual([7, [], 5]);
  // The rename in between has logged nothing.
  expect(await db("catalog_inventory_log").pluck("quantity")).toEqual([10, -3]);

  // A service gets no stock row even with an adjustment, so its 5 is dropped and the later 2 is
  // the whole stock.
  const repair = await add({ type: "service", cost_price: "", adjustment: { quantity: 5, remarks: "Others" } });
  expect(repair.inventories).toEqual([]);
  expect(stockOf(await edit(repair, { type: "goods", adjustment: { quantity: 2, remarks: "Others" } }))).toBe(2);
  expect((await edit(await add(), { low_stock_limit: 0 })).low_stock_limit).toBe(0);
});

// The stored product is number 1 with the code "Pen". It clashes with " pen ", as case and outer
// spaces do not count, but not with itself. Rows that keep the default "PEN" therefore pass 1 as
// their own id.
test.each<[Partial<ProductFormValues>, number | undefined, string[]]>([
  [{ code: " pen " }, undefined, ["Code already exists"]],
  [{ code: "PEN" }, 1, []],
  [{ name: " ", code: "" }, undefined, ["Please enter Product name", "Please enter product code"]],
  [{ sale_price: 0.001, cost_price: "" }, 1, ["Sale price must be greater than 0", "Cost price is required"]],
  [{ type: "service", cost_price: "" }, 1, []],
])("the form's rules: %j of product %s", (values, ownId, messages) => {
  const errors = validateProduct(filled(values), [{ id: 1, code: "Pen" } as ProductGraph], ownId);
  expect(Object.values(errors).filter(Boolean)).toEqual(messages);
});

test("new goods start at the default tax that the business has chosen, and services at their own", () => {
  // No tax and no choice both fall back to GST_5 for goods.
  const chosen = ["GST_18", "GST_NONE", ""];
  expect(chosen.map((code) => defaultTaxCode("goods", code))).toEqual(["GST_18", "GST_5", "GST_5"]);
  expect(defaultTaxCode("service", "GST_12")).toBe("GST_18");
});

test.each([
  [{ type: "goods", hsn: "1006" }, true, /^$/],
  [{ type: "goods", hsn: "6403" }, true, /^Stitched clothes and shoes bear 5%/],
  [{ type: "service", hsn: "" }, true, /^Salons/],
  [{ type: "service", hsn: "" }, false, /^Bills leave it out while GST is off. Salons/],
] as const)("below the tax of %j, with GST %s, stands %s", (product, isGstEnabled, text) => {
  expect(taxAdvice(product, isGstEnabled)).toMatch(text);
});

test("generated codes differ within one millisecond", () => {
  // The counter goes from 98 to 99 and then wraps to 00, which gives the codes their last two
  // digits.
  const kept = new Map([["barcode_counter", "98"]]);
  const storage = { getItem: (key: string) => kept.get(key) ?? null, setItem: kept.set.bind(kept) };
  // In UTC this moment is still 6 March, while the codes carry the 7th.
  const now = new Date("2025-03-07T00:10:02.345+05:30").getTime();
  expect([generateCode(storage, now), generateCode(storage, now)]).toEqual(["250307234599", "250307234500"]);
});

test("a thumbnail's key follows its picture", () => {
  // A stored thumbnail is used only if its key matches, so another hash would have each one made
  // again.
  expect(productThumbnailKey(7, "abc")).toBe("product-thumbnail:7:7baa8d532c7223d7");
});

/*
 * Runs the product, category, tax and unit operations against a fresh test backend and checks both
 * their answers and the rows they leave. Each test creates its own backend, so ids, the sync queue
 * and the catalogue start anew. `dataOf` unwraps the answer where success is expected; where a
 * refusal is expected, the raw answer is compared instead.
 */
import { expect, test } from "vitest";
import type { ProductRecord } from "#shared/records/index.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";

const authors = { created_by: 1, updated_by: 1 };

/**
 * The code has leading zeros and the sale price is text on purpose: the first must survive as
 * text, the second must come back as a number.
 */
const product = (fields: Partial<ProductRecord> = {}): ProductRecord => ({
  type: "goods",
  name: "Pen",
  code: "0042",
  cost_price: 60,
  sale_price: "99.5",
  ...authors,
  ...fields,
});

const stock = (quantity: number) => ({ warehouse_id: 1, quantity, ...authors });

test("a product is stored and queued with its stock, images and category", async () => {
  const { api, db } = await createTestBackend();
  const category = dataOf(await api.createCategory({ category: { id: "", name: "Stationery", type: "product" } }));
  const extras = { category_id: category.id, tax_percentage: 18, product_images: [{ image: "a" }, { image: " " }] };
  const saved = dataOf(await api.createProduct({ products: product({ ...extras, stock: [stock(5)] }) }));

  // The blank second image is dropped, and the category's id comes back as text beside the whole
  // category.
  expect(saved).toMatchObject({
    code: "0042",
    sale_price: 99.5,
    category_id: String(category.id),
    category_product: category,
    inventories: [{ quantity: 5 }],
    product_images: [{ image: "a" }],
  });
  // Stock and images get no queue entries of their own; they belong to the product's entry.
  expect(await db("sync_queue").pluck("resource_id")).toEqual([category.id, saved.id]);
  // 5 pieces at a cost of 60 make 300.
  expect(dataOf(await api.getProducts())).toMatchObject({
    data: [saved],
    summary: { inventoryValue: 300, lowStockCount: 1 },
  });
  expect(dataOf(await api.getProducts({ light: true })).data[0]).not.toHaveProperty("product_images");

  // The product keeps existing, but a category marked for deletion is no longer joined to it.
  await api.deleteCategory(category.id);
  expect(dataOf(await api.getProductById(saved.id)).category_product).toBeNull();
});

test("a refused product leaves no row behind", async () => {
  const { api, db } = await createTestBackend();
  // Both faults are answered together, not just the first.
  expect(await api.createProduct({ products: product({ cost_price: "cheap", hsn: "x" }) })).toMatchObject({
    message: "Error while saving Products to db!",
    data: [{ message: "Cost Price must be a number" }, { message: "HSN must be a number" }],
  });
  // Both entries name warehouse 1, and a product has one quantity row per warehouse, so the second
  // insert fails and takes the product with it.
  expect(await api.createProduct({ products: product({ stock: [stock(1), stock(2)] }) })).toMatchObject({
    success: false,
  });
  expect([await db("catalog_product"), await db("catalog_product_inventory"), await db("sync_queue")]).toEqual([
    [],
    [],
    [],
  ]);
});

test("an adjustment gives a product its first stock row; images change only when sent", async () => {
  const { api, db } = await createTestBackend();
  const { id } = dataOf(await api.createProduct({ products: product({ product_images: [{ image: "a" }] }) }));
  const update = async (fields: Partial<ProductRecord>) =>
    dataOf(await api.updateProduct({ id, singleProduct: product(fields) }));

  // The id 77 in the body has no effect; the `id` beside it decides which product is edited.
  const first = await update({ id: 77, stock: [stock(8)], inventories: [stock(8)] });
  expect(first).toMatchObject({ id, inventories: [{ quantity: 8 }], product_images: [{ image: "a" }] });
  // The caller sends both the movement and the resulting quantity: 8 - 2.5 = 5.5. An empty image
  // list clears the images, whereas leaving it out, as above, keeps them.
  const second = await update({ stock: [stock(-2.5)], inventories: [stock(5.5)], product_images: [] });
  expect(second).toMatchObject({ inventories: [{ quantity: 5.5 }], product_images: [] });
  expect(await db("catalog_inventory_log").pluck("quantity")).toEqual([8, -2.5]);
});

test("the catalogue holds no memberships, slots, combos or deleted products", async () => {
  const { api } = await createTestBackend();
  // Kinds without a name inherit "Pen", so one that slipped into the catalogue would show up as a
  // second "Pen".
  const kinds: Partial<ProductRecord>[] = [
    { name: "Pen", is_subscribable: null, tax_code: "GST_18" },
    { name: "Repair", type: "service" },
    { is_subscribable: 1 },
    { is_slot: 1 },
    { sub_type: "combo" },
  ];
  for (const kind of kinds) dataOf(await api.createProduct({ products: product(kind) }));
  // Shares its tax code with the Pen that stays, so the tax check below would list two products if
  // it counted deleted ones.
  dataOf(await api.deleteProduct(dataOf(await api.createProduct({ products: product({ tax_code: "GST_18" }) })).id));

  expect(dataOf(await api.getProducts()).data.map(({ name }) => name)).toEqual(["Pen", "Repair"]);
  // The service has no stock row, yet it does not count as out of stock.
  expect(dataOf(await api.getProducts({ productType: "service" })).summary).toMatchObject({
    totalProductCount: 1,
    outOfStockCount: 0,
  });
  expect(await api.getProductsForTaxCheck("GST_18")).toMatchObject({ isAssociated: true, products: [{ name: "Pen" }] });
});

test("a category's name is taken within its type, in any letter case, until its deletion is confirmed", async () => {
  const { api } = await createTestBackend();
  const create = (name: string, type: "product" | "party" = "product") =>
    api.createCategory({ category: { name, type } });
  const taken = "Category with the same name already exists";
  const snacks = dataOf(await create("snacks"));
  const drinks = dataOf(await create("Drinks"));
  dataOf(await create("Snacks", "party"));

  // The zero-width joiner is invisible on screen, so the name must still clash with "Drinks".
  expect(await create("Drin\u200dks")).toMatchObject({ success: false, data: taken });
  // A category does not clash with itself when only its letter case changes.
  dataOf(await api.editCategory({ id: snacks.id, category: { name: "SNACKS", type: "product" } }));
  dataOf(await api.deleteCategory(snacks.id));
  // The deletion has only marked the row, so the name stays taken. Creating reports the clash in
  // `data`, editing in `message`.
  expect(await create("Snacks")).toEqual({ success: false, message: "Error while saving category to db", data: taken });
  expect(await api.editCategory({ id: drinks.id, category: snacks })).toMatchObject({ success: false, message: taken });
  // This "Snacks" is the party category; the deleted one was last called "SNACKS".
  expect(dataOf(await api.getCategory()).map(({ name }) => name)).toEqual(["Snacks", "Drinks"]);
});

// A new database already holds the 15 tax codes, but its units come from the user.
test("tax codes are seeded and units can be added", async () => {
  const { api } = await createTestBackend();
  expect(dataOf(await api.getTaxes())).toHaveLength(15);
  dataOf(await api.saveUnit({ name: "Pieces", code: "PCS" }));
  expect(dataOf(await api.getUnit())).toMatchObject([{ code: "PCS" }]);
});

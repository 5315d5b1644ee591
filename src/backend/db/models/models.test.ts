/*
 * Checks the models against a really migrated database: that their tables and joined columns
 * exist, that large ids survive text columns, and that nested relations load. It also covers
 * `pickColumns`, which prepares plain objects for storing.
 */
import { expect, test } from "vitest";
import { createTestBackend } from "#testing/backend.ts";
import { columnsOf, pickColumns } from "../columns.ts";
import * as models from "./index.ts";

const { Product, Product_Category, Voucher, Voucher_item } = models;
/**
 * Far above 32 bits yet below 2^53, so this number and the one after it are still exact in
 * JavaScript.
 */
const BIG_ID = 4627056416382841;

test("every relation of every model joins columns that exist", async () => {
  const { db } = await createTestBackend();
  for (const model of Object.values(models)) {
    expect(await columnsOf(db, model.tableName), model.name).not.toHaveLength(0);
    for (const relation of Object.keys(model.getRelations())) {
      // The alias keeps the joined table apart from the model's own, which matters where a product
      // joins products. A column that doesn't exist makes the query reject; otherwise no rows
      // match. The cast only satisfies the type checker.
      const query = (model as typeof Voucher).query(db).joinRelated(`${relation} as related`);
      await expect(query, `${model.name}.${relation}`).resolves.toEqual([]);
    }
  }
});

test("whole numbers reach text columns without a fraction, in writes and in comparisons", async () => {
  const { db } = await createTestBackend();
  await Product_Category.query(db).insert({ id: BIG_ID, name: "Tea", type: "product" });
  // Written through plain knex inside a transaction, whereas the category went through its model,
  // so both ways of writing are covered.
  await db.transaction((trx) =>
    trx("catalog_product").insert({ id: BIG_ID + 1, category_id: BIG_ID, code: 33, sale_price: 9.5 }),
  );

  // Searches a text column with the number 33, which must match the stored "33" and not become
  // "33.0".
  const product = await Product.query(db).findOne("code", 33).withGraphFetched("[category_product, product_images]");
  expect(product).toMatchObject({
    id: BIG_ID + 1,
    category_id: String(BIG_ID),
    code: "33",
    sale_price: 9.5,
    category_product: { name: "Tea" },
    product_images: [],
  });
  const category = await Product_Category.query(db).findById(BIG_ID).withGraphFetched("products");
  expect(category?.products).toHaveLength(1);
});

test("a voucher is fetched with its nested and renamed relations", async () => {
  const { db } = await createTestBackend();
  const { id } = await Voucher.query(db).insert({ id: BIG_ID, type: "sales_invoice", party_id: 1 });
  await Voucher_item.query(db).insert({ voucher_id: id, product_name: "Tea" });

  const voucher = await Voucher.query(db)
    .findById(id)
    .withGraphFetched("[items as voucher_items.[product], charges, party.party_addresses, voucher_subscription]");
  expect(voucher).toMatchObject({
    voucher_items: [{ product_name: "Tea", product: null }],
    charges: [],
    party: { name: "Walk-in", party_addresses: [] },
    voucher_subscription: null,
  });
});

test("pickColumns keeps what the table can store", async () => {
  const { db } = await createTestBackend();
  const party = { name: "Asha", email: null, pan: undefined, custom_attributes: { route: 4 }, addresses: [] };
  // The strict comparison matters: `toEqual` would overlook a `pan` key holding undefined. Null is
  // kept, as it is a value to store, while `addresses` is dropped for having no column.
  expect(await pickColumns(db, "party", party)).toStrictEqual({
    name: "Asha",
    email: null,
    custom_attributes: '{"route":4}',
  });
});

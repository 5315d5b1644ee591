/*
 * Creates, edits, deletes and reads products together with their warehouse quantities, images and
 * categories. The writing operations do their work inside one `write` transaction, so a product,
 * its quantities and its logged movements are stored together or not at all. Creating and editing
 * then read the product back in that same transaction, through the joining code that the list also
 * uses. Quantities and movements are separate tables: one holds what is in a warehouse now, the
 * other each change to it.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { joinProducts, type ProductChanges } from "#shared/bridge/productTables.ts";
import { WAREHOUSE_ID } from "#shared/records/catalogue.ts";
import type {
  InventoryEntry,
  ProductGraph,
  ProductListResult,
  ProductRecord,
  ProductType,
  StockEntry,
} from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { isRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { changesRows } from "../../db/changedFields.ts";
import { addRecord, deleteRecord, editOnForm } from "../../db/records.ts";
import { step } from "../../db/transaction.ts";
import { customAttributes, listingFaults } from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { selectPacked } from "../frame/queries/packed.ts";
import { number, selectTotal } from "../frame/queries/sql.ts";
import { ordinaryCatalogue, stockFigures } from "./catalogue.ts";
import { editableColumns, productSchema } from "./productValidator.ts";

/** The queries for some products and for the rows that belong to them. */
function productQueries(db: Knex, products: Knex.QueryBuilder) {
  // `products` must alias its table as `c` and bring no selected columns of its own, or this
  // subquery would return more than one. Knex builders change in place, hence the clones.
  const rowsIn = (table: string) => db(table).whereIn("product_id", products.clone().select("c.id")).orderBy("id");
  return {
    products: products.clone(),
    inventories: rowsIn("catalog_product_inventory"),
    categories: db("category").where("queued_for_delete", 0),
    images: rowsIn("catalog_product_image"),
  };
}

async function productGraphs(db: Knex, products: Knex.QueryBuilder, light = false): Promise<ProductGraph[]> {
  // Knex sends a query when it is awaited, so a light list does not read the image table at all.
  // Undefined images leave `product_images` off the products, unlike an empty list.
  const queries = productQueries(db, products);
  return joinProducts({
    products: await queries.products,
    inventories: await queries.inventories,
    categories: await queries.categories,
    images: light ? undefined : await queries.images,
  });
}

async function productGraph(db: Knex, id: number): Promise<ProductGraph> {
  // Looks in the whole table, not the ordinary catalogue, so a membership or combo is found here
  // although the list leaves it out.
  const [product] = await productGraphs(db, db("catalog_product as c").where("c.id", id));
  if (!product) throw new Refusal("Product not found", null);
  return product;
}

/** The text of an image, which may be sent bare or as a record; blank for anything else. */
function imageText(item: unknown): string {
  // Trimming only tests for blankness; the text itself is returned as sent.
  const image = isRecord(item) ? item.image : item;
  return typeof image === "string" && image.trim() ? image : "";
}

/**
 * Must run inside a transaction, since the old images are gone before the new ones are stored.
 * They are inserted one by one because readers order them by id, which keeps the order in which
 * they were sent.
 */
async function replaceImages(db: Knex, product_id: number, items: unknown[]): Promise<void> {
  await db("catalog_product_image").where({ product_id }).delete();
  for (const image of items.map(imageText).filter(Boolean)) {
    await db("catalog_product_image").insert({ product_id, image });
  }
}

/**
 * These two label a failing step, so the message tells whether the quantity or the movement was
 * refused.
 */
const inventoryStep = { logAs: "Error in inventory", failure: (reason: string) => `Error inventory: ${reason}` };
const movementStep = { logAs: "Error in stock insertion", failure: (reason: string) => `Error stock: ${reason}` };

/**
 * The row is stamped with the present time, not with any time the entry carries. The default
 * warehouse applies when `warehouse_id` is undefined, not when it is null.
 */
function stockRow(
  product_id: number,
  { warehouse_id = WAREHOUSE_ID, quantity, created_by, updated_by }: InventoryEntry,
) {
  const now = nowTimestamp();
  return {
    product_id,
    warehouse_id,
    quantity: toNumber(quantity),
    created_by,
    updated_by,
    created_at: now,
    updated_at: now,
  };
}

/** The movements travel to the server with the product's next push. */
async function logMovements(db: Knex, productId: number, stock: StockEntry[]): Promise<void> {
  // Quantities are signed changes: 8 and then -2.5 stay two rows, and no earlier row is touched.
  for (const entry of stock) {
    await db("catalog_inventory_log").insert({ ...stockRow(productId, entry), remarks: entry.remarks });
  }
}

/**
 * Sets the quantity rather than adding to it, so the caller must send the final figure. The first
 * entry for a warehouse inserts its row.
 */
async function setQuantities(db: Knex, productId: number, inventories: InventoryEntry[]): Promise<void> {
  // Leaving out an entry without a quantity keeps `toNumber` from writing a figure that nobody
  // sent.
  for (const entry of inventories.filter(({ quantity }) => quantity !== undefined)) {
    // On a conflict, the listed columns alone are overwritten, so the row keeps its original
    // author and creation time.
    await db("catalog_product_inventory")
      .insert(stockRow(productId, entry))
      .onConflict(["product_id", "warehouse_id"])
      .merge(["quantity", "updated_by", "updated_at"]);
  }
}

/**
 * Takes the nested lists off the product, leaving the columns of its own row. `stock` and
 * `inventories` default to empty, but the images stay undefined when not sent, so that an update
 * can tell "unchanged" from "none".
 */
function splitProduct({ stock = [], inventories = [], product_images, ...fields }: ProductRecord) {
  const row = { ...fields, custom_attributes: customAttributes(fields.custom_attributes) };
  return { row, stock, inventories, images: product_images };
}

/**
 * On creation, `product_images` may be anything: a value that is not an array is ignored, and
 * `imageText` sorts out the items.
 */
export const createProduct = operation({
  schema: Joi.object({ products: productSchema.keys({ product_images: Joi.any() }) })
    .unknown()
    .required(),
  invalid: listingFaults("Error while saving Products to db!"),
  success: "Successfully saved to db",
  failure: "Error while saving Products to db!",
  run: ({ products }: { products: ProductRecord }, { write }) =>
    write(async (tx) => {
      const { row, stock, images } = splitProduct(products);
      const id = await addRecord(tx, "catalog_product", row);
      if (Array.isArray(images)) await replaceImages(tx.db, id, images);
      // The opening quantity comes from `stock`; `inventories` is not used here. This is a plain
      // insert, so a second entry for the same warehouse fails and undoes the product too.
      for (const entry of stock) {
        await step(tx, inventoryStep, () => tx.db("catalog_product_inventory").insert(stockRow(id, entry)));
      }
      // The same entries are logged as the product's first movements.
      await step(tx, movementStep, () => logMovements(tx.db, id, stock));
      return productGraph(tx.db, id);
    }),
});

export const updateProduct = operation({
  schema: Joi.object({ id: idSchema, singleProduct: productSchema }).unknown().required(),
  invalid: listingFaults("An error occurred while updating the product"),
  success: "Product and inventory successfully updated",
  failure: "An error occurred while updating the product",
  logAs: "Error while updating the product",
  run: ({ id, singleProduct }: { id: number; singleProduct: ProductRecord }, { write }) =>
    write(async (tx) => {
      const { row, stock, inventories, images } = splitProduct(singleProduct);
      // `editableColumns` limits what the form can change, so an id inside `singleProduct` does
      // not move the product to another row.
      if (!(await editOnForm(tx, "catalog_product", id, row, editableColumns))) {
        throw new Refusal("Product not found or update failed");
      }
      // Here the two lists have different roles: `inventories` carries the resulting quantities,
      // `stock` the changes that led to them. Nothing reconciles them, so the caller must send
      // figures that agree.
      await step(tx, inventoryStep, () => setQuantities(tx.db, id, inventories));
      await step(tx, movementStep, () => logMovements(tx.db, id, stock));
      const imageRows = () => tx.db("catalog_product_image").where("product_id", id).orderBy("id");
      // An empty list is truthy and clears the images, while null or undefined leaves them alone.
      // The product is queued for its images only if the rows really change.
      if (images && (await changesRows(imageRows, () => replaceImages(tx.db, id, images))))
        await tx.queue("catalog_product", id, "add", ["product_images"]);
      return productGraph(tx.db, id);
    }),
});

export const deleteProduct = operation({
  schema: idSchema,
  success: "Product successfully deleted",
  failure: "An error occurred while deleting the product",
  logAs: "Error while deleting the product",
  async run(id: number, { write }) {
    if (!(await write((tx) => deleteRecord(tx, "catalog_product", id)))) throw new Refusal("Product not found");
  },
});

interface ProductFilter {
  productType?: ProductType | null;
  /** Leaves out the images, which can outweigh all the rest. */
  light?: boolean;
}

export const getProducts = operation({
  success: "Successfully retrieved products",
  failure: "Unable to retrieve products from db",
  async run(filter: ProductFilter | undefined, { db }): Promise<ProductListResult> {
    // The counts in the summary follow the product type asked for, because they are taken from
    // this filtered list.
    const data = await productGraphs(db, ordinaryCatalogue(db, filter?.productType), filter?.light);
    const summary = {
      ...(await stockFigures(db, { type: filter?.productType })),
      totalProductCount: data.length,
      createdProductCount: data.length,
      productCreationRatio: data.length > 0 ? 100 : 0,
    };
    return { data, summary };
  },
});

/** What has changed in the product list since an earlier answer's `revision`; without one, the whole list. */
export const getProductChanges = operation({
  schema: Joi.number().integer().min(0).allow(null),
  success: "Successfully retrieved products",
  failure: "Unable to retrieve products from db",
  // Given 40, answers the products with a change numbered 41 or higher: those still in the
  // ordinary catalogue in full, the others by id alone. A product that turns into a membership is
  // therefore reported as removed. Categories are sent whole each time.
  async run(since: number | null, { db }): Promise<ProductChanges> {
    const changes = () => db("catalog_product_change");
    // Read first: a change that slips in after it is answered twice, never missed.
    const revision = await selectTotal(changes(), number("max(revision)"));
    const listed = ordinaryCatalogue(db, null);
    // With a null `since` this query is built but not run; both uses of it check for null.
    // Revision 0 is a real starting point and must not be treated as null.
    const changed = changes().where("revision", ">", since).whereNotNull("product_id");
    // `whereIn` narrows `listed` in place, so the queries below cover just the changed products.
    if (since !== null) listed.whereIn("c.id", changed.clone().select("product_id"));
    const queries = productQueries(db, listed);
    // A changed product that the narrowed list lacks has been deleted or is no longer ordinary.
    const removed = changed.whereNotIn("product_id", listed.clone().select("c.id"));
    return {
      revision,
      products: await selectPacked(queries.products),
      inventories: await selectPacked(queries.inventories.select("product_id", "quantity")),
      categories: await queries.categories,
      images: await queries.images,
      removedIds: since === null ? [] : await removed.pluck("product_id"),
    };
  },
});

export const getProductById = operation({
  schema: idSchema,
  success: "Successfully retrieved the product",
  failure: "Unable to retrieve the product from the database",
  run: (id: number, { db }) => productGraph(db, id),
});

export const saveStock = operation({
  success: "",
  failure: "Error while saving stock to db",
  logAs: "Error while saving stock",
  // Fails on every call. Quantities go in through `createProduct` and `updateProduct`, which log
  // the movement in the same transaction.
  run(_: unknown) {
    throw new Error("Stock is adjusted by updating its product");
  },
});

/*
 * Creates, edits, deletes and reads the products that can be subscribed to: packages, and the
 * children that name a package as their parent. A product is a catalog_product row with its
 * details in plan, addon and setup_fee, and it is read back together with them. Creating and
 * editing first check the form and the code, then write the rows, and also lift the sample mark
 * from the whole family. Deleting only marks rows, after checking that no subscription names the
 * product.
 */
import Joi from "joi";
import type { Knex } from "knex";
import { packageHsn } from "#shared/gst/hsn.ts";
import { LARGEST_PLAN_COUNT } from "#shared/memberships/cycles.ts";
import type {
  ProductRow,
  SubscriptionProductGraph,
  SubscriptionProductPayload,
  SubscriptionProductRecord,
} from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { changesRows } from "../../db/changedFields.ts";
import { formColumns } from "../../db/columns.ts";
import { Product } from "../../db/models/catalogue.ts";
import { addRecord, deleteRecord, editOnForm } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";
import { asScanned, customAttributes, editableFields } from "../frame/fieldRules.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { namingAnId } from "../frame/queries/arguments.ts";

/**
 * The names do three jobs: they are tables, keys of the form and relations to fetch, and have to
 * agree in all three.
 */
const detailTables = ["plan", "addon", "setup_fee"] as const;
const DETAILS = detailTables.join(", ");

const blankable = (rule: Joi.Schema) => rule.allow("", null);
const amount = blankable(Joi.number().min(0));
const wholeNumber = blankable(Joi.number().integer().min(0).max(LARGEST_PLAN_COUNT));
const intervalUnit = Joi.valid("day", "week", "month", "year");
/**
 * A detail sent as blank, null or false counts as not sent, so no row is written for it. The rules
 * are typed by the payload's keys: a field added to that type fails to compile until it has a
 * rule.
 */
const details = <Kind extends (typeof detailTables)[number]>(
  rules: Record<keyof NonNullable<SubscriptionProductPayload[Kind]>, Joi.Schema>,
) =>
  Joi.object(rules)
    .prefs({ stripUnknown: true })
    .empty(Joi.valid("", null, false));

const productRules = {
  name: Joi.string().normalize(),
  parent_product: blankable(Joi.number().integer()),
  sale_price: amount,
  cost_price: amount,
  plan: details<"plan">({
    interval: Joi.number().integer().min(1).max(LARGEST_PLAN_COUNT),
    interval_unit: intervalUnit,
    expires_after: wholeNumber,
    free_trial_days: wholeNumber,
    setup_fee: amount,
    discount_rate: blankable(Joi.number().min(0).max(100)),
    pricing_type: blankable(Joi.valid("standard", "member_pricing")),
  }),
  addon: details<"addon">({ type: Joi.valid("one-time", "recurring"), interval_unit: intervalUnit }),
  setup_fee: details<"setup_fee">({ is_refundable: Joi.valid(0, 1, true, false, null) }),
  code: Joi.any().custom(asScanned),
  type: Joi.any(),
  sub_type: Joi.any(),
  unit: Joi.any(),
  description: Joi.any(),
  hsn: Joi.any(),
  tax_code: Joi.any(),
  is_tax_included: Joi.any(),
  is_active: Joi.any(),
  is_subscribable: Joi.any(),
  custom_attributes: Joi.any(),
  created_by: Joi.any(),
  updated_by: Joi.any(),
} satisfies Record<keyof SubscriptionProductPayload, Joi.Schema>;

/**
 * The deletion mark is stripped, so a form cannot set it.
 */
const productSchema = Joi.object({ ...productRules, queued_for_delete: Joi.any().strip() })
  .unknown()
  .required();

const editable = editableFields(productRules, [
  "sub_type",
  "parent_product",
  "is_subscribable",
  "created_by",
  ...detailTables,
]);

/**
 * Finds by id alone, so a product that is marked for deletion is read as well, and an unknown id
 * gives undefined.
 */
const readProduct = (db: Knex, id: number) =>
  Product.query(db).findById(id).withGraphFetched(`[${DETAILS}]`).castTo<SubscriptionProductRecord>();

/** A child's code is its own among its kind; a package's, among packages and ordinary products. */
async function checkCodeIsFree(
  db: Knex,
  { code, sub_type }: Pick<SubscriptionProductPayload, "code" | "sub_type">,
  ownId = 0,
) {
  if (!code) return;
  // A null and an empty sub_type are one kind. Rows in the trash are searched too, since their
  // codes stay taken. ownId keeps a product from clashing with itself; the default 0 is for one
  // that is not stored yet.
  const holder = await db<ProductRow>("catalog_product")
    .where({ code })
    .whereRaw("coalesce(sub_type, '') = ?", [sub_type ?? ""])
    .whereNot("id", ownId)
    .first("queued_for_delete");
  if (holder?.queued_for_delete) throw new Error("This code is in trash. Please delete it permanently to reuse.");
  if (holder) throw new Error("The product code already exists.");
}

async function productColumns(db: Knex, product: Partial<SubscriptionProductPayload>) {
  const custom_attributes = customAttributes(product.custom_attributes);
  return formColumns(db, "catalog_product", { ...product, custom_attributes });
}

/** A sample package that is edited, or has an item added or edited, becomes the business's own with all its items. */
async function keepFamily(tx: Transaction, packageId: number): Promise<void> {
  // The ids are read before the update, which clears the very mark that they are found by. Without
  // samples the list is empty and the steps below change nothing.
  const samples: number[] = await tx
    .db("catalog_product")
    .where((product) => product.where("id", packageId).orWhere("parent_product", packageId))
    .where({ is_sample_data: 1, queued_for_delete: 0 })
    .pluck("id");
  await tx.db("catalog_product").whereIn("id", samples).update({ is_sample_data: 0 });
  for (const id of samples) await tx.queue("catalog_product", id, "add", ["is_sample_data"]);
}

export const createSubscriptionProduct = operation<
  { subProduct: SubscriptionProductPayload },
  SubscriptionProductRecord
>({
  schema: Joi.object({ subProduct: productSchema.keys({ name: productRules.name.required() }) })
    .unknown()
    .required(),
  success: "Successfully saved sub product to db",
  // Passes the thrown message on as the failure text, so the errors thrown in this operation have
  // to be readable for the user.
  failure: (reason) => reason,
  logAs: "Unable to create sub product",
  run: ({ subProduct }, { write }) =>
    write(async (tx) => {
      const { parent_product } = subProduct;
      const parent: ProductRow | undefined = parent_product
        ? await tx.db("catalog_product").where({ id: parent_product, queued_for_delete: 0 }).first()
        : undefined;
      if (parent_product && !parent) throw new Error("Package not found");
      await checkCodeIsFree(tx.db, subProduct);
      if (parent) await keepFamily(tx, parent.id);
      // The order of the fields matters: a type from the form replaces "service", while
      // is_subscribable comes last and stays 1 whatever the form says.
      const id = await addRecord(tx, "catalog_product", {
        type: "service",
        ...(await productColumns(tx.db, { ...subProduct, hsn: packageHsn(subProduct) })),
        is_subscribable: 1,
      });
      // Spread last below, so that the product's id and stamps win over fields of the same name in
      // the form.
      const own = { product_id: id, created_at: nowTimestamp(), updated_at: nowTimestamp() };
      for (const table of detailTables) {
        if (subProduct[table])
          await tx.db(table).insert(await formColumns(tx.db, table, { ...subProduct[table], ...own }));
      }
      return readProduct(tx.db, id);
    }),
});

export const editSubscriptionProduct = operation<
  { id: number; subProduct: Partial<SubscriptionProductPayload> },
  SubscriptionProductRecord
>({
  schema: namingAnId.keys({ subProduct: productSchema }),
  success: "Sub product successfully updated",
  failure: (reason) => reason,
  logAs: "Unable to update sub product",
  run: ({ id, subProduct }, { write }) =>
    write(async (tx) => {
      // An ordinary product is not found here and ends in "Product not found" below, even when its
      // id exists.
      const stored = await tx
        .db<ProductRow>("catalog_product")
        .where({ id, is_subscribable: 1 })
        .first("sub_type", "parent_product", "type", "hsn");
      // The kind comes from the stored row, and the product's own id is left out, so saving it
      // with an unchanged code passes.
      if (stored) await checkCodeIsFree(tx.db, { code: subProduct.code, sub_type: stored.sub_type }, id);
      // A partial form may lack what the hsn is derived from, so the stored fields fill the gaps;
      // where both have a field, the form's counts.
      const hsn = packageHsn({ ...stored, ...subProduct });
      const columns = await productColumns(tx.db, { ...subProduct, hsn });
      if (!stored || !(await editOnForm(tx, "catalog_product", id, columns, editable)))
        throw new Error("Product not found");
      // A child passes its package's id, a package its own: child 12 of package 5 and package 5
      // itself both keep the family of 5.
      await keepFamily(tx, stored.parent_product ?? id);
      for (const table of detailTables) {
        if (!subProduct[table]) continue;
        const changes = await formColumns(tx.db, table, { ...subProduct[table], updated_at: nowTimestamp() });
        const rows = () => tx.db(table).where("product_id", id);
        // Queued for each table on its own, and only when the update changed its rows. Details
        // that the form leaves out stay as they are.
        if (await changesRows(rows, () => rows().update(changes)))
          await tx.queue("catalog_product", id, "add", [table]);
      }
      return readProduct(tx.db, id);
    }),
});

/** A package takes its children along. They are not queued: the server deletes them with it. */
export const deleteSubscriptionProduct = operation<{ id: number }>({
  schema: namingAnId,
  success: "Product successfully queued for deletion.",
  failure: "An error occurred while deleting the sub product",
  run: ({ id }, { write }) =>
    write(async (tx) => {
      const isNamedIn = (table: string) => tx.db(table).where("product_id", id).first("id");
      // Both checks come before the first mark is set. A subscription of any status blocks the
      // deletion, as none is looked at.
      if (await isNamedIn("subscription")) {
        throw new Refusal(`Product ID ${id} is linked to an active subscription and cannot be deleted.`);
      }
      if (await isNamedIn("subscription_item")) {
        throw new Refusal(`Product ID ${id} is linked to a subscription item and cannot be deleted.`);
      }
      // Goes first, since it tells whether the product exists at all. The details and children
      // after it are marked, not removed.
      if (!(await deleteRecord(tx, "catalog_product", id))) throw new Error("Product not found");
      for (const table of detailTables) await tx.db(table).where("product_id", id).update({ queued_for_delete: 1 });
      await tx.db("catalog_product").where("parent_product", id).update({ queued_for_delete: 1 });
      return undefined;
    }),
});

/** The packages and their children alike. Under `child_products` a child stays listed while it is marked for deletion. */
export const getSubscriptionProducts = operation<void, SubscriptionProductGraph[]>({
  success: "Successfully retrieved sub products",
  failure: "Error while retrieving sub products from db",
  run: (_, { db }) =>
    Product.query(db)
      .where({ is_subscribable: 1, queued_for_delete: 0 })
      .withGraphFetched(`[${DETAILS}, parentProduct, child_products.[${DETAILS}]]`)
      .castTo<SubscriptionProductGraph[]>(),
});

export const getSubscriptionProductById = operation<{ id: number }, SubscriptionProductRecord | undefined>({
  schema: namingAnId,
  success: "Successfully retrieved sub product by id",
  failure: "Error while retrieving sub product by id from db",
  run: ({ id }, { db }) => readProduct(db, id),
});

/*
 * Creates, edits, deletes and lists the categories of products, parties and expenses. Creating and
 * editing share one schema and one name check, which runs in the same write as the change that
 * relies on it. Deleting needs just the id. The list hides categories queued for deletion, while
 * the name check still counts them, so a name can be refused that the list does not show.
 */
import Joi from "joi";
import type { Knex } from "knex";
import type { CategoryRow } from "#shared/records/index.ts";
import { matchKey } from "#shared/values/identifiers.ts";
import { addRecord, deleteRecord, editOnForm } from "../../db/records.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";

type CategoryRecord = Pick<CategoryRow, "name" | "type"> &
  Partial<Pick<CategoryRow, "image" | "created_by" | "updated_by" | "created_at" | "updated_at">> & {
    id?: number | string | null;
  };

/**
 * Other keys are let through, but queued_for_delete is stripped, so a submitted form cannot carry
 * a deletion mark.
 */
const categorySchema = Joi.object({
  name: Joi.string().normalize().required(),
  type: Joi.valid("product", "party", "expense").required(),
  queued_for_delete: Joi.any().strip(),
})
  .unknown()
  .required();

/** A name stays taken until the server has confirmed the deletion of its category. */
async function checkNameIsFree(db: Knex, { name, type }: CategoryRecord, ownId?: number): Promise<void> {
  const others = await db<CategoryRow>("category").where({ type }).select("id", "name");
  // When creating, ownId is undefined and excludes nobody. Names are compared by matchKey within
  // one type, so a product and a party category may share a name.
  if (others.some((other) => other.id !== ownId && matchKey(other.name) === matchKey(name))) {
    throw new Error("Category with the same name already exists");
  }
}

export const createCategory = operation({
  schema: Joi.object({ category: categorySchema }).unknown().required(),
  success: "Successfully saved category to db",
  failure: "Error while saving category to db",
  logAs: "Unable to created category",
  run: ({ category }: { category: CategoryRecord }, { write }) =>
    write(async (tx): Promise<CategoryRow> => {
      await checkNameIsFree(tx.db, category);
      const id = await addRecord(tx, "category", category);
      return tx.db("category").where({ id }).first();
    }),
});

export const editCategory = operation({
  schema: Joi.object({ id: idSchema, category: categorySchema }).unknown().required(),
  success: "Category successfully updated",
  failure: (reason) => reason,
  logAs: "Unable to update category",
  run: ({ id, category }: { id: number; category: CategoryRecord }, { write }) =>
    write(async (tx) => {
      // Passing the id lets a category keep its own name; without it, an edit of the image alone
      // would collide with itself.
      await checkNameIsFree(tx.db, category, id);
      // The list leaves out id, created_by and created_at, although CategoryRecord allows them.
      const found = await editOnForm(tx, "category", id, category, [
        "name",
        "type",
        "image",
        "updated_by",
        "updated_at",
      ]);
      if (!found) throw new Refusal("Category not found");
      return 1;
    }),
});

export const deleteCategory = operation({
  schema: idSchema,
  success: "Category successfully deleted",
  failure: "An error occurred while deleting the category",
  logAs: "Unable to delete category",
  async run(id: number, { write }) {
    // A falsy result means that no category was found, and is answered as a refusal instead of a
    // success.
    if (!(await write((tx) => deleteRecord(tx, "category", id)))) throw new Refusal("Category not found");
    return 1;
  },
});

export const getCategory = operation({
  success: "Successfully retrieved catalogs",
  failure: "Error while retrieving catalogs from db",
  logAs: "Unable to fetch category",
  run: (_: unknown, { db }): Promise<CategoryRow[]> =>
    db("category").where("queued_for_delete", 0).orderBy("id", "desc"),
});

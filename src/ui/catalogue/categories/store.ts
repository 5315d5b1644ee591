/*
 * Reads and changes categories through the `api` bridge, and shares one cached query between the
 * pages and pickers that need them. The query watches "category", the same name the create, edit
 * and delete actions list under `changes`, so these must stay in step. Expenses are checked on the
 * server before a deletion or a change of type, and a refusal stops the action before anything is
 * written.
 */
import { useMemo } from "react";
import type { CategoryRow, CategoryType } from "#shared/records/catalogue.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { storedIn } from "#ui/core/kit/fields/edits.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice, useQuery } from "#ui/core/store/querySlice.ts";
import { refuseWhenUsedByExpenses } from "./expenseUse.ts";

export const categoryTypes = [
  { value: "product", label: "Product" },
  { value: "party", label: "Party" },
  { value: "expense", label: "Expense" },
] as const;

export type CategoryFields = Pick<CategoryRow, "name" | "type">;

export const categories = querySlice("categories", "category/fetchCategories", () => dataOf(api.getCategory()), {
  logAs: "Error while fetching category",
  failure: "Unable to retrieve category. Please try again later",
  watches: ["category"],
  cached: true,
});

/**
 * Memoised so that callers get the same array until the data or type changes. Before the data
 * arrives the list is empty, not undefined.
 */
export function useCategories(type: CategoryType): CategoryRow[] {
  const { data } = useQuery(categories);
  return useMemo(() => data?.filter((category) => category.type === type) ?? [], [data, type]);
}

/**
 * Gives back the created row, whose id `CategorySelect` needs to select it at once.
 */
export const addCategory = asyncAction(
  "category/addCategory",
  async (fields: CategoryFields, { getState }) => {
    const userId = selectUserId(getState());
    const answer = await api.createCategory({ category: { ...fields, created_by: userId, updated_by: userId } });
    // This operation gives its reason as the answer's data.
    if (!answer.success) throw new Error(answer.data ? String(answer.data) : "Unable to create category");
    return answer.data;
  },
  { logAs: "Error while creating category", changes: ["category"] },
);

export const editCategory = asyncAction(
  "category/editCategory",
  async ({ id, changes }: { id: number; changes: Partial<CategoryFields> }, { server, getState }) => {
    // Reads the stored row afresh and lays the changes over it, so a field the user left alone
    // keeps its current stored value and not the one the dialog opened with.
    const category = storedIn(await dataOf(api.getCategory()), id);
    const fields = { name: category.name, type: category.type, ...changes };
    // Renaming never asks the server about expenses; only a new type could part an expense from
    // its category.
    if (fields.type !== category.type) {
      const refusal = "Cannot change this category type because it is assigned to one or more expenses.";
      await refuseWhenUsedByExpenses(category, server, refusal);
    }
    await dataOf(api.editCategory({ id, category: { ...fields, updated_by: selectUserId(getState()) } }));
    return { ...category, ...fields };
  },
  { logAs: "Error while updating category", changes: ["category"] },
);

export const deleteCategory = asyncAction(
  "category/deleteCategory",
  async (category: CategoryRow, { server }) => {
    const refusal = "Cannot delete this category because it is assigned to one or more expenses.";
    // Must finish before the delete call: it throws when the category is in use or when the use
    // can't be determined.
    await refuseWhenUsedByExpenses(category, server, refusal);
    await dataOf(api.deleteCategory(category.id));
  },
  { logAs: "Error while deleting category", changes: ["category"] },
);

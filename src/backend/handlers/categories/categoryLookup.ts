import type { Knex } from "knex";
import type { CategoryRow } from "#shared/records/index.ts";

/** Finds the live category that a product or party names; products hold its id as text. */
export async function categoryLookup(db: Knex): Promise<(id: number | string | null) => CategoryRow | null> {
  const categories = await db<CategoryRow>("category").where("queued_for_delete", 0);
  const byId = new Map(categories.map((category) => [String(category.id), category]));
  return (id) => byId.get(String(id)) ?? null;
}

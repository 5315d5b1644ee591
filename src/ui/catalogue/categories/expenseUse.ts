import type { CategoryRow } from "#shared/records/catalogue.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";

/** Expenses live on the server and name their category by id, so only the server knows whether one is in use. */
export async function refuseWhenUsedByExpenses(category: CategoryRow, server: ServerClient, refusal: string) {
  if (category.type !== "expense") return;
  const params = { category_id: category.id, page: 1, per_page: 1 };
  const { pagination } = await server.get<{ pagination?: { total?: unknown } }>("expenses", { params });
  const total = Number(pagination?.total);
  if (!Number.isFinite(total)) throw new Error("Unable to check whether expenses use this category.");
  if (total > 0) throw new Error(refusal);
}

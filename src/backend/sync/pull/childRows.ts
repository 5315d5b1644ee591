import type { Knex } from "knex";
import { recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { listOf, upsertRows } from "../../db/bulkRows.ts";
import type { ChildRule } from "../resources.ts";

export async function deleteChildren(
  db: Knex,
  { table, parentKey, children = [] }: Pick<ChildRule, "table" | "parentKey" | "children">,
  parentIds: Knex.QueryBuilder,
): Promise<void> {
  for (const rule of children) await deleteChildren(db, rule, db(table).select("id").whereIn(parentKey, parentIds));
  await db(table).whereIn(parentKey, parentIds).delete();
}

/** The rows that replace a parent's children, or undefined when the local ones stay. */
function replacementRows({ from, replace }: ChildRule, parent: UnknownRecord): UnknownRecord[] | undefined {
  const carried = typeof from === "string" ? parent[from] : from(parent);
  const rows = recordsIn(carried).filter((row) => Object.keys(row).length > 0);
  const replaces = rows.length > 0 || replace === "always" || (replace === "listed" && Array.isArray(carried));
  return replaces ? rows : undefined;
}

/** Rows with children of their own need their new ids before they are written. */
async function numbered(db: Knex, table: string, rows: UnknownRecord[]): Promise<UnknownRecord[]> {
  const last = await db(table).max({ id: "id" }).first();
  return rows.map((row, index) => ({ ...row, id: (last?.id ?? 0) + index + 1 }));
}

/** A row that comes under the id of another parent's row must not take that one away: it is numbered here instead. */
async function withFreeIds(db: Knex, table: string, rows: UnknownRecord[]): Promise<UnknownRecord[]> {
  const ids = rows.map(({ id }) => id);
  const taken = new Set<number>(await db(table).whereIn("id", listOf(db, ids)).pluck("id"));
  return rows.map((row) => {
    const id = Number(row.id);
    if (taken.has(id)) return { ...row, id: undefined };
    if (id) taken.add(id);
    return row;
  });
}

/** Replaces one kind of child for a whole page of parents. */
export async function replaceChildren(db: Knex, rule: ChildRule, parents: UnknownRecord[]): Promise<void> {
  const parentIds: unknown[] = [];
  let rows: UnknownRecord[] = [];
  for (const parent of parents) {
    const children = replacementRows(rule, parent);
    if (!children) continue;
    parentIds.push(parent.id);
    for (const row of children) rows.push({ ...row, id: rule.keepIds && row.id, [rule.parentKey]: parent.id });
  }
  if (parentIds.length === 0) return;
  await deleteChildren(db, rule, listOf(db, parentIds));
  if (rule.keepIds) rows = await withFreeIds(db, rule.table, rows);
  if (rule.children) rows = await numbered(db, rule.table, rows);
  await upsertRows(db, rule.table, rows);
  for (const childRule of rule.children ?? []) await replaceChildren(db, childRule, rows);
}

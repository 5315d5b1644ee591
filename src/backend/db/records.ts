import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { changeColumns } from "./changedFields.ts";
import { columnsOf, pickColumns } from "./columns.ts";
import type { Transaction } from "./transaction.ts";

/** The resources whose table has their name, and a mark for deletion. */
type Table = Exclude<SyncResourceType, "subscription" | "subscription_product" | "training_plan">;

/** Stores and queues a new row under a fresh id, which it answers. Fields that are no columns are dropped. */
export async function addRecord(tx: Transaction, table: Table, fields: object): Promise<number> {
  const id = await tx.nextId();
  await tx.db(table).insert(await pickColumns(tx.db, table, { ...fields, id }));
  await tx.queue(table, id, "add", []);
  return id;
}

/**
 * Changes the editable columns of a row and queues those that differ, so a form may send the whole record or a part of
 * it. False when there is no such row. One that is marked for deletion counts as gone, since queueing it again would
 * cancel its deletion on the server.
 */
export async function editRecord<Fields extends object>(
  tx: Transaction,
  table: Table,
  id: number,
  fields: Fields,
  editable: readonly (keyof Fields)[],
): Promise<boolean> {
  const columns = await columnsOf(tx.db, table);
  const strays = editable.map(String).filter((name) => !columns.has(name));
  // `pickColumns` would drop such a field without a word, and an edit of it would be lost though reported as saved.
  if (strays.length > 0) throw new Error(`The table ${table} has no column for ${strays.join(", ")}`);
  const changes = await pickColumns(tx.db, table, Object.fromEntries(editable.map((name) => [name, fields[name]])));
  if (!(await tx.db(table).where({ id, queued_for_delete: 0 }).first("id"))) return false;
  // The id keeps the statement valid when nothing else is set.
  await tx.queue(table, id, "add", await changeColumns(tx.db, table, id, { ...changes, id }));
  return true;
}

/** What a user has edited on its form is the business's own, and outlives the sample data. */
export const editOnForm = <Fields extends object>(
  tx: Transaction,
  table: Table,
  id: number,
  fields: Fields,
  editable: readonly (keyof Fields)[],
): Promise<boolean> => editRecord(tx, table, id, { ...fields, is_sample_data: 0 }, [...editable, "is_sample_data"]);

/** Hides a row until the server has confirmed its deletion; false when there is no such row. */
export async function deleteRecord(tx: Transaction, table: Table, id: number): Promise<boolean> {
  const changed = await tx.db(table).where({ id }).update({ queued_for_delete: 1 });
  if (changed) await tx.queue(table, id, "delete", []);
  return changed > 0;
}

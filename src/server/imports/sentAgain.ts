// Whoever mends the failed rows of a file sends all of it again. What was corrected by hand since then outlives that.
import { importKinds } from "#shared/imports/kinds.ts";
import type { Database } from "../frame/database.ts";
import type { Batch } from "./batches.ts";

export const outcomeIndexes = `
  CREATE INDEX import_items_payload ON import_items (payload) WHERE resource_id IS NOT NULL;
  CREATE INDEX import_items_resource ON import_items (resource_id) WHERE resource_id IS NOT NULL;`;

/** The live record that these cells made or changed, if no others of its kind have since. Each file's choices count too. */
export function recordWithCells(db: Database, { kind, metadata }: Batch, payload: string): number | undefined {
  // Which leads to convert is settled for each row, and differs once they are.
  const choices = (column: string) => `json_remove(${column}, '$.convert_lead_mobiles')`;
  return db.get<{ resource_id: number }>(
    `SELECT item.resource_id FROM import_items item JOIN import_batches file ON file.id = item.batch
     WHERE item.payload = :payload AND item.resource_id IS NOT NULL
       AND file.kind = :kind AND ${choices("file.metadata")} = ${choices(":metadata")}
       AND EXISTS (SELECT 1 FROM records WHERE type = :type AND id = item.resource_id AND state = 'live')
       AND NOT EXISTS (
         SELECT 1 FROM import_items later JOIN import_batches ON import_batches.id = later.batch
         WHERE later.resource_id = item.resource_id AND later.id > item.id AND import_batches.kind = :kind
       )`,
    { payload, kind, metadata, type: importKinds[kind].serverWord },
  )?.resource_id;
}

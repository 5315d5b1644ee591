// Whoever mends the failed rows of a file sends all of it again. What was corrected by hand since then outlives that.
import { importKinds } from "#shared/imports/kinds.ts";
import { readCell } from "#shared/imports/rows.ts";
import type { Database } from "../frame/database.ts";
import type { Batch } from "./batches.ts";

export const outcomeIndexes = `
  CREATE INDEX import_items_payload ON import_items (payload) WHERE resource_id IS NOT NULL;
  CREATE INDEX import_items_resource ON import_items (resource_id) WHERE resource_id IS NOT NULL;`;

/** The rows of a bill in an order of their own, so that a list which is sorted anew still says the same. */
export function payloadOf(rows: readonly { cells: object }[]): string {
  const cells = rows.map((row) => JSON.stringify(row.cells)).sort();
  return cells.length === 1 ? String(cells[0]) : `[${cells.join()}]`;
}

/** The cells of a payload, each as it is read today. A lead's notes are a list, with numbers for their fields. */
function readAgain(payload: string): string {
  const cells = JSON.parse(payload, (field, value) => {
    if (typeof value !== "string") return value;
    return /^\d+$/.test(field) ? value.normalize() : readCell(field, value);
  });
  return payloadOf([cells].flat().map((row) => ({ cells: row })));
}

/** Earlier versions kept the cells as the file's keyboard had written them. */
export function readPayloadsAgain(db: Database): void {
  const items = `SELECT id, payload FROM import_items
                 WHERE batch = ? AND resource_id IS NOT NULL AND json_valid(payload)`;
  for (const batch of db.all<{ id: number }>("SELECT id FROM import_batches")) {
    for (const { id, payload } of db.all<{ id: number; payload: string }>(items, batch.id)) {
      const read = readAgain(payload);
      if (read !== payload) db.run("UPDATE import_items SET payload = ? WHERE id = ?", read, id);
    }
  }
}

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

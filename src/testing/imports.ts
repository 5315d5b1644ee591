/*
 * Takes an import from text to result: `csvOf` writes the file, `uploadForm` wraps it for the
 * request, and `batchEnded` asks the server for the batch until its status is final.
 * `importOnServer` runs the upload and the wait in one go, then reads the batch's items to collect
 * the errors.
 */
import { expect } from "vitest";
import { type ImportQueueItem, isFinalStatus } from "#shared/imports/jobs.ts";
import type { ImportKind } from "#shared/imports/kinds.ts";
import { templates } from "#shared/imports/templates.ts";
import type { TestClient } from "./server.ts";

/** A file of a kind under its own header, with any further columns. */
export function csvOf(kind: ImportKind, rows: string[], ...moreColumns: string[]): string {
  // Values are joined with bare commas and nothing is quoted, so a row whose value holds a comma
  // must come already quoted.
  return [[...Object.values(templates[kind].columns), ...moreColumns].join(), ...rows].join("\r\n");
}

export function uploadForm(kind: ImportKind, content: string, metadata: object = {}): FormData {
  const form = new FormData();
  form.set("file", new Blob([content]), `${kind}.csv`);
  form.set("import_type", kind);
  // A form field holds text, so the metadata travels as JSON.
  form.set("metadata", JSON.stringify(metadata));
  return form;
}

export interface BatchState {
  id: number;
  import_batch_id: string;
  status: string;
  processed_count: number;
  success_count: number;
  error: string | null;
}

export const batchState = async (client: TestClient, batchId: string | null) =>
  (await client.call<{ data: BatchState }>(`GET import-sync/${batchId}`)).data;

export async function batchEnded(client: TestClient, batchId: string | null): Promise<BatchState> {
  const hasEnded = async () => isFinalStatus((await batchState(client, batchId)).status);
  // Asks every 10 ms and fails the test if the poll times out. The state is then read once more,
  // because the poll yields only a boolean.
  await expect.poll(hasEnded, { interval: 10 }).toBe(true);
  return batchState(client, batchId);
}

/** Sends a file straight to the server and waits for its end. `failures` holds the reason of each failed row. */
export async function importOnServer(client: TestClient, ...file: Parameters<typeof uploadForm>) {
  const { data } = await client.call<{ data: BatchState }>("POST import-sync", uploadForm(...file));
  const batch = await batchEnded(client, data.import_batch_id);
  const items = (await client.call<{ data: ImportQueueItem[] }>(`GET import-sync/history/items/${batch.id}`)).data;
  return {
    ...batch,
    failures: Object.fromEntries(items.filter(({ error }) => error).map(({ row_id, error }) => [row_id, error])),
  };
}

// Only the server knows past imports.
import { errorTextOf, type ImportQueueItem, type PastImport } from "#shared/imports/jobs.ts";
import { importKindOf, importKinds } from "#shared/imports/kinds.ts";
import { parseList, parseRecord, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import type { Backend } from "../../context.ts";
import { batchPath, openImportServer, shownReason } from "../../imports/server.ts";
import { guardedOperation } from "../frame/operation.ts";

/**
 * The common path of the three reads below: the current tenant's database opens the import server
 * client, which then sends one GET. Without a database it throws instead of answering, so callers
 * need no check of their own.
 */
async function fetchFromServer(backend: Backend, url: string, params?: object): Promise<unknown> {
  const db = await backend.tenants.getKnexForCurrentTenant();
  if (!db) throw new Error("Current tenant database not available");
  return (await openImportServer(backend, db)).ask({ method: "GET", url, params });
}

/**
 * `as const` keeps `success` the literal false, which lets callers tell the two answer shapes
 * apart by that field.
 */
const refused = (message: string) => ({ success: false as const, message });

/**
 * Besides null and undefined, an empty string and 0 become null too.
 */
const textOf = (value: unknown) => (value ? String(value) : null);

/**
 * The batch id serves as `id` and `remote_batch_id`, while the row's own id becomes
 * `import_queue_id`. Status and error each fill a general and a server field with the same value.
 */
function toPastImport(row: UnknownRecord): PastImport {
  // A missing status becomes "" and "FAILED" becomes "failed". The batch id is turned into text
  // unchecked, so a row without one must be dropped before it gets here.
  const [id, status, error] = [
    String(row.import_batch_id),
    String(row.status ?? "").toLowerCase(),
    errorTextOf(row.error),
  ];
  return {
    id,
    import_queue_id: toNumber(row.id),
    type: importKindOf(row.type) ?? String(row.type),
    file_name: textOf(row.file_name),
    status,
    total_count: toNumber(row.total_count),
    success_count: toNumber(row.success_count),
    failed_count: toNumber(row.failed_count),
    error,
    created_at: textOf(row.created_at),
    started_at: textOf(row.started_at),
    finished_at: textOf(row.finished_at),
    server_sync_status: status,
    server_error: error,
    remote_batch_id: id,
  };
}

export const getPastImports = guardedOperation({
  async run(args: { type?: string } | undefined, backend) {
    // A known kind is sent under the server's own word for it; an unknown type is passed on as it
    // was given.
    const kind = importKindOf(args?.type);
    const body = await fetchFromServer(backend, "import-sync/history", {
      type: kind ? importKinds[kind].serverWord : args?.type,
    });
    // The list may come bare or wrapped in `data`; both forms end as plain records.
    const rows = recordsIn(parseList(parseRecord(body)?.data ?? body));
    return { success: true as const, data: rows.filter((row) => row.import_batch_id).map(toPastImport) };
  },
  logAs: "Error fetching past imports:",
  // The empty list keeps `data` readable as a list after a failure as well.
  failed: (_, error) => ({ ...refused(shownReason(error)), data: [] }),
});

export const getImportSyncDetails = guardedOperation({
  async run(args: { importBatchId?: string } | undefined, backend) {
    if (!args?.importBatchId) return refused("importBatchId is required");
    const body = await fetchFromServer(backend, batchPath(args.importBatchId));
    return { success: true as const, data: parseRecord(body)?.data ?? body };
  },
  logAs: "Error fetching import sync details:",
  failed: (_, error) => refused(shownReason(error) || "Failed to fetch import details"),
});

export const getImportQueueItems = guardedOperation({
  async run(args: { importQueueId?: number } | undefined, backend) {
    if (!args?.importQueueId) return refused("importQueueId is required");
    // Encoding keeps the id a single path segment, whatever it contains at run time.
    const body = await fetchFromServer(backend, `import-sync/history/items/${encodeURIComponent(args.importQueueId)}`);
    // The cast informs the compiler only. Unlike the details above, the body is handed on with its
    // `data` wrapper still around the items.
    return { success: true as const, data: body as { data?: ImportQueueItem[] } };
  },
  logAs: "Error fetching import queue items:",
  failed: (_, error) => refused(shownReason(error) || "Failed to fetch import queue items"),
});

import type { ListFilter } from "#shared/records/index.ts";

/** One answer with a long history would swell the back end and hold up every other operation. */
const CHUNK_ROWS = 10_000;

/**
 * Every row of a list that comes newest first. `latestRequest` gives the `requestId` of the slice that reads:
 * the answer of a read that has been overtaken is dropped, so it is not finished.
 */
export async function readInChunks<Row extends { id: number }>(
  readChunk: (page: NonNullable<ListFilter["page"]>) => Promise<Row[]>,
  latestRequest: () => string | undefined,
): Promise<Row[]> {
  const thisRequest = latestRequest();
  // A record that arrives between two chunks shifts the rest by one, so rows are gathered by id.
  const gathered = new Map<number, Row>();
  for (let offset = 0; ; offset += CHUNK_ROWS) {
    const rows = await readChunk({ offset, limit: CHUNK_ROWS });
    for (const row of rows) gathered.set(row.id, row);
    if (rows.length < CHUNK_ROWS || latestRequest() !== thisRequest) return [...gathered.values()];
  }
}

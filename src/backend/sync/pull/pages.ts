import { setImmediate } from "node:timers/promises";
import { isRecord, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import type { SyncLink } from "../syncLink.ts";

const PAGE_SIZE = 200;

/** Where the pull of one type stands: behind the record with this stamp and, within the stamp, this id. */
export interface Position {
  stamp: number;
  id?: unknown;
  /** The server's stamp when the pull began; 0 until it names one. */
  snapshot: number;
  bootstrap: boolean;
}

interface Page {
  records: UnknownRecord[];
  next: Position;
  hasMore: boolean;
}

function cursorOf(cursor: unknown, current: Position): Pick<Position, "stamp" | "id"> {
  if (isRecord(cursor)) return { stamp: Number(cursor.syncstamp ?? cursor.cursor_syncstamp) || 0, id: cursor.id };
  return Number(cursor) ? { stamp: Number(cursor) } : { stamp: current.stamp, id: current.id };
}

/** A field may stand at the top of the answer or inside its `data`. */
export function readPage(body: unknown, current: Position): Page {
  if (!isRecord(body)) throw new Error("The answer is not a JSON record");
  const inner = isRecord(body.data) ? body.data : {};
  const field = (name: string) => body[name] ?? inner[name];
  const next = {
    ...cursorOf(field("next_cursor") || field("next_syncstamp"), current),
    snapshot: current.snapshot || Number(field("snapshot_syncstamp")) || 0,
    bootstrap: Boolean(field("bootstrap_pull") ?? current.bootstrap),
  };
  const hasMore = Boolean(field("has_more"));
  if (hasMore && next.stamp === current.stamp && next.id === current.id) throw new Error("The cursor did not move");
  return { records: recordsIn([body.data, inner.data, body.items].find(Array.isArray)), next, hasMore };
}

async function fetchPage(link: SyncLink, endpoint: string, position: Position, includeOriginTerminal: boolean) {
  const body = await link.request({
    method: "GET",
    url: `sync/${endpoint}`,
    params: {
      limit: PAGE_SIZE,
      cursor_syncstamp: position.stamp || undefined,
      cursor_id: position.id,
      snapshot_syncstamp: position.snapshot || undefined,
      bootstrap_pull: position.bootstrap || undefined,
    },
    headers: includeOriginTerminal ? { "X-Include-Origin-Terminal": "true" } : {},
  });
  return readPage(body, position);
}

/** Every page behind a position. The server makes the next one while the caller stores this one. */
export async function* pagesFrom(link: SyncLink, endpoint: string, start: Position, includeOriginTerminal: boolean) {
  let page = await fetchPage(link, endpoint, start, includeOriginTerminal);
  while (page.hasMore) {
    const coming = fetchPage(link, endpoint, page.next, includeOriginTerminal);
    // When the caller gives up, nobody awaits this page, and its failure must not count as unhandled.
    coming.catch(() => undefined);
    // Storing keeps the process busy, so the request must leave first.
    await setImmediate();
    yield page;
    page = await coming;
  }
  yield page;
}

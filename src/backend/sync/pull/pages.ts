import { setImmediate } from "node:timers/promises";
import { isRecord, recordsIn, type UnknownRecord } from "#shared/values/json.ts";
import { isUnanswered } from "../../session/serverClient.ts";
import type { SyncLink } from "../syncLink.ts";

const PAGE_SIZE = 200;
const TRIES_PER_PAGE = 4;
const QUICK_ANSWER_MS = 10_000;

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

interface PullRequest {
  endpoint: string;
  includeOriginTerminal: boolean;
  /** How many records the line has shown to carry at a time. */
  limit: number;
}

async function fetchPage(link: SyncLink, pull: PullRequest, position: Position): Promise<Page> {
  for (let tries = 1; ; tries++) {
    const start = performance.now();
    try {
      const body = await link.request({
        method: "GET",
        url: `sync/${pull.endpoint}`,
        params: {
          limit: pull.limit,
          cursor_syncstamp: position.stamp || undefined,
          cursor_id: position.id,
          snapshot_syncstamp: position.snapshot || undefined,
          bootstrap_pull: position.bootstrap || undefined,
        },
        headers: pull.includeOriginTerminal ? { "X-Include-Origin-Terminal": "true" } : {},
      });
      if (performance.now() - start < QUICK_ANSWER_MS) pull.limit = Math.min(2 * pull.limit, PAGE_SIZE);
      return readPage(body, position);
    } catch (error) {
      if (!isUnanswered(error) || link.signal.aborted || tries === TRIES_PER_PAGE) throw error;
      pull.limit = Math.ceil(pull.limit / 4);
    }
  }
}

/** Every page behind a position. The server makes the next one while the caller stores this one. */
export async function* pagesFrom(link: SyncLink, endpoint: string, start: Position, includeOriginTerminal: boolean) {
  const pull = { endpoint, includeOriginTerminal, limit: PAGE_SIZE };
  let page = await fetchPage(link, pull, start);
  while (page.hasMore) {
    const coming = fetchPage(link, pull, page.next);
    // When the caller gives up, nobody awaits this page, and its failure must not count as unhandled.
    coming.catch(() => undefined);
    // Storing keeps the process busy, so the request must leave first.
    await setImmediate();
    yield page;
    page = await coming;
  }
  yield page;
}

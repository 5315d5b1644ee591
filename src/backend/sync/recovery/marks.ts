import type { Knex } from "knex";
import { BOOKS_MARK_HEADER, type BooksMark } from "#shared/sync/booksMark.ts";
import { isRecord } from "#shared/values/json.ts";
import { getSyncTimeoutMs, type ServerClient, type ServerRequest } from "../../session/serverClient.ts";

function markIn(value: unknown): BooksMark | undefined {
  if (!isRecord(value)) return undefined;
  const { epoch, stamp, seal } = value;
  if (typeof epoch !== "string" || typeof stamp !== "number") return undefined;
  return { epoch, stamp, seal: typeof seal === "string" ? seal : null };
}

/** The last point seen in each run of the server, newest first. */
export function readMarks(db: Knex, count: number): Promise<BooksMark[]> {
  return db("sync_mark").select("epoch", "stamp", "seal").orderBy("id", "desc").limit(count);
}

/** The server that gave the mark is known to hold what was seen before the request, but not what has come since. */
async function noteMark(db: Knex, mark: BooksMark, seen: BooksMark | undefined): Promise<void> {
  const [latest] = await readMarks(db, 1);
  const isSameRun = latest?.epoch === mark.epoch;
  const isHeld = latest?.epoch === seen?.epoch && latest?.stamp === seen?.stamp;
  if (!isSameRun && !isHeld) throw new Error("The server was started anew during the request");
  await db("sync_mark")
    .insert(mark)
    .onConflict("epoch")
    .merge(["stamp", "seal"])
    .whereRaw("excluded.stamp > sync_mark.stamp");
}

/**
 * Tells the server how far this terminal has seen its books, and notes the mark of the answer before anything of it is
 * stored. A server that gives no marks is sent none.
 */
export async function requestWithMark<Body>(db: Knex, server: ServerClient, request: ServerRequest): Promise<Body> {
  const [seen] = await readMarks(db, 1);
  const headers = { ...request.headers, ...(seen && { [BOOKS_MARK_HEADER]: JSON.stringify(seen) }) };
  const answer = await server.axiosRequest<Body>({ ...request, headers });
  const mark = isRecord(answer) ? markIn(answer.books_mark) : undefined;
  if (mark && (mark.epoch !== seen?.epoch || mark.stamp > seen.stamp)) {
    await db.transaction((trx) => noteMark(trx, mark, seen));
  }
  return answer;
}

/** The latest point of these marks that the server's books of a business hold; undefined when they hold none. */
export async function askSharedMark(
  server: ServerClient,
  books: { tenant_id: unknown; marks: BooksMark[] },
  signal: AbortSignal,
): Promise<BooksMark | undefined> {
  const request = { method: "POST", url: "sync/shared-mark", data: books, timeout: getSyncTimeoutMs(), signal };
  const answer = await server.axiosRequest(request);
  if (!isRecord(answer) || answer.shared === undefined) throw new Error("The answer names no shared mark");
  return markIn(answer.shared);
}

/** Forgets what was seen after a point, or everything. */
export async function rewindMarks(db: Knex, to: BooksMark | undefined): Promise<void> {
  const [kept] = to ? await db("sync_mark").where("epoch", to.epoch).update(to, ["id"]) : [];
  await db("sync_mark")
    .where("id", ">", kept?.id ?? 0)
    .delete();
}

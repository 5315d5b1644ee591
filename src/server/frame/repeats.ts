import { createHash } from "node:crypto";
import { serialize } from "node:v8";
import { z } from "zod";
import { ALREADY_SAVED } from "#shared/sync/repeats.ts";
import type { Database } from "./database.ts";
import { orNull } from "./fields.ts";
import { Refusal, validate } from "./refusal.ts";

/** No form stays open for longer than a month. */
const KEPT_MS = 30 * 24 * 60 * 60_000;

export const answersTable = `
  CREATE TABLE answers (
    user_id INTEGER NOT NULL,
    request_id TEXT NOT NULL,
    address TEXT NOT NULL,
    fields BLOB NOT NULL,
    answer TEXT NOT NULL,
    answered_at INTEGER NOT NULL,
    PRIMARY KEY (user_id, request_id, address)
  );
  CREATE INDEX answers_age ON answers (answered_at);`;

const requestIdField = orNull(z.string().max(100));

/** The id that a form gives to all tries of one save, if it gives any. */
export function requestIdOf(sent: unknown): string | null {
  return validate(requestIdField, Object(sent).request_id);
}

interface IdentifiedRequest {
  userId: number;
  requestId: string;
  address: string;
  /** What counts of the body. */
  fields: unknown;
}

/**
 * Does the work of a request, or answers it as before if it was done already: its first answer may have been lost on
 * the way. The answer is kept in the transaction of the work.
 */
export function answerOnce(db: Database, request: IdentifiedRequest, work: () => unknown): unknown {
  const { userId, requestId, address } = request;
  const fields = createHash("sha256").update(serialize(request.fields)).digest();
  const first = db.get<{ fields: Buffer; answer: string }>(
    "SELECT fields, answer FROM answers WHERE user_id = ? AND request_id = ? AND address = ?",
    userId,
    requestId,
    address,
  );
  if (first) {
    if (!fields.equals(first.fields)) throw new Refusal(409, ALREADY_SAVED, "The first save went through");
    return JSON.parse(first.answer);
  }
  const answer = work();
  db.run("DELETE FROM answers WHERE answered_at < ?", Date.now() - KEPT_MS);
  db.run(
    "INSERT INTO answers (user_id, request_id, address, fields, answer, answered_at) VALUES (?, ?, ?, ?, ?, ?)",
    userId,
    requestId,
    address,
    fields,
    JSON.stringify(answer),
    Date.now(),
  );
  return answer;
}

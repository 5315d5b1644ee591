// Decides which edits of a push count. One is ignored if it came before, or if the record's kind or state rules it out.
// A push that only repeats its terminal's last one does not get this far.

import { isBlank, without } from "#shared/values/json.ts";
import { sha256 } from "../../frame/access.ts";
import { type Books, SYNC_FIELDS } from "../../frame/books/books.ts";
import type { StoredRecord } from "../../frame/books/records.ts";
import type { Row } from "../../frame/database.ts";
import { resources } from "../resources/index.ts";
import { isNewChange } from "./earlierPushes.ts";
import type { Push } from "./messages.ts";

/** Tells the versions of a record apart. What it names, such as a payment's bill, may have been pulled meanwhile. */
function ownContentOf(payload: Row): string {
  const own = Object.entries(without(payload, SYNC_FIELDS)).filter(([, value]) => typeof value !== "object");
  return sha256(JSON.stringify(own));
}

/**
 * A terminal that was put back from a copy sends again what had arrived long before its last push, and would undo every
 * correction since. So the server notes each edit and each deletion, and those that it knows make no change.
 */
export function withoutRepeats({ db, terminalId }: Books, push: Push, stored: StoredRecord | undefined): Push {
  const { id, operation, payload, edits = {} } = push;
  const isNew = (change: string) => isNewChange(db, id, change);
  const deleted = operation === "delete" && (payload.syncstamp ?? payload.updated_at);
  if (deleted && !isNew(`${terminalId} ${deleted}`) && stored?.state === "live") {
    return { ...push, operation: "add", changed: [] };
  }
  // Only with its time does a whole record tell a repeat from a change back.
  const isWhole = operation === "add" && !push.changed && payload.updated_at;
  if (isWhole && !isNew(ownContentOf(payload))) return { ...push, changed: [] };
  // Behind the latest edit of a field stand those that it replaced before they were sent.
  const editsOf = (name: string) => String(edits[name]).split(" ");
  const newEdits = [...new Set(Object.keys(edits).flatMap(editsOf))].filter(isNew);
  return { ...push, changed: push.changed?.filter((name) => newEdits.includes(editsOf(name)[0] ?? "")) };
}

/** Which fields of a push count; undefined for all of them. */
export function countingFields({ db }: Books, { type, payload, changed, lostStamp = 0 }: Push, stored: StoredRecord) {
  const { isServersOwn, isUnedited, followUps = [], edited = [] } = resources[type];
  const isMissing = (name: string) => stored.state === "live" && isBlank(stored.data[name]);
  if (isServersOwn?.(db, payload)) return followUps.filter((name) => changed?.includes(name) && isMissing(name));
  const isFollowUp = changed?.every((name) => followUps.includes(name)) ?? false;
  if (isFollowUp && stored.state !== "live") return [];
  if (stored.state === "purged" || stored.written < lostStamp) return undefined;
  if (!isFollowUp && isUnedited?.(db, payload)) return [];
  // A deletion takes what a payment has settled off its vouchers. Only the copy that revives it still knows that.
  return stored.state === "deleted" ? changed?.concat(edited) : changed;
}

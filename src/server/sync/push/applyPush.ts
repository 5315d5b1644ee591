// The road of a push: who may send it, what it makes of the stored record, and what its sender is answered.

import { isWalkIn } from "#shared/records/parties.ts";
import { withItems } from "#shared/sync/listItems.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { parseRecord, without } from "#shared/values/json.ts";
import { toNumber } from "#shared/values/money.ts";
import { hasRight, type Member, requireRight, sha256 } from "../../frame/access.ts";
import type { Books } from "../../frame/books/books.ts";
import { isFromBeforeLoss } from "../../frame/books/lostHistory.ts";
import {
  findLiveRecord,
  findRecord,
  type RecordType,
  type StoredRecord,
  stampTime,
} from "../../frame/books/records.ts";
import type { Database, Row } from "../../frame/database.ts";
import { forbidden } from "../../frame/refusal.ts";
import { announceDoubled } from "../../notifications/notices.ts";
import { presentAdjustments, takeAdjustmentsBack } from "../../stock/stock.ts";
import { presentRecord } from "../pull.ts";
import { resources } from "../resources/index.ts";
import { isServerOwned } from "../resources/serverOwned.ts";
import { countingFields, withoutRepeats } from "./countingEdits.ts";
import { answeredStamp, isKeyUsed, isReplay, noteAnswer } from "./earlierPushes.ts";
import type { Push, PushResult } from "./messages.ts";

function pickFields(payload: Row, names: readonly string[]): Row {
  return Object.fromEntries(Object.entries(payload).filter(([name]) => names.includes(name)));
}

/** Lays the named fields of a push over the stored record. `party_addresses.7`, for one, names one item of a list. */
function withEdit({ type, data: stored }: StoredRecord, payload: Row, names: readonly string[]): Row {
  // Leads and training plans reach the terminals without this mark, and an edited one is no sample any more.
  const record = without(stored, ["is_sample_data"]);
  Object.assign(record, pickFields(payload, [...names, "updated_at", "updated_by"]));
  for (const [field, list] of Object.entries(without(payload, names))) {
    const items = names.filter((name) => name.startsWith(`${field}.`)).map((name) => name.slice(field.length + 1));
    const join = resources[type].joinItems?.[field] ?? withItems;
    if (items.length > 0) record[field] = join(stored[field], list, items);
  }
  return record;
}

/** What happened along with a record, such as payments and booked stock, counts whatever becomes of its own fields. */
function incidentsOf({ type, payload }: Push): Row {
  const { transient = [], edited = [] } = resources[type];
  return pickFields(
    payload,
    transient.filter((name) => !edited.includes(name)),
  );
}

/** Takes only the incidents of a copy that is no edit: it neither replaces the record nor restores it. */
function takeIncidents(books: Books, push: Push, { type, id, state, data }: StoredRecord): void {
  if (state === "purged") books.touch(type, id);
  else books.derive(() => books.save(type, { ...data, ...incidentsOf(push) }, state));
}

/** A push that stands for the whole record, as far as its sender may choose that. */
const admitted = ({ db }: Books, { type, payload }: Push): Row => resources[type].admit?.(payload, db) ?? payload;

/** The last write wins, field by field. Says whether the record now is what was sent. */
function store(books: Books, push: Push, stored: StoredRecord | undefined): boolean {
  const { type, operation, payload } = push;
  const state = operation === "delete" ? "deleted" : "live";
  const fields = stored && countingFields(books, push, stored);
  // Only a conversion names this field.
  if (stored && push.changed?.includes("is_closed") && isFlagOn(stored.data.is_closed))
    announceDoubled(books, stored.data, "Billed at two terminals");
  if (!fields) {
    books.save(type, admitted(books, push), state);
  } else if (fields.length === 0 && state === "live") {
    takeIncidents(books, push, stored);
  } else {
    const record = fields.length > 0 ? withEdit(stored, payload, fields) : stored.data;
    books.save(type, { ...record, ...incidentsOf(push) }, state);
  }
  return !fields || state === "deleted";
}

/** A deletion carries the record's last state, which may hold changes that were never sent by themselves. */
function carriesRecord({ type, id, payload }: Push): boolean {
  return resources[type].schema.safeParse(payload).data?.id === id && Object.keys(payload).some(isContent);
}

const isContent = (field: string) => field !== "id" && field !== "sync_operation";

function applyDeletion(books: Books, push: Push, stored: StoredRecord | undefined): true {
  if (carriesRecord(push) && stored?.state !== "purged") store(books, push, stored);
  else books.remove(push.type, push.id);
  return true;
}

/** Answers the stamp for the sender's copy. */
function applyChange(books: Books, member: Member, push: Push, stored: StoredRecord | undefined): number | undefined {
  const { type, id, operation, payload, changed, idempotencyKey } = push;
  const digest = sha256(JSON.stringify([type, id, operation, payload, ...(changed ? [changed] : [])]));
  if ((idempotencyKey && isKeyUsed(books.db, idempotencyKey, digest)) || isReplay(books, push, digest)) {
    books.touch(type, id);
    return answeredStamp(books, push, digest);
  }

  if (!mayWrite(member, push, stored)) throw forbidden();
  const news = withoutRepeats(books, push, stored);
  const isStored = news.operation === "delete" ? applyDeletion(books, news, stored) : store(books, news, stored);
  const stamp = isStored ? books.stamp : undefined;
  noteAnswer(books, push, digest, stamp);
  return stamp;
}

/**
 * A copy that a terminal sends back to a server which has lost it, with the stamp that it had then. The latest copy
 * wins in whatever order they come, and a change made since wins over all. Answers the stamp for the sender's copy.
 */
function applyLostCopy(books: Books, push: Push, stored: StoredRecord | undefined, lostStamp: number) {
  const { type, operation, payload } = push;
  // A bill of the server's own never changes, and it works its set-offs out anew. So a copy that differs from the one it
  // still has is made up.
  const isKnownDocument =
    (type === "voucher" || type === "payment") &&
    operation === "add" &&
    stored?.state === "live" &&
    resources[type].isServersOwn?.(books.db, payload);
  const isOutdated = stored !== undefined && (isKnownDocument || stored.written > lostStamp);
  // A membership returns as what it has become, not as it was sold.
  const copy = type === "subscription" ? payload : admitted(books, push);
  books.putBack(push, lostStamp, () => {
    if (!isOutdated && operation === "add") books.save(type, copy);
    // A deletion may have come as a bare id. An older copy then refills the recycle bin.
    else if (stored?.state === "purged" && carriesRecord(push) && !isFlagOn(payload.is_sample_data))
      books.save(type, copy, "deleted");
    else if (isOutdated) takeIncidents(books, push, stored);
    else applyDeletion(books, push, stored);
  });
  return isOutdated ? undefined : books.stamp;
}

function needOf({ type, operation }: Push) {
  const { needs, deleteNeeds } = resources[type];
  return (operation === "delete" && deleteNeeds) || needs;
}

function isDeniedToStaff({ role }: Member, { type, operation }: Push): boolean {
  return role === "staff" && operation === "delete" && resources[type].staffMayNotDelete === true;
}

function mayWrite(member: Member, push: Push, stored: StoredRecord | undefined): boolean {
  const { editNeeds, permits } = resources[push.type];
  if (permits?.(member, { ...push.payload, id: push.id }, stored?.data) === false) return false;
  const editNeed = stored && editNeeds?.(stored.data);
  return hasRight(member, needOf(push)) && (!editNeed || hasRight(member, editNeed)) && !isDeniedToStaff(member, push);
}

/** The terminal gives its change up and gets the server's version. */
function turnDown(books: Books, { type, id }: Push, log: string): PushResult {
  books.touch(type, id);
  resources[type].onTurnDown?.(books, id);
  return { id, resource_id: id, status: "validation_failed", log };
}

/**
 * Whatever its outcome, a push gives the record a new stamp: while the change was pending the terminal passed over this
 * record in its pulls, and it must now get the server's version.
 */
export function applyPush(books: Books, member: Member, sent: Push): PushResult {
  const { lost_stamp, stock_adjustments, changed_fields, ...payload } = sent.payload;
  const names = parseRecord(changed_fields) ?? undefined;
  // A copy from a time that the server has not lost is a push like any other.
  const lostStamp = isFromBeforeLoss(books.db, toNumber(lost_stamp)) ? toNumber(lost_stamp) : 0;
  const push = { ...sent, payload, changed: names && Object.keys(names), edits: names, lostStamp };
  const { type, id } = push;
  // A copy that nobody has edited. A deletion that a user has made since names its edited fields, be they none.
  const isSentBack = lostStamp > 0 && (push.operation === "add" ? !push.changed?.length : !push.changed);
  const stored = findRecord(books.db, type, id);
  const isAllowed = mayWrite(member, push, stored);

  // To send a lost record back takes the same rights as any push. Without them the terminal gives its copy up, unless
  // the server lacks the record altogether: then it stays queued until somebody with the right has sent it. It needs no
  // walk-in customer.
  const isMissing = !stored && push.operation === "add" && !(type === "party" && isWalkIn(push));
  if (isSentBack && !isAllowed && !isMissing) {
    return turnDown(books, push, "This user may not send this record back.");
  }
  requireRight(member, needOf(push));
  if (isDeniedToStaff(member, push)) return turnDown(books, push, "Staff may not delete this record.");
  if (push.operation === "delete" && !isSentBack && stored?.state === "live" && isServerOwned(stored)) {
    return turnDown(books, push, "A record of a booking or a job cannot be deleted here.");
  }

  const isProduct = type === "catalog_product";
  if (isProduct && isAllowed) takeAdjustmentsBack(books, id, stock_adjustments);
  const syncstamp = isSentBack
    ? applyLostCopy(books, push, stored, lostStamp)
    : applyChange(books, member, push, stored);
  const result: PushResult = {
    id,
    resource_id: id,
    status: "synced",
    log: null,
    synced_at: stampTime(books.stamp),
    syncstamp,
  };
  return isProduct ? { ...result, ...presentAdjustments(books.db, id) } : result;
}

/** A sender whose copy is not the server's record gets that along, as a pull would bring it. */
export function withRecord<Result extends PushResult>(db: Database, type: RecordType, result: Result) {
  const isCopy = result.status !== "synced" || result.syncstamp !== undefined;
  const record = isCopy ? undefined : findLiveRecord(db, type, result.id);
  return { ...result, record: record && presentRecord(db, record) };
}

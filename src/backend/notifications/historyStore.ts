/*
 * Keeps the notification history of all accounts in one list and tells pages what changed in it.
 * Every operation goes through `inTurn`, which loads the file on first use and runs one piece of
 * work at a time on the cached history. `capture` and `update` build a new history and hand it to
 * `commit`, which saves it, replaces the cache, advances the revision and reports the account.
 * `changes` answers from a log of recent changes when the caller's cursor fits this run, and
 * otherwise with the full list.
 */
import { createHash, randomUUID } from "node:crypto";
import { getBusinessNotificationContent } from "#shared/notifications/content.ts";
import {
  type NotificationHistoryEntry as Entry,
  type NotificationChanges,
  type NotificationHistoryCursor,
  newestFirst,
} from "#shared/notifications/history.ts";
import {
  accountOf,
  type BusinessNotification,
  detailsOf,
  historyTypeOf,
  matchesNotificationScope,
  type NotificationAccount,
  trimmedText,
} from "#shared/notifications/notification.ts";
import { nowTimestamp, toLocalTime } from "#shared/time/dates.ts";
import { historyOf, readHistory, type SavedHistory, saveHistory, withEntry } from "./historyFile.ts";

/**
 * A cursor more than this many changes behind gets a full list in place of the changes.
 */
const KEPT_CHANGES = 1000;

/** Each gives back the same entry when it has nothing to change. */
const actions = {
  // Returning the same object is what tells `commit` that nothing changed. It also keeps the time
  // of the first reading.
  read: (entry: Entry) => (entry.read_at ? entry : { ...entry, read_at: nowTimestamp() }),
  dismiss: (entry: Entry) => (entry.dismissed_at ? entry : { ...entry, dismissed_at: nowTimestamp() }),
  restore: (entry: Entry) => (entry.dismissed_at ? { ...entry, dismissed_at: null } : entry),
};

export type HistoryAction = keyof typeof actions;

function historyEntry(notification: BusinessNotification): Entry | undefined {
  const type = historyTypeOf(notification);
  const { tenant_id, user_id } = accountOf(notification);
  if (!type || !tenant_id || !user_id) return undefined;

  const content = getBusinessNotificationContent(type, notification);
  const title = trimmedText(notification.title) || content.title;
  const message = trimmedText(notification.message) || content.body;
  const summaryDate = type === "sales_summary" ? detailsOf(notification).date : undefined;
  const resource_id = trimmedText(notification.id ?? notification.resource_id ?? summaryDate) || null;
  // Without an event id, the id is a hash of these fields, so the same notification arriving twice
  // gets the same id. The time of receipt must stay out, as it differs on each arrival. A change
  // to the fields or their order would give new ids to notifications already saved.
  const fields = [tenant_id, user_id, type, resource_id, title, message, notification.created_at ?? null];
  const id = trimmedText(notification.event_id) || createHash("sha256").update(JSON.stringify(fields)).digest("hex");
  const received_at = nowTimestamp();
  const created_at = toLocalTime(trimmedText(notification.created_at))?.toISOString() ?? received_at;
  return {
    id,
    tenant_id,
    user_id,
    type,
    title,
    message,
    resource_id,
    created_at,
    received_at,
    read_at: null,
    dismissed_at: null,
  };
}

export type NotificationHistoryStore = ReturnType<typeof createNotificationHistoryStore>;

/** Owns the history file, which it reads once. Entries are never removed, and a changed entry is a new record. */
export function createNotificationHistoryStore(dataDir: string, onChanged: (account: NotificationAccount) => void) {
  const runId = randomUUID();
  let cached: SavedHistory | undefined;
  let lastTurn: Promise<unknown> = Promise.resolve();
  let revision = 0;
  /** The entries of the latest revisions, one for each. */
  let changeLog: Entry[] = [];

  /** Operations take turns, so that a notification that arrives cannot undo a dismissal, nor the reverse. */
  function inTurn<Result>(work: (history: SavedHistory) => Promise<Result> | Result): Promise<Result> {
    // The work must not wait for another `inTurn`, which could start only after this one has
    // ended. If reading the file fails, nothing is cached and the next turn reads again.
    const result = lastTurn.then(async () => {
      cached ??= await readHistory(dataDir);
      return work(cached);
    });
    // The chain swallows the failure so that later turns still run; the caller gets it through
    // `result`.
    lastTurn = result.catch(() => {});
    return result;
  }

  async function commit(before: SavedHistory, after: SavedHistory): Promise<void> {
    // Entries are compared by position and identity, so `after` must keep the order of `before`
    // and add only at the end. An added entry is compared with undefined and counts as changed.
    const changed = after.entries.filter((entry, index) => entry !== before.entries[index]);
    const [first] = changed;
    if (!first) return;
    // Saved before anything in memory moves: if writing fails, the cache, the revision and the log
    // stay as they were.
    await saveHistory(dataDir, before, after);
    cached = after;
    revision += changed.length;
    changeLog = [...changeLog, ...changed].slice(-KEPT_CHANGES);
    // The first entry can speak for all, since one commit changes entries of a single account.
    onChanged({ tenant_id: first.tenant_id, user_id: first.user_id });
  }

  /** Null when the log cannot tell. */
  function changedSince(account: NotificationAccount, cursor?: NotificationHistoryCursor): Entry[] | null {
    if (cursor?.session_id !== runId || !matchesNotificationScope(cursor, account)) return null;
    // At revision 7, a cursor at 5 has missed 2 changes, which are the last two in the log. A
    // cursor ahead of the revision, or further back than the log reaches, gets null.
    const missed = revision - cursor.revision;
    if (!Number.isInteger(missed) || missed < 0 || missed > changeLog.length) return null;
    const changed = changeLog
      .slice(changeLog.length - missed)
      .filter((entry) => matchesNotificationScope(entry, account));
    // An entry changed twice is sent once, in its latest form. Dismissed entries are included, so
    // that a page can drop them.
    return [...new Map(changed.map((entry) => [entry.id, entry])).values()];
  }

  const shownOf = (entries: readonly Entry[], account: NotificationAccount) =>
    entries.filter((entry) => !entry.dismissed_at && matchesNotificationScope(entry, account));

  return {
    /** Saves a notification, unless it is saved already. */
    async capture(notification: BusinessNotification): Promise<void> {
      const entry = historyEntry(notification);
      if (!entry) return;
      await inTurn(async (history) => {
        const isSaved = history.entries.some(
          (saved) => saved.id === entry.id && matchesNotificationScope(saved, entry),
        );
        if (!isSaved) await commit(history, withEntry(history, entry));
      });
    },

    list: (account: NotificationAccount) => inTurn(({ entries }) => newestFirst(shownOf(entries, account))),

    changes: (account: NotificationAccount, cursor?: NotificationHistoryCursor) =>
      inTurn(({ entries }): NotificationChanges => {
        const changed = changedSince(account, cursor);
        return {
          reset: !changed,
          entries: changed ?? shownOf(entries, account),
          cursor: { session_id: runId, revision, tenant_id: account.tenant_id, user_id: account.user_id },
        };
      }),

    /** Changes all the named entries or none, and answers them in their new form. */
    update: (account: NotificationAccount, ids: readonly unknown[], action: HistoryAction) =>
      inTurn(async (history) => {
        // The set merges repeated ids, so that the count below compares different entries.
        const wanted = new Set(ids.map(trimmedText));
        if (wanted.size === 0 || wanted.has("")) throw new Error("Select at least one notification");
        const isWanted = (entry: Entry) => wanted.has(entry.id) && matchesNotificationScope(entry, account);
        const after = history.entries.map((entry) => (isWanted(entry) ? actions[action](entry) : entry));
        const selected = after.filter(isWanted);
        // Thrown before the commit, so one unknown id leaves the others unchanged too.
        if (selected.length < wanted.size) throw new Error("Notification is no longer available");
        await commit(history, historyOf(after));
        return selected;
      }),
  };
}

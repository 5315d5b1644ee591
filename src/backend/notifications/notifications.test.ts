/*
 * Runs notifications through a test backend, from `handle` to the page, the desktop notice and the
 * history, and then tests the history store on real files. `openTerminal` replaces the page's
 * answer about its focus, which decides where a notification goes, and gives access to the
 * messages sent to the page. The history is mostly reached through its bridge, which also checks
 * the account; the last test opens the store directly, in order to reopen it on the same folder.
 */
import { mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { describe, expect, test, vi } from "vitest";
import { mergeNotificationChanges } from "#shared/notifications/history.ts";
import { bridgeTo, createTestBackend, temporaryFolder } from "#testing/backend.ts";
import { clearSessionState } from "../session/sessionState.ts";
import { createNotificationHistoryStore } from "./historyStore.ts";

const account = { tenant_id: 1, user_id: 1 };

/**
 * The extra fields come last and may replace any default, even the type or the account.
 */
const lowStock = (event_id: string, fields?: object) => ({
  event_id,
  type: "low_stock",
  tenant_id: 1,
  target_user_id: 1,
  id: 42,
  message: "Rice • 2 left",
  ...fields,
});

const fileIn = (dataDir: string) => join(dataDir, "vorn", "notifications", "notification_history.json");

async function openTerminal({ hasFocus = true } = {}) {
  const terminal = await createTestBackend();
  // Answers every script with this value, which is enough as `deliver` asks only for the focus.
  terminal.shell.runInPage = async () => hasFocus;
  return {
    ...terminal,
    handle: terminal.backend.notifications.handle,
    history: bridgeTo(terminal.backend, "notificationHistory"),
    // Filters anew at each call, so that it can be polled for messages that come later.
    statuses: () =>
      terminal.shell.sent.filter(({ channel }) => channel === "sync-status").map(({ payload }) => payload),
  };
}

describe("a notification", () => {
  test("is saved and shown once, and only for the signed-in account", async () => {
    const { handle, history, statuses, shell } = await openTerminal();
    const foreign = [lowStock("b", { target_user_id: 2 }), lowStock("c", { tenant_id: 2 })];
    // Five arrive at once: the second "a" is a repeat, the empty event id is dropped, and the last
    // two belong to another user and another tenant.
    await Promise.all([lowStock("a"), lowStock("a"), lowStock(""), ...foreign].map(handle));

    // An array here must also match in length, so this proves that exactly one message was sent.
    expect(statuses()).toMatchObject([{ status: "low-stock-notification", notification: { event_id: "a" } }]);
    expect(shell.notices).toEqual([]);
    expect(await history.list(account)).toMatchObject([
      { id: "a", type: "low_stock", title: "Low Stock Alert", resource_id: "42", read_at: null },
    ]);
  });

  test("goes to the desktop while the window is behind, and a click there opens its screen", async () => {
    const { handle, history, statuses, shell } = await openTerminal({ hasFocus: false });
    shell.activate = vi.fn();
    await handle(lowStock("a"));
    expect(shell.notices).toMatchObject([{ title: "Low Stock Alert", body: "Rice · 2 left" }]);
    expect(statuses()).toEqual([]);

    // The click's promise ends after the entry is marked as read and the page is told, so both can
    // be checked directly.
    await shell.notices[0]?.onClick?.();
    expect(shell.activate).toHaveBeenCalled();
    expect(statuses()).toMatchObject([{ status: "business-notification-click", route: "/catalog/products/view/42" }]);
    expect(await history.list(account)).toMatchObject([{ read_at: expect.any(String) }]);
  });

  test("on the desktop is withdrawn and dead once synchronisation has stopped", async () => {
    const { handle, statuses, shell, backend } = await openTerminal({ hasFocus: false });
    await handle(lowStock("a"));
    // Stopping synchronisation aborts the signal the notice was shown with, so the click that
    // follows ends at its first check.
    await backend.sync.killSyncProcesses();
    await shell.notices[0]?.onClick?.();
    expect(shell.notices[0]?.signal?.aborted).toBe(true);
    expect(statuses()).toEqual([]);
  });

  test("reaches the page although the history, the leave dates and the desktop all fail", async () => {
    const { handle, statuses, shell, dataDir, logger } = await openTerminal({ hasFocus: false });
    // Not recursive, so the folder above must exist already and this one must not.
    mkdirSync(dirname(fileIn(dataDir)));
    // Neither valid JSON nor accompanied by a backup, so each read of the history fails.
    writeFileSync(fileIn(dataDir), "{");
    shell.notify = ({ onFailure }) => onFailure?.("No notification service");
    await handle(lowStock("a", { type: "leave.requested" }));

    // Polled because `handle` does not wait for the fallback started by `onFailure`.
    await expect.poll(statuses).toMatchObject([{ status: "leave-notification" }]);
    // One warning each for the history, the leave dates and the desktop notice; a fourth would
    // mean that the fallback failed too.
    expect(logger.lines.warn.filter((line) => line.startsWith("[notification]"))).toHaveLength(3);
    // A history that cannot be read must not be overwritten by the attempt to save.
    expect(readFileSync(fileIn(dataDir), "utf8")).toBe("{");
  });
});

describe("the history", () => {
  test("lets the page follow it through its changes alone", async () => {
    const { handle, history } = await openTerminal();
    await handle(lowStock("old", { created_at: "2026-03-01T10:00:00Z" }));
    await handle(lowStock("new", { created_at: "2026-03-02T10:00:00Z" }));
    const first = await history.getChanges(account);
    const held = mergeNotificationChanges([], first);
    expect(held.map(({ id }) => id)).toEqual(["new", "old"]);

    await history.markRead({ ...account, id: "old" });
    // The repeated id counts as one entry. The dismissal and the new notification start together
    // to show that neither undoes the other.
    await Promise.all([history.dismiss({ ...account, ids: ["old", "old"] }), handle(lowStock("third"))]);
    const second = await history.getChanges({ ...account, cursor: first.cursor });
    // The first cursor stands at revision 2. Reading "old", dismissing it and adding "third" make
    // it 5, so three changes are missed; two of them concern "old", which leaves two entries.
    expect(second).toMatchObject({ reset: false, entries: { length: 2 } });
    expect(mergeNotificationChanges(held, second)).toEqual(await history.list(account));
    expect(await history.list(account)).toHaveLength(2);

    // "old" has been read already, so nothing is saved, the revision stays and the next answer is
    // empty.
    await history.markRead({ ...account, id: "old" });
    expect(await history.getChanges({ ...account, cursor: second.cursor })).toMatchObject({
      reset: false,
      entries: [],
    });
    await history.restore({ ...account, id: "old" });
    // A revision means something only within the run that counted it, so another session id brings
    // the full list, with "old" restored.
    const earlierRun = { ...second.cursor, session_id: "earlier" };
    expect(await history.getChanges({ ...account, cursor: earlierRun })).toMatchObject({
      reset: true,
      entries: { length: 3 },
    });
  });

  test("changes nothing for a list with a missing entry, and answers no other account", async () => {
    const { handle, history, backend } = await openTerminal();
    await handle(lowStock("a"));
    // "gone" does not exist, so "a" must not be dismissed either, as the list below shows.
    await expect(history.dismiss({ ...account, ids: ["a", "gone"] })).rejects.toThrow("no longer available");
    await expect(history.dismiss({ ...account, ids: [] })).rejects.toThrow("Select at least one notification");
    expect(await history.list(account)).toHaveLength(1);

    await expect(history.list({ ...account, user_id: 2 })).rejects.toThrow("no longer active");
    // Without a session, even the account that was just accepted is refused.
    clearSessionState(backend);
    await expect(history.list(account)).rejects.toThrow("no longer active");
  });

  test("comes back from its backup and from its old place", async () => {
    const dataDir = temporaryFolder();
    const file = fileIn(dataDir);
    // Each call makes a store with an empty cache, which reads the files as a restarted program
    // would.
    const open = () => createNotificationHistoryStore(dataDir, () => {});
    await open().capture(lowStock("a"));
    await open().capture(lowStock("b"));

    // The entry lacks required fields, so the file is rejected. The backup holds the state before
    // "b" was captured, hence only "a" returns.
    writeFileSync(file, '{"version":1,"notifications":[{"id":"a"}]}');
    expect(await open().list(account)).toMatchObject([{ id: "a" }]);

    // With the backup removed as well, nothing is left in the new place, and the store turns to
    // the top of the folder.
    renameSync(file, join(dataDir, "notification_history.json"));
    rmSync(`${file}.bak`);
    expect(await open().list(account)).toMatchObject([{ id: "a" }]);
    expect(JSON.parse(readFileSync(file, "utf8"))).toMatchObject({ version: 1, notifications: [{ id: "a" }] });

    const store = open();
    await store.capture(lowStock("b"));
    await store.update(account, ["a"], "read");
    await store.capture(lowStock("c"));
    const { entries } = await store.changes(account);
    // Compares the exact text, as an added entry is spliced into the existing content while an
    // update writes it anew. The backup is one step behind: it has "a" as read and "b", but not
    // yet "c".
    expect([file, `${file}.bak`].map((path) => readFileSync(path, "utf8"))).toEqual(
      [entries, entries.slice(0, 2)].map((notifications) => JSON.stringify({ version: 1, notifications })),
    );
  });
});

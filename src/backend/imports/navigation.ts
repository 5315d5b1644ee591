/*
 * One pending route is held in memory, and each newer notice overwrites it. A click stores the
 * route before anything is sent, so a page that misses both messages can still ask for it: `peek`
 * leaves it in place, `consume` takes it away.
 */
import type { ImportNotificationEvent } from "#shared/bridge/events.ts";
import type { Shell } from "#shell/shell.ts";

const KEPT_MS = 60_000;
const REPEAT_MS = 250;

interface PendingNavigation {
  route: string;
  source: "notification-shown" | "notification-click";
  expiresAt: number;
}

export type ImportNavigation = ReturnType<typeof createImportNavigation>;

/** Keeps the route of a notice for a minute, for a page that comes to the front, or loads, only after the click. */
export function createImportNavigation(shell: Shell) {
  let pending: PendingNavigation | null = null;

  function record(route: string, source: PendingNavigation["source"]): void {
    pending = { route, source, expiresAt: Date.now() + KEPT_MS };
  }

  return {
    record,
    peek(): PendingNavigation | null {
      // No timer clears the route. It is dropped on this look, and at exactly 60,000 ms it already
      // counts as expired.
      if (pending && pending.expiresAt <= Date.now()) pending = null;
      return pending;
    },
    consume(): PendingNavigation | null {
      const taken = pending;
      pending = null;
      return taken;
    },
    open(event: Omit<ImportNotificationEvent, "action">): void {
      const { route } = event;
      record(route, "notification-click");
      shell.send("import-notification", { ...event, action: "click" });
      shell.activate();
      shell.send("import-navigate", { route });
      // `unref` keeps this timer from holding the process open.
      setTimeout(() => shell.send("import-navigate", { route }), REPEAT_MS).unref();
    },
  };
}

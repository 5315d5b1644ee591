/*
 * Carries out what the notification centre offers: opening, dismissing, clearing and undoing. Each
 * goes through attempt, which runs the work under the shared busy state and turns a failure into a
 * message. A successful dismissal leaves its ids in undoable for a few seconds, and undo sends ids
 * back to be restored. A ref records that the screen has gone, so late results stay quiet.
 */
import { useEffect, useRef, useState } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { notificationRoute } from "#shared/notifications/destinations.ts";
import type { NotificationHistoryEntry } from "#shared/notifications/history.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { checkOnline } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { dismissMany, markRead, restoreMany } from "./store.ts";
import { useOpenDestination } from "./useOpenDestination.ts";

/**
 * Six seconds, in milliseconds.
 */
const UNDO_MS = 6000;

const confirmClearAll = (count: number) =>
  confirm({
    title: "Clear all notifications?",
    message: `${translate("Are you sure you want to clear all")} ${count} ${translate("notifications?")}`,
    confirmLabel: "Yes",
    cancelLabel: "No",
    danger: true,
  });

/** What the user can do in the notification centre, one thing at a time. */
export function useCenterActions() {
  const dispatch = useAppDispatch();
  const openDestination = useOpenDestination();
  const { busy, run } = useBusy();
  /** The ids that were dismissed last, while that can be undone. */
  const [undoable, setUndoable] = useState<string[] | null>(null);
  const closeUndo = () => setUndoable(null);
  // A change of business takes the screen away; what it had begun must then neither speak nor navigate.
  const isGone = useRef(false);

  // The ref is set back to false on mount because React's strict mode runs the cleanup once and
  // then the effect again in development. Without this line it would stay true and silence the
  // screen.
  useEffect(() => {
    isGone.current = false;
    return () => {
      isGone.current = true;
    };
  }, []);

  // Each dismissal stores a new array, which clears the old timer and starts another. A second
  // dismissal after 4 seconds therefore keeps the undo open until second 10.
  useEffect(() => {
    if (!undoable) return;
    const timer = setTimeout(setUndoable, UNDO_MS, null);
    return () => clearTimeout(timer);
  }, [undoable]);

  // The catch sits inside run, so a failed action still ends as finished work. Once the screen has
  // gone the failure is swallowed without a message.
  const attempt = (failure: string, work: () => Promise<unknown>) =>
    run(() => work().catch(() => isGone.current || notify.error(failure)));

  // unwrap throws when the action was rejected, so an undo is offered only for what was really
  // dismissed. The new ids replace the earlier ones, which can then no longer be undone from here.
  async function dismissWithUndo(entries: NotificationHistoryEntry[]) {
    const ids = entries.map(({ id }) => id);
    await dispatch(dismissMany(ids)).unwrap();
    setUndoable(ids);
  }

  return {
    busy,
    undoable,
    closeUndo,
    open: (entry: NotificationHistoryEntry) =>
      attempt("Could not open notification. Please try again.", async () => {
        // Without a connection it stops here: the entry stays unread and no screen opens.
        if (!(await checkOnline())) return notify.warning(serverAwayMessage);
        await dispatch(markRead([entry.id])).unwrap();
        // The screen may have gone while the entry was being marked, so this is checked after the
        // wait.
        if (!isGone.current) openDestination(notificationRoute(entry, flavor));
      }),
    dismiss: (entry: NotificationHistoryEntry) =>
      attempt("Could not dismiss notification. Please try again.", () => dismissWithUndo([entry])),
    async clearAll(entries: NotificationHistoryEntry[]) {
      // The question is asked before attempt, so the busy state doesn't begin until the user has
      // agreed.
      if (!(await confirmClearAll(entries.length))) return;
      await attempt("Could not clear notifications. Please try again.", () => dismissWithUndo(entries));
    },
    // The undo offer closes after the restore has succeeded. If it fails, the offer stays until
    // its timer runs out.
    undo: (ids: string[]) =>
      attempt("Could not restore notification. Please try again.", () =>
        dispatch(restoreMany(ids)).unwrap().then(closeUndo),
      ),
  };
}

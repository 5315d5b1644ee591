/*
 * Holds the signed-in account's notification history and the actions that change it. Loading
 * merges the back end's changes into what is already held, and the unread count is derived from
 * the result. The actions send ids to the back end and leave the entries here untouched, so a
 * change becomes visible through a reload.
 */
import { createSelector } from "@reduxjs/toolkit";
import {
  mergeNotificationChanges,
  type NotificationHistoryCursor,
  type NotificationHistoryEntry,
} from "#shared/notifications/history.ts";
import type { NotificationAccount } from "#shared/notifications/notification.ts";
import { bridge } from "#ui/core/bridge.ts";
import { selectIsInBusiness, selectTenantId, selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { type QuerySlice, querySlice } from "#ui/core/store/querySlice.ts";
import type { RootState } from "#ui/core/store/store.ts";

interface History {
  /** Newest first, without the dismissed ones. */
  entries: NotificationHistoryEntry[];
  /**
   * Marks how far the held entries reach. It must be replaced together with them, or the next
   * request would skip or repeat changes.
   */
  cursor: NotificationHistoryCursor;
}

/**
 * Null unless the user is in a business and both ids are there. The selector is memoized, so the
 * object stays the same while its inputs do, which matters to the effects that depend on it.
 */
export const selectAccount = createSelector(
  [selectIsInBusiness, selectTenantId, selectUserId],
  (isInBusiness, tenant_id, user_id): NotificationAccount | null =>
    isInBusiness && tenant_id && user_id ? { tenant_id, user_id } : null,
);

/** After its first load it asks only for what has changed. */
export const notificationHistory: QuerySlice<History, NotificationAccount> = querySlice(
  "notificationHistory",
  "notificationHistory/reload",
  async (account: NotificationAccount, { getState }): Promise<History> => {
    // Nothing is held on the first load, so the request goes out without a cursor and its answer
    // is merged into an empty list.
    const held = notificationHistory.select(getState()).data;
    const changes = await bridge.notificationHistory.getChanges({ ...account, cursor: held?.cursor });
    return { entries: mergeNotificationChanges(held?.entries ?? [], changes), cursor: changes.cursor };
  },
  { watches: [], cached: true },
);

/**
 * Gives 0 until the history has loaded.
 */
export const selectUnreadCount = createSelector(
  [(state: RootState) => notificationHistory.select(state).data?.entries],
  (entries) => entries?.filter((entry) => !entry.read_at).length ?? 0,
);

/** The back end announces the change, and the history then reloads. */
const historyAction = (name: "markRead" | "dismiss" | "restore", logAs?: string) =>
  asyncAction(
    `notificationHistory/${name}`,
    async (ids: string[], { getState }) => {
      // The account is read when the action runs, not when the screen was drawn. Without one the
      // action fails before anything is sent.
      const account = selectAccount(getState());
      if (!account) throw new Error("Notification account is no longer active");
      await bridge.notificationHistory[name]({ ...account, ids });
    },
    { logAs },
  );

export const markRead = historyAction("markRead", "Could not mark notification read");
export const dismissMany = historyAction("dismiss");
export const restoreMany = historyAction("restore");

/*
 * Connects the back end's notification events to the store and the screen. One effect refreshes
 * the history when it changes, and the other shows toasts and follows clicks on notifications.
 * Both listen for one account, drop events that belong to another, and stop when the account
 * changes or is gone.
 */
import { useEffect, useEffectEvent } from "react";
import { getNotificationDestination } from "#shared/notifications/destinations.ts";
import {
  accountOf,
  historyTypeOf,
  matchesNotificationScope,
  type NotificationAccount,
} from "#shared/notifications/notification.ts";
import { bridge } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { showRealtimeToast } from "./realtimeToast.tsx";
import { markRead, notificationHistory, selectAccount } from "./store.ts";
import { useOpenDestination } from "./useOpenDestination.ts";

function useHistoryKeptCurrent(account: NotificationAccount | null): void {
  // Without an account the query is skipped, and the effect below subscribes to nothing.
  const { refresh } = useQuery(notificationHistory, account ?? skip);
  useEffect(() => {
    if (!account) return;
    // What onChanged returns is handed to React as the cleanup, so a change of account ends the
    // old subscription before the new one starts.
    return bridge.notificationHistory.onChanged((changed) => matchesNotificationScope(changed, account) && refresh());
  }, [account, refresh]);
}

function useRealtimeToasts(account: NotificationAccount | null): void {
  const dispatch = useAppDispatch();
  // An effect event sees the latest navigation and access rights without being a dependency. As a
  // dependency it could rerun the effect, whose cleanup takes down the toasts on display.
  const openDestination = useEffectEvent(useOpenDestination());

  useEffect(() => {
    if (!account) return;
    // The ids of the toasts this effect has opened and that have not closed since.
    const shown = new Set<string>();
    const stopListening = bridge.syncStatus.onStatus((event) => {
      if (!("notification" in event) || !matchesNotificationScope(accountOf(event.notification), account)) return;
      const { notification } = event;
      const type = historyTypeOf(notification);
      const destination = getNotificationDestination(notification);
      // A notification without a known type or a destination is dropped, since a toast needs both.
      if (!type || !destination) return;
      // A click on a notification already announced elsewhere goes straight to its screen, with no
      // toast.
      if (event.status === "business-notification-click") return openDestination(destination);

      const eventId = String(notification.event_id);
      // Made from the destination and the event, so the same event arriving twice yields the same
      // id.
      const id = `${destination.status}-${eventId}`;
      shown.add(id);
      showRealtimeToast({
        id,
        type,
        notification,
        onClose: () => shown.delete(id),
        onOpen() {
          // Not awaited: the screen opens at once, whether or not marking the entry succeeds.
          void dispatch(markRead([eventId]));
          openDestination(destination);
        },
      });
    });
    // Listening stops first, so no toast can be added while the open ones are dismissed. This also
    // runs when the app locks, because the account passed in then becomes null.
    return () => {
      stopListening();
      for (const id of shown) notify.dismiss(id);
    };
  }, [account, dispatch]);
}

/** Keeps the signed-in account's history and unread count current, and announces what arrives. */
export function useNotifications(): void {
  const account = useAppSelector(selectAccount);
  const isLocked = useAppSelector((state) => state.sharedSlice.isLocked);
  // Gets the account even while locked, so the unread count is up to date after unlocking.
  useHistoryKeptCurrent(account);
  // The lock screen shows nothing of the business.
  useRealtimeToasts(isLocked ? null : account);
}

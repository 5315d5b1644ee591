/*
 * Takes a business notification from the backend's event to the user. `handle` drops what is
 * incomplete, meant for another account or already seen, and `deliver` saves the rest to the
 * history before choosing between the page and a desktop notice. The account can change during any
 * wait, so the steps that show something ask `isStillWanted` first. Each delivery keeps the abort
 * signal of the generation it began in, and `clear` ends that generation when synchronisation
 * stops. Failures along the way become warnings, and a desktop notice that fails falls back to the
 * page.
 */
import { setMaxListeners } from "node:events";
import { errorMessage } from "#shared/errors.ts";
import { getBusinessNotificationContent } from "#shared/notifications/content.ts";
import { getNotificationDestination, type NotificationDestination } from "#shared/notifications/destinations.ts";
import {
  accountOf,
  type BusinessNotification,
  detailsOf,
  type HistoryType,
  historyTypeOf,
} from "#shared/notifications/notification.ts";
import { parseRecord } from "#shared/values/json.ts";
import type { BackendCore } from "../core.ts";
import { readAppConfig } from "../db/appConfig.ts";
import { signInHeaders } from "../session/serverClient.ts";
import { createNotificationHistoryStore, type NotificationHistoryStore } from "./historyStore.ts";
import { isSignedInAccount } from "./signedInAccount.ts";

const KEPT_SEEN_KEYS = 1000;
const LEAVE_REQUEST_TIMEOUT_MS = 5000;
const source = "notification";

/** One notification on its way to the user. */
interface Delivery {
  backend: BackendCore;
  history: NotificationHistoryStore;
  notification: BusinessNotification;
  type: HistoryType;
  destination: NotificationDestination;
  /** Aborted when synchronisation stops: at a sign-out, a change of business, an update or the end. */
  signal: AbortSignal;
}

/** Asked again after every wait, so that nothing of one account shows under the next. */
async function isStillWanted({ backend, notification, signal }: Delivery): Promise<boolean> {
  // The signal is read after the wait, so a stop that happens during the account check still
  // counts.
  return (await isSignedInAccount(backend, accountOf(notification))) && !signal.aborted;
}

/**
 * Made for `.catch`: it logs the error and yields undefined, so the awaiting code goes on as if
 * there were no result.
 */
const warnAs =
  ({ backend }: Delivery, lead: string) =>
  (error: unknown): undefined =>
    void backend.logger.warn(`[notification] ${lead}: ${errorMessage(error) || "unknown error"}`);

async function sendInAppNotice(delivery: Delivery): Promise<void> {
  const { backend, notification, destination } = delivery;
  if (await isStillWanted(delivery))
    backend.shell.send("sync-status", { source, status: destination.status, notification });
}

async function loadLeaveRequest({ backend, notification, type }: Delivery) {
  // Only a leave notification with an id and without its own `leave_from` is worth a request.
  if (type !== "leave" || !notification.id || detailsOf(notification).leave_from) return undefined;
  const db = await backend.tenants.getKnexForCurrentTenant();
  const config = db && (await readAppConfig(backend, db));
  if (!config) return undefined;
  const answer = await backend.server.axiosRequest({
    method: "GET",
    url: `tenant-users/get-leave-request/${encodeURIComponent(String(notification.id))}`,
    headers: signInHeaders(config),
    timeout: LEAVE_REQUEST_TIMEOUT_MS,
  });
  return parseRecord(parseRecord(answer)?.data);
}

async function openFromDesktop(delivery: Delivery): Promise<void> {
  const { backend, history, notification, destination } = delivery;
  if (!(await isStillWanted(delivery))) return;
  backend.shell.activate();
  // The click still opens the screen if this update fails. The account is checked again below
  // because the update may wait for other history operations.
  await history
    .update(accountOf(notification), [notification.event_id], "read")
    .catch(warnAs(delivery, "Could not mark history read"));
  if (!(await isStillWanted(delivery))) return;
  const { route, navigationState } = destination;
  backend.shell.send("sync-status", {
    source,
    status: "business-notification-click",
    notification,
    route,
    navigationState,
  });
}

async function showDesktopNotice(delivery: Delivery): Promise<void> {
  const { backend, notification, type, signal } = delivery;
  // If loading fails, the notice is still shown, with content made without the leave request.
  const leaveRequest = await loadLeaveRequest(delivery).catch(warnAs(delivery, "Could not load leave dates"));
  if (!(await isStillWanted(delivery))) return;
  backend.shell.notify({
    ...getBusinessNotificationContent(type, notification, leaveRequest),
    signal,
    onClick: () => openFromDesktop(delivery).catch(warnAs(delivery, "Could not open notification")),
    // The failure is reported through this callback and not awaited by `handle`, so the fallback
    // needs a catch of its own.
    onFailure(error) {
      warnAs(delivery, "Native notification failed")(error);
      sendInAppNotice(delivery).catch(warnAs(delivery, "Fallback failed"));
    },
  });
}

async function deliver(delivery: Delivery): Promise<void> {
  const { backend, history, notification } = delivery;
  // Awaited before anything is shown, so that a click finds the entry it is to mark as read.
  await history.capture(notification).catch(warnAs(delivery, "Could not save history"));
  // A page has the focus only while its window is shown and in front. Without a page, the history is all there is.
  const hasFocus = await backend.shell.runInPage("document.hasFocus()").catch(() => null);
  if (hasFocus === null) return;
  if (hasFocus) return sendInAppNotice(delivery);
  // Catches what is thrown while the notice is being made; a failure reported later goes through
  // `onFailure`.
  await showDesktopNotice(delivery).catch((error: unknown) => {
    warnAs(delivery, "Could not show native notification")(error);
    return sendInAppNotice(delivery);
  });
}

/** Every open desktop notice listens to its signal, however many they are. */
function newGeneration(): AbortController {
  const generation = new AbortController();
  setMaxListeners(0, generation.signal);
  return generation;
}

export type BusinessNotifications = ReturnType<typeof createBusinessNotifications>;

/** Saves what the user's real-time channel delivers, and tells the user once: in the page, or else on the desktop. */
export function createBusinessNotifications(backend: BackendCore) {
  const history = createNotificationHistoryStore(backend.shell.dataDir, (account) =>
    backend.shell.send("notification-history:changed", account),
  );
  const seen = new Set<string>();
  let generation = newGeneration();

  // A set keeps its order of insertion, so its first key is the oldest. Adding the 1001st key
  // removes the first; with an empty set, the first key is the new one itself and nothing is
  // removed.
  function isFirstSight({ tenant_id, target_user_id, event_id }: BusinessNotification): boolean {
    const key = [tenant_id, target_user_id, event_id].join(":");
    if (seen.has(key)) return false;
    const [oldest = key] = seen.add(key);
    if (seen.size > KEPT_SEEN_KEYS) seen.delete(oldest);
    return true;
  }

  /** Never fails. */
  async function handle(notification: BusinessNotification): Promise<void> {
    const type = historyTypeOf(notification);
    const destination = getNotificationDestination(notification);
    if (!notification.event_id || !type || !destination) return;
    // The signal is fixed here, before the first wait. Read later, it could belong to the
    // generation after a sign-out.
    const delivery = { backend, history, notification, type, destination, signal: generation.signal };
    // The account check comes first, so that an unwanted notification does not use up its key.
    // `isFirstSight` tests and adds without waiting, so of two copies handled at once only one
    // passes.
    if (!(await isStillWanted(delivery)) || !isFirstSight(notification)) return;
    await deliver(delivery).catch(warnAs(delivery, "Fallback failed"));
  }

  function clear(): void {
    // Aborting has to come before the replacement, or the new generation would be dead and the old
    // deliveries still alive.
    generation.abort();
    generation = newGeneration();
    seen.clear();
  }

  backend.events.on("businessNotification", handle).on("syncStopped", clear);
  return { history, handle };
}

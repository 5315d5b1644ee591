/*
 * Turns the back end's messages, the socket's events and a clock schedule into messages that ask
 * the back end for runs and settings. Setting up the socket is a loop through both processes: the
 * settings are requested, the answer reaches `connectSocket`, and a failure waits in `setupRetry`
 * before the settings are requested again. `isChannelWanted` decides whether a failure may
 * continue that loop. Runs do not depend on it, so they go on when the channel is given up.
 */
import { Cron } from "croner";
import { errorMessage } from "#shared/errors.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import type { Logger } from "../../logging/logger.ts";
import { isInvalidSessionError } from "../../session/serverClient.ts";
import type { SocketConfig } from "../realtime/socketSettings.ts";
import { initSocket, type SocketListeners } from "../realtime/syncSocket.ts";
import { createBackoff } from "./backoff.ts";
import type { FromWorker, ToWorker } from "./messages.ts";

const SOCKET_SETUP_RETRY_BASE_MS = 120_000;
const SOCKET_SETUP_RETRY_MAX_MS = 900_000;

/** Wakes the back end on a schedule and on the server's hints, and keeps the real-time channel up. */
export function startWorker(send: (message: FromWorker) => void, logger: Omit<Logger, "add">) {
  const setupRetry = createBackoff(SOCKET_SETUP_RETRY_BASE_MS, SOCKET_SETUP_RETRY_MAX_MS);
  let isChannelWanted = true;
  // Stays set after a disconnect, so the same function may be called again, as when the worker
  // stops after a refused subscription.
  let disconnectSocket: (() => void) | undefined;

  const requestSettings = () => send({ type: "socket-config-request" });
  const requestRun = (trigger: string, notification?: TenantNotification) =>
    send({ type: "reconciliation-request", trigger, notification });

  function scheduleSocketSetupRetry(reason: string) {
    // Null means that a retry is waiting already, so failures in quick succession lead to one
    // wait, one warning and one message.
    const seconds = isChannelWanted && setupRetry.schedule(requestSettings);
    if (!seconds) return;
    logger.warn(`[syncSocket] Retrying setup in ${seconds}s (${reason})`);
    send({ type: "socket-connecting", reason });
  }

  const listeners: SocketListeners = {
    onTenantEvent(notification) {
      if (notification.type.startsWith("auth.")) send({ type: "socket-auth-notification", trigger: notification.type });
      else requestRun("socket-hint", notification);
    },
    onUserEvent: (notification) => send({ type: "socket-business-notification", notification }),
    onSubscribed() {
      // Only a completed subscription shows that the set-up works, so here the next failure is
      // back to a wait of 120 s.
      setupRetry.reset();
      send({ type: "socket-ready" });
      // Hints until now were missed. That holds at the start too: its pull may have passed a record that changed since.
      requestRun("socket-hint");
      logger.info("[syncSocket] recovery pull triggered after re-subscription completed");
    },
    onDisconnected: () => send({ type: "socket-connecting", reason: "transport reconnecting" }),
    onSubscriptionError(error) {
      // No retry is scheduled for an invalid session. The channel stays wanted until the back end
      // answers with `sync-session-invalid`.
      if (isInvalidSessionError(error)) return send({ type: "socket-session-invalid" });
      disconnectSocket?.();
      // The server may have lost the business's file, which only a run tells the user.
      requestRun("socket-refused");
      scheduleSocketSetupRetry("private channel authorization failed");
    },
  };

  function connectSocket(config: SocketConfig | undefined) {
    // The old socket goes first, even when no settings came, so that two sockets do not feed the
    // same listeners.
    disconnectSocket?.();
    if (!config) return scheduleSocketSetupRetry("socket configuration unavailable");
    // Settings revive a channel that was given up. The pending retry is cancelled, as it would
    // request them once more, but the delay stays grown because the connection may still fail.
    isChannelWanted = true;
    setupRetry.cancel();
    try {
      disconnectSocket = initSocket(config, logger, listeners);
    } catch (error) {
      logger.error(`[syncSocket] Could not create Pusher client: ${errorMessage(error)}`);
      scheduleSocketSetupRetry("Pusher setup failed");
    }
  }

  function standDown() {
    // Cleared before the disconnect, so that a failure reported from here on schedules nothing.
    isChannelWanted = false;
    setupRetry.reset();
    disconnectSocket?.();
  }

  function onNetworkBack() {
    requestRun("network-reconnect");
    if (!isChannelWanted) return;
    // Cancelled and not reset: the request goes out at once, but if it fails too, the next wait is
    // still the longer one.
    setupRetry.cancel();
    requestSettings();
  }

  requestRun("startup");
  requestSettings();
  // Fires on the clock's five-minute marks and not five minutes after the start: a worker started
  // at 10:01 asks at 10:05.
  const schedule = new Cron("*/5 * * * *", () => requestRun("five-minute"));

  return {
    receive(message: ToWorker) {
      if (message.type === "socket-config-updated") connectSocket(message.config);
      else if (message.type === "sync-session-invalid") standDown();
      else if (message.type === "sync-lifecycle-active") requestRun(message.trigger || "foreground");
      else if (message.online) onNetworkBack();
    },
    stop() {
      schedule.stop();
      standDown();
    },
  };
}

/*
 * Keeps a Pusher client connected and turns its raw events into calls on the listeners. Events of
 * the business's channel are matched against the known types, parsed and filtered before they
 * reach onTenantEvent; those of the user's channel only have to parse. Lost connections and the
 * results of subscribing to the business's channel are reported too, so the caller learns when
 * events may have been missed. One flag, isOpen, guards the handlers: once the returned function
 * has cleared it, nothing more is reported.
 */
import Pusher from "pusher-js";
import type { BusinessNotification } from "#shared/notifications/notification.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import type { Logger } from "../../logging/logger.ts";
import { signInHeaders, statusOf } from "../../session/serverClient.ts";
import { trustSystemCertificates } from "../../system/certificates.ts";
import { isSameId, NOTIFICATION_TYPES, parseBusinessNotification, parseNotification } from "./notifications.ts";
import type { SocketConfig } from "./socketSettings.ts";

export interface SocketListeners {
  onTenantEvent(notification: TenantNotification): void;
  onUserEvent(notification: BusinessNotification): void;
  onSubscribed(): void;
  onDisconnected(): void;
  onSubscriptionError(error: unknown): void;
}

/** How long one attempt to connect may take, and so how soon a server that is back is noticed. */
const CONNECT_ATTEMPT_MS = 5000;

/** How long a ping may go unanswered: a computer's sleep often leaves a connection that is dead. */
const PONG_LIMIT_MS = 10_000;

/**
 * The wait before the user's channel is tried again, when the failure was no refusal by the
 * server.
 */
const USER_CHANNEL_RETRY_MS = 60_000;

/** The message of the error within. What is wrapped around it may hold the socket, which is no JSON. */
function describe(event: unknown): string {
  // Object() turns null or undefined into an empty object, so that the destructuring cannot throw.
  // For { error: { data: { message: "Timed out" } } } the calls go down through error and data and
  // return Timed out.
  const { error, data, message } = Object(event);
  return error || data ? describe(error || data) : message || JSON.stringify(event);
}

function createClient(config: SocketConfig): Pusher {
  trustSystemCertificates(config.authEndpoint);
  // pusher-js demands a cluster, but wsHost decides which host is called. Naming the transports
  // rules out its HTTP fallbacks.
  return new Pusher(config.key, {
    cluster: "mt1",
    wsHost: config.host,
    wsPort: config.port,
    wssPort: config.port,
    forceTLS: config.isEncrypted,
    enabledTransports: config.isEncrypted ? ["ws", "wss"] : ["ws"],
    enableStats: false,
    unavailableTimeout: CONNECT_ATTEMPT_MS,
    pongTimeout: PONG_LIMIT_MS,
    channelAuthorization: { transport: "ajax", endpoint: config.authEndpoint, headers: signInHeaders(config) },
  });
}

/** Joins the business's channel and the user's. The client reconnects by itself until the returned function is called. */
export function initSocket(config: SocketConfig, logger: Omit<Logger, "add">, listeners: SocketListeners): () => void {
  const client = createClient(config);
  const { connection } = client;
  const channelName = `private-tenant.${config.tenant_id}`;
  let isOpen = true;

  function whileOpen<Args extends unknown[]>(handler: (...args: Args) => void) {
    return (...args: Args) => isOpen && handler(...args);
  }

  function onStateChange({ previous, current }: { previous: string; current: string }) {
    if (current === "connected") logger.info("[syncSocket] Pusher transport connected");
    if (previous !== "connected") return;
    logger.warn("[syncSocket] Pusher transport disconnected; the client reconnects by itself");
    listeners.onDisconnected();
  }

  /** Left alone, the client would wait 15, 30 and then 60 seconds between its attempts. */
  function onUnavailable() {
    // Both calls change the state, but not from connected, so onStateChange reports no second
    // loss.
    client.disconnect();
    client.connect();
  }

  function onTenantEvent(eventName: string, data: unknown) {
    if (eventName === "pusher:subscription_succeeded") {
      // This comes after a reconnect as well, since the client then subscribes to its channels
      // again.
      logger.info(`[syncSocket] Subscribed to ${channelName} — ready to receive events`);
      listeners.onSubscribed();
    } else if (eventName === "pusher:subscription_error") {
      logger.error(`[syncSocket] Channel subscription failed: ${describe(data)}`);
      listeners.onSubscriptionError(data);
    } else if (NOTIFICATION_TYPES.includes(eventName)) {
      onNotification(eventName, parseNotification(data, config.tenant_id, eventName));
    }
  }

  function onNotification(eventName: string, notification: TenantNotification | null) {
    if (!notification) return logger.warn(`[syncSocket] Ignoring invalid notification event: ${eventName}`);
    const { type, resources, ids, target_terminal } = notification;
    // A sign-out order reaches every terminal of the business.
    if (type.startsWith("auth.") && !isSameId(target_terminal, config.terminal_id)) return;
    const idHint = type.startsWith("import.") ? "" : ` ids=${ids.join() || "none"}`;
    logger.info(`[syncSocket] ${type} received — resources=${resources.join() || "all"}${idHint}`);
    listeners.onTenantEvent(notification);
  }

  // For a name it already knows, subscribe returns the existing channel object, so a retry keeps
  // the handler bound below.
  const joinUserChannel = () => client.subscribe(`${channelName}.user.${config.userId}`);

  function onUserEvent(eventName: string, data: unknown) {
    if (eventName === "pusher:subscription_error") {
      logger.warn("[syncSocket] User notification channel authorization failed; check API version and session.");
      const status = statusOf(data) ?? 0;
      // A 403 starts no timer, since the server has given its answer; a 503, or a failure without
      // a status (0), is tried again after a minute.
      const isRefused = status >= 400 && status < 500;
      if (!isRefused) setTimeout(whileOpen(joinUserChannel), USER_CHANNEL_RETRY_MS);
    }
    const notification = parseBusinessNotification(data, config);
    if (notification) listeners.onUserEvent(notification);
  }

  const onError = (error: unknown) => logger.error(`[syncSocket] Pusher error: ${describe(error)}`);
  connection.bind("state_change", whileOpen(onStateChange));
  connection.bind("unavailable", whileOpen(onUnavailable));
  connection.bind("error", whileOpen(onError));
  client.subscribe(channelName).bind_global(whileOpen(onTenantEvent));
  if (config.userId) joinUserChannel().bind_global(whileOpen(onUserEvent));

  return function disconnectSocket() {
    // The flag goes first: disconnect() moves the state away from connected, which would otherwise
    // be reported as a loss. A retry timer that is still waiting then fires without effect.
    isOpen = false;
    client.disconnect();
  };
}

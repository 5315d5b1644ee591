/*
 * Names the messages that the worker process and the back end exchange, one union for each
 * direction, told apart by `type`.
 */
import type { BusinessNotification } from "#shared/notifications/notification.ts";
import type { TenantNotification } from "#shared/notifications/tenantNotification.ts";
import type { SocketConfig } from "../realtime/socketSettings.ts";

export type FromWorker =
  | { type: "reconciliation-request"; trigger: string; notification?: TenantNotification }
  | { type: "socket-config-request" | "socket-ready" | "socket-session-invalid" }
  | { type: "socket-connecting"; reason: string }
  | { type: "socket-auth-notification"; trigger: string }
  | { type: "socket-business-notification"; notification: BusinessNotification };

/**
 * An update without `config` is an answer too: there are no settings now, and the worker schedules
 * another request for them.
 */
export type ToWorker =
  | { type: "sync-network-status-changed"; online: boolean }
  | { type: "sync-lifecycle-active"; trigger?: string }
  | { type: "sync-session-invalid" }
  | { type: "socket-config-updated"; config?: SocketConfig };

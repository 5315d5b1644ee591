import type { ImportStatusSummary } from "../imports/jobs.ts";
import type { NoticeStatus } from "../notifications/destinations.ts";
import type { BusinessNotification, NotificationAccount } from "../notifications/notification.ts";
import type { SyncResourceType } from "../sync/syncResources.ts";

export const STARTING_MESSAGE = "Sync processes starting...";

export interface AppStatus {
  status: "sync-starting" | "sync-connecting" | "sync-ready" | "session-expired" | "shutting-down";
  message: string;
}

/** What a replay of the change queue did: nothing, each row on its own, or a call for a batch upload. */
export interface ReplayResult {
  mode: "none" | "direct" | "batch";
  attempted: number;
  synced: number;
  pending?: number;
}

export type SyncStatus =
  | { status: "started" | "initialPull" }
  /** `changed` names the kinds of record that the work wrote, even if it then failed. */
  | { status: "finished"; changed?: SyncResourceType[] }
  /** The stock pull gives no mode. */
  | { status: "pulled"; mode?: "resource_paged" | "resource_paged_targeted" }
  | { status: "clock-warning"; message: string }
  | { status: "reconciliation_started" | "reconciliation_completed"; trigger: string }
  | { status: "reconciliation_failed"; trigger: string; message: string }
  /** Without `changed`, records of any kind may have changed. */
  | { status: "data-changed"; trigger?: string; recovery?: ReplayResult; changed?: SyncResourceType[] }
  | { status: NoticeStatus; notification: BusinessNotification }
  | {
      status: "business-notification-click";
      notification: BusinessNotification;
      route: string;
      navigationState?: unknown;
    };

export type SyncStatusEvent = SyncStatus & { source: string };

export interface PendingUpdate {
  required: boolean;
  downloaded: boolean;
  version: string | null;
  releaseName: string | null;
  releaseDate: string | null;
}

export interface DownloadProgress {
  percent: number;
  bytesPerSecond: number;
  transferred: number;
  total: number;
}

export interface ImportStatusEvent {
  status: string;
  message: string;
  summary: ImportStatusSummary;
}

export interface ImportNotificationEvent {
  action: "shown" | "click";
  route: string;
  label?: string;
  status?: string;
  counts?: { successCount: number; failedCount: number };
  type?: string;
  resources?: string[];
  source?: string;
  importBatchId?: string;
  queueId?: number;
}

/** What the back end sends to the page unasked: each channel with its payload. */
export interface BridgeEvents {
  "About-event": { isAbout: true; version: string };
  "app-status": AppStatus;
  "network-changed": undefined;
  "sync-status": SyncStatusEvent;
  "show-clear-data-confirmation": undefined;
  "notification-history:changed": NotificationAccount;
  "update-checking": undefined;
  "update-not-available": undefined;
  "update-available": PendingUpdate;
  "update-sync-started": undefined;
  "update-sync-blocked": { pendingCount: number };
  "update-download-started": undefined;
  "update-downloaded": { version: string | null };
  "download-progress": DownloadProgress;
  "update-error": { message: string };
  "import-navigate": { route: string };
  "import-notification": ImportNotificationEvent;
  "import-product-status": ImportStatusEvent;
  "import-party-status": ImportStatusEvent;
  "import-lead-status": ImportStatusEvent;
  "import-voucher-status": ImportStatusEvent;
  "import-membership-status": ImportStatusEvent;
}

export type EventChannel = keyof BridgeEvents;

/** The arguments that follow the channel when an event is sent: its payload, or nothing. */
export type EventPayload<C extends EventChannel> = BridgeEvents[C] extends undefined ? [] : [payload: BridgeEvents[C]];

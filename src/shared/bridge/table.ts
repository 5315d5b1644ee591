/*
 * Maps each method name the page can call, grouped by bridge object, to a small descriptor made by
 * the helpers in members.ts. Nothing is sent or subscribed here: an entry only records its kind,
 * its channel and, for requests and messages, whether an argument is forwarded. The key and the
 * channel are separate names, so `appPackedStatus` reaches `check-package`, and renaming one
 * leaves the other as it was. A `listen` entry and its `unlisten` twin must name the same channel,
 * as `onImportNavigate` and `offImportNavigate` do. Changing a bare helper to its plain form
 * changes `forwardsArgument` from false to true.
 */
import { apiMembers } from "./apiMembers.ts";
import { bareMessage, bareRequest, listen, message, request, subscribe, unlisten } from "./members.ts";

/** Everything the page may ask of the back end. Both hosts build the page's bridge objects from this table. */
export const bridgeTable = {
  api: apiMembers,
  ele: {
    onAboutEvent: subscribe("About-event"),
    getVersion: bareRequest("get-version"),
    getPrinters: bareRequest("get-printers"),
    printThermalReceipt: request("print-thermal-receipt"),
    getAppSystemInfo: bareRequest("get-app-system-info"),
    openExternalLink: request("open-external-link"),
    onAppStatus: subscribe("app-status"),
    getAppStatus: bareRequest("get-app-status"),
    getPastImports: request("get-past-imports"),
    getImportSyncDetails: request("get-import-sync-details"),
    getImportQueueItems: request("get-import-queue-items"),
    downloadImportFile: request("download-import-file"),
    replayPendingImportNotifications: bareRequest("replay-pending-import-notifications"),
    peekImportNavigation: bareRequest("peek-import-navigation"),
    clearImportNavigation: bareRequest("clear-import-navigation"),
    consumeImportNavigation: bareRequest("consume-import-navigation"),
    openImportNotificationRoute: request("open-import-notification-route"),
    onImportNavigate: listen("import-navigate"),
    offImportNavigate: unlisten("import-navigate"),
    onImportNotification: listen("import-notification"),
    offImportNotification: unlisten("import-notification"),
  },
  config: {
    appPackedStatus: request("check-package"),
    getPendingUpdateState: bareRequest("get-pending-update-state"),
    updateApp: bareMessage("update-app"),
    restartApp: bareMessage("restart-app"),
    updateChecking: subscribe("update-checking"),
    updateNotAvailable: subscribe("update-not-available"),
    updateAvailable: subscribe("update-available"),
    updateSyncStarted: subscribe("update-sync-started"),
    updateSyncBlocked: subscribe("update-sync-blocked"),
    updateDownloadStarted: subscribe("update-download-started"),
    updateDownloaded: subscribe("update-downloaded"),
    onDownloadProgress: subscribe("download-progress"),
    onUpdateError: subscribe("update-error"),
    getUnsentChanges: bareRequest("get-unsent-changes"),
    clearAllData: bareRequest("clear-all-data"),
  },
  sync: {
    startProcesses: bareMessage("start-sync-processes"),
    killProcesses: bareMessage("kill-sync-processes"),
    notifyNetworkStatusChanged: message("sync-network-status-changed"),
    notifyLifecycleActive: message("sync-lifecycle-active"),
  },
  syncStatus: {
    onStatus: subscribe("sync-status"),
    getActivityStatus: bareRequest("get-sync-activity-status"),
    getManualLogoutStatus: bareRequest("get-manual-logout-status"),
  },
  log: {
    logToFile: request("log-to-file"),
    readLogFile: request("read-log-file"),
    infoLogFile: request("read-log-info-file"),
    infoFileList: request("read-info-file-list"),
    errorFileList: request("read-error-file-list"),
    reportIssue: request("report-issue"),
  },
  notificationHistory: {
    getCapabilities: request("notification-history:capabilities"),
    list: request("notification-history:list"),
    getChanges: request("notification-history:changes"),
    markRead: request("notification-history:markRead"),
    dismiss: request("notification-history:dismiss"),
    restore: request("notification-history:restore"),
    onChanged: subscribe("notification-history:changed"),
  },
  network: {
    onChanged: subscribe("network-changed"),
    isServerReachable: bareRequest("is-server-reachable"),
  },
};

/** Channels that the bridge script uses itself; the page is not offered them. */
export const internalMembers = {
  onClearDataConfirmation: listen("show-clear-data-confirmation"),
  confirmClearData: bareRequest("confirm-clear-data"),
  dataCleared: bareMessage("data-cleared"),
};

/**
 * Taken from the value, so a new entry appears in the type without a second edit. The helpers
 * return their objects `as const`, which keeps `kind` and `forwardsArgument` literal: `getVersion`
 * is a "request" with `forwardsArgument` false. Event channels are checked against `EventChannel`,
 * but request and message channels are plain strings, so a misspelt one still compiles.
 */
export type BridgeTable = typeof bridgeTable;

/** The one bridge object that holds values instead of members. */
export interface EnvVars {
  /**
   * Optional like the other fields, so an empty object fits this type and a reader must handle
   * undefined.
   */
  apiUrl?: string;
  pageUrl?: string;
  myAccAppUrl?: string;
  /**
   * A plain string, not the `Flavor` union. `toFlavor` in editions.ts accepts it as it is:
   * undefined gives `vestramolin`, an unknown name gives `zentrova`.
   */
  flavor?: string;
}

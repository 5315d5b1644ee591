import type { Knex } from "knex";
import type { DownloadProgress, PendingUpdate } from "#shared/bridge/events.ts";
import { editions } from "#shared/editions.ts";
import { errorMessage } from "#shared/errors.ts";
import { syncResourceTypes } from "#shared/sync/syncResources.ts";
import type { Release } from "#shell/shell.ts";
import type { BackendConfig, BackendCore } from "../core.ts";
import type { ProcessManager } from "../sync/processManager.ts";
import { resourceOf } from "../sync/resources.ts";
import { updateFiles } from "./updateFiles.ts";

/** How long the user is left in peace with an update that could not be had. */
const ASK_AGAIN_MS = 60 * 60_000;
const LONGEST_SILENCE_MS = 60_000;

type Edition = Pick<BackendConfig, "flavor" | "track">;

export function updateChannel({ flavor, track }: Edition): string {
  return editions[flavor].code + (track === "beta" ? "-beta" : "");
}

export function updateFeed(edition: Edition, baseUrl: string, platform: string) {
  const url = `${baseUrl}updates/${edition.track === "beta" ? "beta" : "prod"}/${platform}`;
  return { url, channel: updateChannel(edition) };
}

function formatError(error: unknown): string {
  return error instanceof Error ? (error.stack ?? error.message) : String(error ?? "Unknown error");
}

/** The queued changes that the server has not refused for good. */
async function countUnsent(db: Knex): Promise<number> {
  const unsent = db("sync_queue").count({ rows: "*" });
  for (const type of syncResourceTypes) {
    const records = db(resourceOf(type).model.tableName).select("id");
    const refused = records.whereIn("sync_status", ["errored", "validation_failed"]);
    unsent.whereNot((row) => row.where({ resource_type: type, operation: "add" }).whereIn("resource_id", refused));
  }
  return Number((await unsent.first())?.rows);
}

/** Answers the number of changes that still have to be sent. */
async function flushPendingSyncBeforeUpdate(
  { tenants, logger, server }: BackendCore,
  sync: ProcessManager,
): Promise<number> {
  const db = await tenants.getKnexForCurrentTenant();
  if (!db) {
    logger.info("[updater] No current tenant DB; skipping pending sync check");
    return 0;
  }
  const countQueued = async () => Number((await db("sync_queue").count({ rows: "*" }).first())?.rows);
  const before = await countQueued();
  if (before === 0) {
    logger.info("[updater] Sync queue is empty before update download");
    return 0;
  }
  logger.info(`[updater] Sync queue has ${before} pending item(s); flushing before update download`);
  await sync.killSyncProcesses();
  await sync.pushToServer();
  // A refusal that is not renewed now may be of an earlier version of the record.
  const after = await ((await server.isConnected()) ? countUnsent(db) : countQueued());
  logger.info(`[updater] Sync queue flush complete before update download: before=${before}, after=${after}`);
  return after;
}

export type UpdateManager = ReturnType<typeof createUpdateManager>;

/** Every update is mandatory: it stops synchronisation, and is fetched only when no change is left unsent. */
export function createUpdateManager(backend: BackendCore, sync: ProcessManager) {
  const { shell, logger, config, tenants } = backend;
  const files = updateFiles(backend);
  let activeCheck: Promise<void> | undefined;
  let offered = false;
  let downloading = false;
  let reminder: NodeJS.Timeout | undefined;

  /** The page lets the user put off an update that failed or is blocked, and hears of it again once the feed answers. */
  function askAgainLater(): void {
    clearTimeout(reminder);
    reminder = setTimeout(() => files.readPendingUpdateState() && startUpdate({ isQuiet: true }), ASK_AGAIN_MS).unref();
  }

  function reportFailure(lead: string, error: unknown, fallback: string): void {
    logger.error(`[updater] ${lead}: ${formatError(error)}`);
    askAgainLater();
    shell.send("update-error", { message: (error instanceof Error && error.message) || fallback });
  }

  /** Fails once nothing has been heard of the work for a minute: its server may accept a request and never answer. */
  async function unlessSilent<Result>(work: (onHeard: () => void) => Promise<Result>): Promise<Result> {
    const silence = Promise.withResolvers<never>();
    const timer = setTimeout(() => {
      shell.updater.cancel();
      silence.reject(new Error("The update server does not answer."));
    }, LONGEST_SILENCE_MS);
    try {
      return await Promise.race([silence.promise, work(() => timer.refresh())]);
    } finally {
      clearTimeout(timer);
    }
  }

  async function requireUpdate({ version = null, releaseName = null, releaseDate = null }: Release): Promise<void> {
    const state: PendingUpdate = { required: true, downloaded: false, version, releaseName, releaseDate };
    files.writePendingUpdateState(state);
    try {
      await sync.killSyncProcesses();
    } catch (error) {
      logger.warn(`[updater] Unable to stop background sync after update became mandatory: ${formatError(error)}`);
    }
    logger.info(`[updater] Update available: ${version}`);
    shell.send("update-available", state);
  }

  /** Lets go of an update that can no longer be had, and starts the synchronisation that has waited for it. */
  function forgetUpdate(): void {
    const hasWaited = files.readPendingUpdateState() !== null;
    files.clearPendingUpdateState();
    shell.send("update-not-available");
    if (hasWaited) void sync.spawnSyncProcesses();
  }

  async function check(feed: { url: string; channel: string }, isQuiet: boolean): Promise<void> {
    logger.info("[updater] Checking for update...");
    if (!isQuiet) shell.send("update-checking");
    try {
      const release = await unlessSilent(() => shell.updater.check(feed));
      offered = release !== null;
      if (release) return await requireUpdate(release);
      logger.info("[updater] No update available. Current version is latest.");
      forgetUpdate();
    } catch (error) {
      logger.error(`[updater] Update check failed: ${errorMessage(error)}`);
      if (isQuiet) askAgainLater();
      else reportFailure("Error", error, "Update failed");
    }
  }

  /** Asks the feed once. Calls during a check share it. */
  async function startUpdate({ isQuiet = false } = {}): Promise<void> {
    if (!shell.isPackaged) return;
    if (!config.updateFeedUrl) {
      logger.error(`[updater] Unknown flavor "${config.flavor}"; update check aborted`);
      if (files.readPendingUpdateState()) forgetUpdate();
      return;
    }
    const feed = updateFeed(config, config.updateFeedUrl, backend.processes.platform);
    logger.info(`[updater] Starting update check for channel: ${feed.channel} url: ${feed.url}`);
    activeCheck ??= check(feed, isQuiet).finally(() => {
      activeCheck = undefined;
    });
    await activeCheck;
  }

  function reportProgress({ percent, bytesPerSecond, transferred, total }: DownloadProgress): void {
    logger.info(`[updater] Download speed: ${bytesPerSecond} | ${percent.toFixed(1)}% (${transferred}/${total})`);
    shell.send("download-progress", { percent: Math.floor(percent), bytesPerSecond, transferred, total });
  }

  async function download(): Promise<void> {
    logger.info("[updater] Pending sync queue cleared; starting update download");
    shell.send("update-download-started");
    const release = await unlessSilent((onHeard) =>
      shell.updater.download((progress) => {
        onHeard();
        reportProgress(progress);
      }),
    );
    const state = files.readPendingUpdateState();
    const version = release.version ?? state?.version ?? null;
    files.writePendingUpdateState({ ...state, required: true, downloaded: true, version });
    logger.info(`[updater] Update downloaded: ${version}`);
    shell.send("update-downloaded", { version });
  }

  async function flushAndDownload(): Promise<void> {
    if (downloading) return;
    downloading = true;
    try {
      // An update found by an earlier launch is unknown to the updater until it has seen the feed again.
      if (!offered) await startUpdate();
      if (!offered) return;
      shell.send("update-sync-started");
      const pendingCount = await flushPendingSyncBeforeUpdate(backend, sync);
      if (pendingCount === 0) return await download();
      logger.warn(`[updater] Update download blocked; ${pendingCount} sync queue item(s) still pending`);
      askAgainLater();
      shell.send("update-sync-blocked", { pendingCount });
    } catch (error) {
      // The feed may have withdrawn it. The next attempt asks first.
      offered = false;
      reportFailure("Unable to start update download", error, "Unable to start update download");
    } finally {
      downloading = false;
    }
  }

  async function backUpAndInstall(): Promise<void> {
    try {
      await sync.killSyncProcesses();
      await files.backUpDatabase();
      files.writeMarker();
      logger.info("[updater] Quitting and installing update...");
      await shell.updater.install();
    } catch (error) {
      // Left in place, the marker would make the next launch forget the update.
      files.clearMarker();
      reportFailure("Unable to install update", error, "Unable to install update");
    }
  }

  async function maybeRunPostUpdateMigration(): Promise<void> {
    if (!files.hasMarker()) return;
    // Before anything else, or a page that loads meanwhile is offered it again.
    files.clearPendingUpdateState();
    try {
      // Opening a database applies its pending migrations; after a failure the next use tries again.
      if (tenants.hasCurrentTenantDb()) await tenants.getKnexForCurrentTenant();
    } catch (error) {
      logger.error("Migration error after update:", error);
    }
    files.clearMarker();
  }

  return {
    startUpdate,
    flushAndDownload,
    backUpAndInstall,
    maybeRunPostUpdateMigration,
    readPendingUpdateState: files.readPendingUpdateState,
    hasPendingMandatoryUpdate: () => files.readPendingUpdateState()?.required === true,
    isInstalling: files.hasMarker,
  };
}

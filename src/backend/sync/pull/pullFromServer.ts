/*
 * Runs one pull from the server and turns its outcome into a word for the caller. After the clock
 * check and the queue repair, the feeds are read one after another in the order of `feeds`, and
 * the first failure ends the pull. Requested names narrow the feeds; a pull without names also
 * aligns the local ids and marks the initial sync as completed. The set `changed` fills while
 * feeds are stored and is reported at the end, whether or not the pull succeeded.
 */
import { errorMessage } from "#shared/errors.ts";
import { BOOKS_LOST, WENT_BACK } from "#shared/sync/booksMark.ts";
import type { SyncResourceType } from "#shared/sync/syncResources.ts";
import { withoutScatteredIndexes } from "../../db/scatteredIndexes.ts";
import { isAuthorizationError, refusalTypeOf } from "../../session/serverClient.ts";
import { repairSyncQueue } from "../push/queueRepair.ts";
import { warnUserOnce } from "../recovery/warnings.ts";
import { createSyncContext, errorTrace, type SyncLink, urlSuffix } from "../syncLink.ts";
import { checkSystemTimeOnce } from "./clockCheck.ts";
import { deletionFeed, type Feed, feeds, syncResource } from "./syncResource.ts";

const RESOURCE_ALIASES: Record<string, string> = {
  training_plan: "trainingPlans",
  training_plans: "trainingPlans",
  deleted_resources: "deletedResources",
};

/** The named feeds and the deletions, in pull order; undefined when no name is known. */
function selectFeeds(names: string[]): Feed[] | undefined {
  // A name without an alias passes unchanged: `training_plan` becomes `trainingPlans`, while
  // `payment` stays `payment`.
  const types = new Set(names.map((name) => RESOURCE_ALIASES[name] ?? name));
  // Undefined makes the caller read all feeds; an empty list of names ends here too.
  if (!feeds.some(({ type }) => types.has(type))) return undefined;
  // Filtering `feeds` instead of mapping the names keeps the pull order and reads a type only once
  // when it is named twice.
  return feeds.filter((feed) => types.has(feed.type) || feed === deletionFeed);
}

/** New ids must lie above every id that the server holds, so records can be created only after a full pull. */
async function openRecordCreation({ backend, db, config }: SyncLink): Promise<void> {
  // The alignment comes first: if it fails, the flag below stays unset and the next pull still
  // counts as initial.
  await backend.ids.alignV2ResourceWatermark(db);
  if (!config.initial_sync_completed) await db("app_config").where("id", 1).update({ initial_sync_completed: true });
}

export interface PullOptions {
  /** Makes the pull a targeted one. */
  resources?: string[];
  includeOriginTerminal?: boolean;
}

/** One pull. Never throws; `refused` means that the server no longer accepts the sign-in. */
export async function pullFromServer(
  link: SyncLink,
  { resources: names = [], includeOriginTerminal = false }: PullOptions = {},
): Promise<"completed" | "failed" | "refused" | "went-back"> {
  const { logger, sendStatus } = link;
  const log = createSyncContext(link, "pull");
  const changed = new Set<SyncResourceType>();
  logger.info("Starting pull process...");
  sendStatus({ status: "started" });
  try {
    await checkSystemTimeOnce(link);
    const isTargeted = names.length > 0;
    log(
      "info",
      "pull.started",
      isTargeted ? { mode: "resource_paged_targeted", resources: names } : { mode: "resource_paged" },
    );
    await repairSyncQueue(link);
    log("info", "recovery.queue_repaired");

    const selected = selectFeeds(names);
    const pullFeeds = async () => {
      for (const feed of selected ?? feeds) await syncResource(link, feed, { includeOriginTerminal, changed });
    };
    await (link.config.initial_sync_completed ? pullFeeds() : withoutScatteredIndexes(link.db, pullFeeds));
    const mode = selected ? "resource_paged_targeted" : "resource_paged";
    log("info", "pull.completed", { mode });
    // Decided by the names given, not by `selected`: unknown names alone read every feed, yet do
    // not open record creation.
    if (!isTargeted) {
      await openRecordCreation(link);
      log("info", "bootstrap.v2_watermark_aligned");
    }
    sendStatus({ status: "pulled", mode });
    logger.info(
      selected
        ? `Notified resources pulled through paginated resource endpoints: ${names.join(", ")}`
        : "All resources pulled through paginated resource endpoints.",
    );
    return "completed";
  } catch (error) {
    log("error", "pull.failed", { error: errorTrace(error) });
    logger.error(`[pull] Pull Items Error: ${errorTrace(error)}${urlSuffix(error)}`);
    // Tested before the others, so this refusal neither warns the user nor counts as a refused
    // sign-in.
    if (refusalTypeOf(error) === WENT_BACK) return "went-back";
    if (refusalTypeOf(error) === BOOKS_LOST) warnUserOnce(link, errorMessage(error));
    return isAuthorizationError(error) ? "refused" : "failed";
  } finally {
    // Pages are committed one by one, so types stored before a failure must be reported as well.
    sendStatus({ status: "finished", changed: [...changed] });
  }
}

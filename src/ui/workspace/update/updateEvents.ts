/*
 * Carries updater events from the bridge into the config slice and into notices on the screen.
 * Starting it asks once for an update that is already pending and subscribes to the events; the
 * handlers change the offer or the stage, raise a notice, or both. The caller has to keep the
 * returned function, which ends the subscriptions.
 */
import { bridge, logError } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import type { AppThunk } from "#ui/core/store/store.ts";
import { translate } from "#ui/i18n/index.ts";
import { stageReached, type UpdateStage, updateAvailable, updateWithdrawn } from "./configSlice.ts";

/**
 * The fixed id lets the handlers for no update, a new update and an error remove the checking
 * notice before its ten seconds are over.
 */
const CHECKING_ID = "update-checking";
const position = "top-center";

/** Follows the updater, starting from the update that an earlier run left pending. Returns its stop. */
export const followUpdates = (): AppThunk<() => void> => (dispatch) => {
  const { config } = bridge;
  const reach = (stage: UpdateStage) => dispatch(stageReached(stage));
  const checked = { title: "Checked for updates", position } as const;

  // The answer is handled after the subscriptions below are in place, since a promise callback
  // never runs within the current call. A pending update not marked as required is ignored.
  config.getPendingUpdateState().then(
    (pending) => pending?.required && dispatch(updateAvailable(pending)),
    (error) => logError("Failed to hydrate pending update state", error),
  );
  const stops = [
    config.updateChecking(() => {
      notify.info("Checking for updates...", {
        id: CHECKING_ID,
        title: "Checking for updates",
        duration: 10_000,
        position,
      });
    }),
    config.updateNotAvailable(() => {
      // This resets the whole slice, so the offer, its stage and a put-off go together and an open
      // dialog closes.
      dispatch(updateWithdrawn());
      notify.dismiss(CHECKING_ID);
      notify.success("You're using the latest version.", { ...checked, duration: 2500 });
    }),
    config.updateAvailable((pending) => {
      notify.dismiss(CHECKING_ID);
      dispatch(updateAvailable(pending));
      notify.info("New update available.", { ...checked, duration: 5000 });
    }),
    config.updateSyncStarted(() => {
      reach({ name: "syncing" });
      notify.info("Checking pending sync items before update...", { position });
    }),
    config.updateSyncBlocked(({ pendingCount = 0 }) => {
      reach({ name: "blocked", pendingCount });
      notify.error(`${pendingCount} ${translate("item(s) are still pending in sync queue. Update paused.")}`, {
        position,
      });
    }),
    config.updateDownloadStarted(() => reach({ name: "downloading", downloadProgress: 0 })),
    config.onDownloadProgress(({ percent }) => reach({ name: "downloading", downloadProgress: Math.round(percent) })),
    config.updateDownloaded(() => reach({ name: "downloaded" })),
    config.onUpdateError(({ message }) => {
      const updateError = message || translate("Update failed");
      notify.dismiss(CHECKING_ID);
      reach({ name: "failed", updateError });
      notify.error(updateError, { position });
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
};

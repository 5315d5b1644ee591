/*
 * Wraps the single `autoUpdater` of electron-updater in separate steps for checking, downloading
 * and installing. Nothing is downloaded or installed on its own, so the caller decides when each
 * step follows. `download` and `cancel` share the current token.
 */
import electronUpdater from "electron-updater";
import type { Updater } from "../shell.ts";

export function createUpdater(): Updater {
  const { autoUpdater, CancellationToken } = electronUpdater;
  let downloading = new CancellationToken();
  autoUpdater.autoDownload = false;
  // An installation at an ordinary quit would skip the backup.
  autoUpdater.autoInstallOnAppQuit = false;
  autoUpdater.allowPrerelease = true;

  return {
    async check({ url, channel }) {
      autoUpdater.setFeedURL({ provider: "generic", url, channel });
      autoUpdater.channel = channel;
      // Setting the channel switches this on.
      autoUpdater.allowDowngrade = false;
      const result = await autoUpdater.checkForUpdates();
      return result?.isUpdateAvailable ? result.updateInfo : null;
    },
    async download(onProgress) {
      let version: string | undefined;
      const onDownloaded = (release: { version: string }) => {
        version = release.version;
      };
      autoUpdater.on("download-progress", onProgress).on("update-downloaded", onDownloaded);
      try {
        // A cancelled token stays cancelled, so each download needs a fresh one.
        downloading = new CancellationToken();
        await autoUpdater.downloadUpdate(downloading);
        return { version };
      } finally {
        // The updater outlives the download, so listeners left behind would report again during
        // the next one.
        autoUpdater.off("download-progress", onProgress).off("update-downloaded", onDownloaded);
      }
    },
    cancel() {
      downloading.cancel();
      // A check cannot be cancelled, but the next one would be given its answer.
      Object.assign(autoUpdater, { checkForUpdatesPromise: null });
    },
    install: () =>
      new Promise((_, reject) => {
        // This promise only ever rejects, because a successful installation ends the program.
        autoUpdater.once("error", reject);
        autoUpdater.quitAndInstall();
      }),
  };
}

import electronUpdater from "electron-updater";
import type { Updater } from "../shell.ts";

export function createUpdater(): Updater {
  const { autoUpdater } = electronUpdater;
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
        await autoUpdater.downloadUpdate();
        return { version };
      } finally {
        autoUpdater.off("download-progress", onProgress).off("update-downloaded", onDownloaded);
      }
    },
    // The updater's own session, which nothing else uses.
    cancel: () => void autoUpdater.netSession.closeAllConnections(),
    install: () =>
      new Promise((_, reject) => {
        autoUpdater.once("error", reject);
        autoUpdater.quitAndInstall();
      }),
  };
}

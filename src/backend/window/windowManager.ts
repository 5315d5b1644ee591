import { errorMessage } from "#shared/errors.ts";
import type { Host, MainWindow } from "#shell/host.ts";
import type { Backend } from "../context.ts";
import { applicationMenu } from "./menu.ts";

const STARTUP_CHECK_LIMIT_MS = 15_000;

/** The first run takes time from the back end that the dashboard's figures need more. */
const SYNC_PAUSE_MS = 800;

export type WindowManager = ReturnType<typeof createWindowManager>;

async function runStartupUpdateCheck({ updates, logger }: Backend): Promise<void> {
  const limit = Promise.withResolvers<void>();
  const timer = setTimeout(limit.resolve, STARTUP_CHECK_LIMIT_MS);
  try {
    await Promise.race([updates.startUpdate(), limit.promise]);
  } catch (error) {
    logger.error(`[updater] Startup update check failed: ${errorMessage(error)}`);
  } finally {
    clearTimeout(timer);
  }
}

/**
 * Installs the menu and looks after the one main window, from its splash to its close guard. `serverTrouble` tells why
 * the program's own server is not running.
 */
export function createWindowManager(
  host: Pick<Host, "setMenu" | "openWindow">,
  backend: Backend,
  serverTrouble = (): string | undefined => undefined,
) {
  const { shell, updates, sync, logger } = backend;
  let mainWindow: MainWindow | undefined;
  let closing = false;

  async function showWhenReady(window: MainWindow, migrated: Promise<void>): Promise<void> {
    // The clean-up after an update must not remove what a new check has just recorded.
    await migrated;
    await runStartupUpdateCheck(backend);
    if (window.isDestroyed()) return;
    window.show();
    warnOfServer();
    if (!updates.hasPendingMandatoryUpdate()) await sync.spawnSyncProcesses(SYNC_PAUSE_MS);
  }

  function warnOfServer(): void {
    const trouble = serverTrouble();
    if (!trouble) return;
    const message = `${trouble} You can go on billing: your bills stay on this computer until the server is back.`;
    void shell.showMessageBox({ type: "warning", title: "Server not started", message, buttons: ["OK"], cancelId: 0 });
  }

  async function confirmQuit(): Promise<boolean> {
    const answer = await shell.showMessageBox({
      type: "question",
      title: "Confirm",
      message: "Are you sure you want to quit?",
      buttons: ["Yes", "No"],
      cancelId: 1,
    });
    return answer === 0;
  }

  async function guardClose(window: MainWindow): Promise<void> {
    if (closing) return;
    closing = true;
    try {
      if (!updates.isInstalling() && !(await confirmQuit())) return;
      shell.send("app-status", { status: "shutting-down", message: "Closing app, please wait..." });
      await sync.killSyncProcesses();
      window.destroy();
    } finally {
      closing = false;
    }
  }

  function createWindow(): void {
    // Another program may hold a file of the last update.
    const migrated = updates
      .maybeRunPostUpdateMigration()
      .catch((error: unknown) => logger.error("[updater] Clean-up after the update failed", error));
    const window: MainWindow = host.openWindow({
      onReady: () => showWhenReady(window, migrated),
      onCloseRequest: () => guardClose(window),
    });
    mainWindow = window;
  }

  const liveWindow = () => (mainWindow?.isDestroyed() ? undefined : mainWindow);

  host.setMenu(applicationMenu(backend));
  return {
    createWindow,
    focus: () => liveWindow()?.focus(),
    activate() {
      const window = liveWindow();
      if (!window) return createWindow();
      window.show();
      window.focus();
    },
  };
}

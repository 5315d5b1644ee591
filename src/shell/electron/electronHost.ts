/*
 * Implements the host interface with Electron's windows, dialogs, notifications and application
 * events. `start` has to run before `openWindow`, because it stores the variables the window is
 * created with and installs the navigation rules and the request handler. Requests arrive from the
 * page as JSON text and go to the bridge's dispatcher, while events go out to the page the same
 * way. These parts share the main window: without a live one, sending does nothing, but dialogs
 * and scripts fail.
 */
import { randomUUID } from "node:crypto";
import { app, type BrowserWindow, dialog, ipcMain, Menu, Notification, shell } from "electron";
import type { Settings } from "#backend/settings.ts";
import type { EnvVars } from "#shared/bridge/table.ts";
import { outcomeOf } from "../bridge/transport.ts";
import type { PageNotice } from "../browser/protocol.ts";
import type { Host } from "../host.ts";
import { systemPrinters } from "../printers.ts";
import { EVENT_CHANNEL, NOTICE_CHANNEL, REQUEST_CHANNEL } from "./channels.ts";
import { systemSecrets } from "./secrets.ts";
import { createUpdater } from "./updater.ts";
import { createMainAppWindow, createSplashWindow, denyNavigation, namePageOrigin, printPage } from "./windows.ts";

/** The host that gets packaged: a mapping of the interface onto Electron, with no rules of its own. */
export function createElectronHost(settings: Settings): Host {
  const dataDir = app.getPath("userData");
  // A notice that nothing refers to is collected, and its click is lost.
  const notices = new Set<Notification>();
  let mainWindow: BrowserWindow | undefined;
  let envVars: EnvVars = {};

  // The variable still refers to the window after it is destroyed, and calling methods on a
  // destroyed window throws, so other members reach it through this check.
  const liveWindow = () => (mainWindow?.isDestroyed() ? undefined : mainWindow);

  // For operations that owe the caller a result and so cannot skip silently when there is no
  // window.
  function requireWindow(): BrowserWindow {
    const window = liveWindow();
    if (!window) throw new Error("No page is open");
    return window;
  }

  /** A message box would have to stay open while the user types, and on macOS it holds up the whole program. */
  function showInPage(notice: Omit<PageNotice, "id">, signal?: AbortSignal): void {
    const id = randomUUID();
    liveWindow()?.webContents.send(NOTICE_CHANNEL, { id, ...notice });
    // The bare id on the same channel tells the preload script to withdraw the notice, where an
    // object tells it to draw one.
    signal?.addEventListener("abort", () => liveWindow()?.webContents.send(NOTICE_CHANNEL, id));
  }

  return {
    dataDir,
    downloadsDir: app.getPath("downloads"),
    version: app.getVersion(),
    versions: { shell: process.versions.electron, node: process.versions.node, renderer: process.versions.chrome },
    isPackaged: app.isPackaged,
    secrets: systemSecrets(dataDir),
    updater: createUpdater(),
    getPrinters: systemPrinters,
    printPage,
    // An undefined payload is left out of the JSON, so the page receives only the channel.
    send: (channel, ...[payload]) =>
      liveWindow()?.webContents.send(EVENT_CHANNEL, JSON.stringify({ channel, payload })),
    reloadPage: () => liveWindow()?.webContents.reloadIgnoringCache(),
    runInPage: async (script) => requireWindow().webContents.executeJavaScript(script),
    // `noLink` keeps Windows from turning the buttons into large command links. The answer is the
    // index of the chosen button.
    showMessageBox: async (box) => (await dialog.showMessageBox(requireWindow(), { ...box, noLink: true })).response,
    async showSaveDialog(options) {
      const { canceled, filePath } = await dialog.showSaveDialog(requireWindow(), options);
      return canceled ? null : filePath;
    },
    notify({ onClick, onFailure, signal, ...content }) {
      // Only a notice with a nonzero minimum time is drawn in the page; the others go to the
      // system.
      if (content.mustBeSeenMs) return showInPage(content, signal);
      if (!Notification.isSupported()) return onFailure?.("Desktop notifications are not supported");
      const notice = new Notification({ title: content.title, body: content.body });
      notices.add(notice);
      notice.on("click", () => onClick?.()).on("close", () => notices.delete(notice));
      notice.on("failed", (_, error) => onFailure?.(error));
      signal?.addEventListener("abort", () => notice.close());
      notice.show();
    },
    openExternal: (url) => shell.openExternal(url),
    // Emits the same event that `onActivate` listens to, so its listeners run as if the system had
    // activated the program.
    activate: () => app.emit("activate"),
    onActivate: (listener) => app.on("activate", listener),
    setMenu: (menus) => Menu.setApplicationMenu(Menu.buildFromTemplate(menus)),
    quit: () => app.quit(),
    onWillQuit(cleanUp) {
      // The first quit is held back until the clean-up settles, whether it succeeds or fails. The
      // second `app.quit()` passes because `once` has already removed this listener; with `on`,
      // the program would never end.
      app.once("will-quit", (event) => {
        event.preventDefault();
        cleanUp().finally(() => setImmediate(() => app.quit()));
      });
    },
    requestSingleInstanceLock(onSecondStart) {
      app.on("second-instance", onSecondStart);
      return app.requestSingleInstanceLock();
    },
    async start(bridge) {
      envVars = bridge.envVars;
      denyNavigation();
      ipcMain.handle(REQUEST_CHANNEL, async ({ senderFrame }, text: string) => {
        // Refuses embedded frames and other windows, such as the splash screen. This rejects the
        // call itself, whereas a failure in the bridge travels back as an outcome inside the text.
        if (senderFrame !== requireWindow().webContents.mainFrame) throw new Error("Only the page may use the bridge");
        const { channel, argument } = JSON.parse(text);
        return JSON.stringify(await outcomeOf(() => bridge.dispatch(channel, argument)));
      });
      await app.whenReady();
      // The default session exists only once Electron is ready, so this cannot move above the
      // wait.
      namePageOrigin(liveWindow);
    },
    openWindow({ onReady, onCloseRequest }) {
      const splash = createSplashWindow(settings.flavor);
      const window = createMainAppWindow(settings, envVars);
      mainWindow = window;
      // If the main window goes before it was ever shown, the splash screen must not be left
      // behind.
      window.once("ready-to-show", onReady).once("closed", () => splash.isDestroyed() || splash.destroy());
      // No close request closes the window by itself; it is only passed on. `destroy` ends the
      // window without raising this event.
      window.on("close", (event) => {
        event.preventDefault();
        onCloseRequest();
      });
      return {
        show() {
          // The splash screen stays on top of other windows, so it goes before the main window
          // appears.
          if (!splash.isDestroyed()) splash.destroy();
          window.show();
        },
        focus() {
          if (window.isMinimized()) window.restore();
          window.focus();
        },
        destroy: () => window.destroy(),
        isDestroyed: () => window.isDestroyed(),
      };
    },
  };
}

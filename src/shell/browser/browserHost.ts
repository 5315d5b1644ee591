/*
 * Builds the host around a local page server, a link to the connected page and a viewer that
 * displays it. The variables at the top start empty and are filled as the shell calls in: start
 * brings the bridge and the server, then openWindow the viewer and the window's events. The page's
 * ready call triggers onReady, and show ends the splash. start must have finished before
 * openWindow or pageAddress is used, since both need the server's address and key.
 */
import { homedir } from "node:os";
import { join } from "node:path";
import type { Settings } from "#backend/settings.ts";
import type { BridgeService, Host, Menu, WindowEvents } from "../host.ts";
import { hostFile, keyFileSecrets, listenOnRememberedPort } from "../hostFiles.ts";
import { systemPrinters } from "../printers.ts";
import type { MessageBox } from "../shell.ts";
import { chooseMenuItem, toMenuModels } from "./menuModel.ts";
import { createPageLink } from "./pageLink.ts";
import { startPageServer } from "./pageServer.ts";
import { pageServices } from "./pageServices.ts";
import { type PageViewer, showPage } from "./pageViewer.ts";
import { KEY_FRAGMENT } from "./protocol.ts";
import { lockDataFolder } from "./singleInstance.ts";
import { openWithSystem } from "./system.ts";

/**
 * Counted from the start of quit: if closing and cleaning up take longer than these ten seconds,
 * the process ends with code 1.
 */
const QUIT_LIMIT_MS = 10_000;

/** The page's storage, and with it the sign-in, hangs on the page's address. */
const MOVED: MessageBox = {
  type: "warning",
  title: "Sign-in not found",
  message:
    "Another program is using this program's usual port, and your sign-in can be found only there. Close that program " +
    "and start this one again, or sign in afresh.",
  buttons: ["OK"],
  cancelId: 0,
};

const noUpdates = () => Promise.reject(new Error("Updates are available only in the packaged app."));

/** The host that shows the page in the user's browser and carries the bridge over a WebSocket. */
export function createBrowserHost(
  settings: Settings & { dataDir: string },
  buildDir: string,
): Host & { pageAddress(): string } {
  const { dataDir } = settings;
  let bridge: BridgeService | undefined;
  let server: Awaited<ReturnType<typeof startPageServer>> | undefined;
  let address: { hasMoved: boolean; remember(): void } | undefined;
  let viewer: PageViewer | undefined;
  let windowEvents: WindowEvents | undefined;
  // Moves forward only. The first page to report ready causes the single onReady, and show makes
  // it "shown" for good, so a page that is reloaded later gets no splash and does not run the
  // start again.
  let stage: "loading" | "ready" | "shown" = "loading";
  let quitting = false;
  let menus: Menu[] = [];
  let onActivate = () => {};
  let cleanUp = async () => {};

  // These handlers read the variables when they are called, so the link can be made before the
  // bridge, menus and window events exist.
  const page = createPageLink({
    request: ({ channel, argument }) => bridge?.dispatch(channel, argument),
    chooseMenuItem: (choice) => chooseMenuItem(menus, choice),
    requestClose: () => windowEvents?.onCloseRequest(),
    ready() {
      // A page served with a splash may connect only after show has sent its endSplash, which
      // would then have reached nobody.
      if (stage === "shown") page.tell("endSplash");
      if (stage !== "loading") return;
      stage = "ready";
      windowEvents?.onReady();
    },
  });

  const services = pageServices(page);
  // The key goes into the fragment, which a browser does not send with its request for the
  // document.
  const pageAddress = () => `${server?.url}/?flavor=${settings.flavor}${KEY_FRAGMENT}${server?.key}`;

  // Signals, the window's destroy and the viewer's closing all lead here. The first call does the
  // work, and later ones return at once without waiting for it. The clean-up runs after the viewer
  // and server are closed, and the exit comes last because nothing after it would run.
  async function quit(): Promise<void> {
    if (quitting) return;
    quitting = true;
    // Unreferenced, so that the timer alone does not keep the process alive.
    setTimeout(() => process.exit(1), QUIT_LIMIT_MS).unref();
    await viewer?.close();
    server?.close();
    await cleanUp();
    process.exit();
  }

  return {
    ...services,
    dataDir,
    downloadsDir: join(homedir(), "Downloads"),
    version: settings.version,
    versions: { shell: "browser", node: process.versions.node, renderer: "system" },
    isPackaged: false,
    secrets: keyFileSecrets(dataDir),
    updater: { check: noUpdates, download: noUpdates, cancel() {}, install: noUpdates },
    getPrinters: systemPrinters,
    // The application window's profile is not where the user is signed in to anything.
    openExternal: (url) => (viewer?.isAppWindow() ? openWithSystem(url) : page.call("openLink", url)),
    activate: () => onActivate(),
    pageAddress,
    quit,
    requestSingleInstanceLock: (onSecondStart) => lockDataFolder(dataDir, onSecondStart),
    keepPageAddress: () => address?.remember(),
    setMenu(newMenus) {
      menus = newMenus;
    },
    onActivate(listener) {
      onActivate = listener;
    },
    onWillQuit(listener) {
      cleanUp = listener;
    },
    async start(service) {
      bridge = service;
      const { listening, ...port } = await listenOnRememberedPort(hostFile(dataDir, "page.port"), (port) =>
        startPageServer({
          port,
          buildDir,
          pageUrl: settings.pageUrl,
          // A function, so that the menus and the stage are those of the moment it is called.
          startData: () => ({ envVars: service.envVars, menus: toMenuModels(menus), splash: stage !== "shown" }),
          onConnection: page.accept,
        }),
      );
      server = listening;
      address = port;
    },
    openWindow(events) {
      windowEvents = events;
      // This turns true as soon as a page has reported ready, which is before show is called.
      viewer = showPage({ dataDir, address: pageAddress(), hasShownPage: () => stage !== "loading", onClosed: quit });
      return {
        show() {
          stage = "shown";
          page.tell("endSplash");
          if (address?.hasMoved) void services.showMessageBox(MOVED);
        },
        focus: () => viewer?.focus(),
        destroy: quit,
        // True from the moment quitting begins, even while the window is still closing.
        isDestroyed: () => quitting,
      };
    },
  };
}

/*
 * Creates the splash screen, the main window and a hidden window for each print job, and sets the
 * rules for navigation and request origins. `denyNavigation` has to be registered before any
 * window exists, as it acts on contents when they are created. `namePageOrigin` instead looks up
 * the main window at each request, so it can be registered before that window opens.
 */
import { readFileSync } from "node:fs";
import { mkdtemp, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { pathToFileURL } from "node:url";
import { app, BrowserWindow, session } from "electron";
import type { Settings } from "#backend/settings.ts";
import type { EnvVars } from "#shared/bridge/table.ts";
import { editions, type Flavor } from "#shared/editions.ts";
import { PACKAGED_PAGE_ORIGIN } from "#shared/sync/serverAddresses.ts";
import type { PrintOptions, PrintOutcome } from "../shell.ts";
import { splashMarkup } from "../splash.ts";
import { ENV_VARS_ARGUMENT } from "./channels.ts";

const ISOLATED = { contextIsolation: true, sandbox: true, nodeIntegration: false };

/**
 * Resolves from the parent of the folder that holds the running module, where `icons`, `page` and
 * `program` lie side by side.
 */
const builtFile = (...path: string[]) => join(import.meta.dirname, "..", ...path);

/**
 * Without the encoding, a `#` in the markup would cut the address short.
 */
const asAddress = (html: string) => `data:text/html;charset=utf-8,${encodeURIComponent(html)}`;

/** No window opens another or leaves its document. */
export function denyNavigation(): void {
  // Only the fragment may change: going from `index.html?flavor=a#x` to `#y` passes, while another
  // path or query is stopped. The host's own `loadURL` calls do not raise `will-navigate`.
  const documentOf = (url: string) => url.split("#")[0];
  app.on("web-contents-created", (_, contents) => {
    contents.setWindowOpenHandler(() => ({ action: "deny" }));
    contents.on("will-navigate", (event) => {
      if (documentOf(event.url) !== documentOf(contents.getURL())) event.preventDefault();
    });
  });
}

/** A page from a file may give its origin as `null`, which the server refuses because any web page can do the same. */
export function namePageOrigin(mainWindow: () => BrowserWindow | undefined): void {
  session.defaultSession.webRequest.onBeforeSendHeaders(({ frame, requestHeaders }, send) => {
    // Both conditions are needed: a `null` origin from an embedded frame or another window keeps
    // its value and is still refused.
    const isFromPage = requestHeaders.Origin === "null" && frame === mainWindow()?.webContents.mainFrame;
    send({ requestHeaders: isFromPage ? { ...requestHeaders, Origin: PACKAGED_PAGE_ORIGIN } : requestHeaders });
  });
}

export function createSplashWindow(flavor: Flavor): BrowserWindow {
  const splash = new BrowserWindow({
    width: 810,
    height: 610,
    transparent: true,
    frame: false,
    alwaysOnTop: true,
    movable: false,
  });
  // A document at a `data:` address may not load files, so the logo is embedded in it.
  const logo = `data:image/svg+xml;base64,${readFileSync(builtFile("icons", flavor, "logo.svg"), "base64")}`;
  splash.loadURL(asAddress(`<!doctype html><title>Splash Screen</title>${splashMarkup(flavor, logo)}`));
  return splash;
}

/** Full screen hides the menu bar, and its state is settled only after these events. */
function restoreMenuBarAfterFullScreen(window: BrowserWindow): void {
  const restore = () =>
    setImmediate(() => {
      // By the time this runs, the window may have been destroyed or have gone back to full
      // screen.
      if (!window.isDestroyed() && !window.isFullScreen()) window.setMenuBarVisibility(true);
    });
  window.on("leave-full-screen", restore).on("leave-html-full-screen", restore);
}

export function createMainAppWindow({ flavor, pageUrl }: Settings, envVars: EnvVars): BrowserWindow {
  // Starts hidden; the host shows it later, once the splash screen is gone.
  const window = new BrowserWindow({
    width: 1280,
    height: 720,
    minWidth: 1280,
    minHeight: 720,
    show: false,
    title: editions[flavor].title,
    icon: builtFile("icons", flavor, "icon.png"),
    webPreferences: {
      ...ISOLATED,
      preload: builtFile("program", "preload.cjs"),
      additionalArguments: [ENV_VARS_ARGUMENT + encodeURIComponent(JSON.stringify(envVars))],
    },
  });
  if (process.platform !== "darwin") restoreMenuBarAfterFullScreen(window);
  // Closing has a question of its own, and a screen's objection would stop a quit or an update without a word.
  window.webContents.on("will-prevent-unload", (event) => event.preventDefault());
  // A packaged program ignores `pageUrl` and loads the built page.
  const page = (!app.isPackaged && pageUrl) || pathToFileURL(builtFile("page", "index.html")).href;
  window.loadURL(`${page}?flavor=${flavor}`);
  return window;
}

/**
 * Loads the markup from a temporary file into a hidden window with scripts turned off, waits
 * `settleMs` for the layout, then prints. A print that fails resolves with `success: false` and a
 * reason, while an error in writing or loading the file rejects.
 */
export async function printPage(html: string, { settleMs, ...options }: PrintOptions): Promise<PrintOutcome> {
  // An address holds two megabytes, which a long run of labels exceeds.
  const folder = await mkdtemp(join(app.getPath("temp"), "zentrova-print-"));
  const file = join(folder, "page.html");
  const window = new BrowserWindow({
    show: false,
    autoHideMenuBar: true,
    webPreferences: { ...ISOLATED, javascript: false },
  });
  // Applied only when a page size is given; otherwise the print options go through without
  // margins.
  const margins = { marginType: "custom", top: 0, right: 0, bottom: 0, left: 0 } as const;
  try {
    await writeFile(file, html);
    await window.loadFile(file);
    await delay(settleMs);
    // The `await` matters: without it, `finally` would destroy the window while it is still
    // printing.
    return await new Promise((resolve) =>
      window.webContents.print({ ...options, ...(options.pageSize && { margins }) }, (success, reason) =>
        resolve({ success, failureReason: reason || null }),
      ),
    );
  } finally {
    window.destroy();
    // A folder that cannot be removed must not replace the result of the print.
    await rm(folder, { recursive: true, force: true }).catch(() => {});
  }
}

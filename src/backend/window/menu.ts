/*
 * Builds the application menu from the back end, choosing its parts by platform and by whether the
 * program is packaged. Clearing data and the About box are only announced to the page through
 * `shell.send`. The update entry does its work here instead: it runs `startUpdate`, whose progress
 * and failures reach the page as messages of their own.
 */
import { errorMessage } from "#shared/errors.ts";
import type { Menu } from "#shell/host.ts";
import type { Backend } from "../context.ts";

const separator = { type: "separator" } as const;

/** On macOS the keys for these work only through the menu. */
const editMenu: Menu = {
  label: "Edit",
  submenu: [
    { role: "undo" },
    { role: "redo" },
    separator,
    { role: "cut" },
    { role: "copy" },
    { role: "paste" },
    { role: "selectAll" },
  ],
};

const viewMenu: Menu = {
  label: "View",
  submenu: [
    { role: "reload" },
    { role: "forceReload" },
    { role: "toggleDevTools", accelerator: "Ctrl+Shift+I" },
    separator,
    { role: "resetZoom" },
    { role: "zoomIn" },
    { role: "zoomOut" },
    separator,
    { role: "togglefullscreen" },
  ],
};

const windowMenu: Menu = {
  label: "Window",
  submenu: [{ role: "minimize" }, { role: "zoom" }, separator, { role: "front" }],
};

async function checkForUpdates({ shell, updates, logger }: Backend): Promise<void> {
  // `startUpdate` returns silently in an unpackaged program, so without this dialog the click
  // would seem to do nothing.
  if (!shell.isPackaged) {
    await shell.showMessageBox({
      type: "info",
      title: "Check for Updates",
      message: "Update checks are available only in the packaged app.",
      buttons: ["OK"],
      cancelId: 0,
    });
    return;
  }
  try {
    // Without `isQuiet` the page is told that a check has begun, unless one is already running,
    // which this call then joins.
    await updates.startUpdate();
  } catch (error) {
    logger.error(`[updater] Manual update check failed: ${errorMessage(error)}`);
    shell.send("update-error", { message: errorMessage(error) || "Unable to check for updates" });
  }
}

export function applicationMenu(backend: Backend): Menu[] {
  const { shell } = backend;
  const isMac = process.platform === "darwin";
  // A packaged program on macOS gets File, Edit, Settings and Help; an unpackaged one elsewhere
  // gets File, View, Settings and Help.
  const developerMenus = isMac ? [viewMenu, windowMenu] : [viewMenu];
  return [
    { label: "File", submenu: [{ role: isMac ? "close" : "quit" }] },
    ...(isMac ? [editMenu] : []),
    ...(shell.isPackaged ? [] : developerMenus),
    {
      label: "Settings",
      submenu: [{ label: "Clear Local Data", click: () => shell.send("show-clear-data-confirmation") }],
    },
    {
      label: "Help",
      submenu: [
        { label: "Check for Updates", click: () => checkForUpdates(backend) },
        { label: "About", click: () => shell.send("About-event", { isAbout: true, version: shell.version }) },
      ],
    },
  ];
}

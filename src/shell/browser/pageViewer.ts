import { writeFileSync } from "node:fs";
import { pathToFileURL } from "node:url";
import { hostFile } from "../hostFiles.ts";
import { type AppWindow, openAppWindow } from "./appWindow.ts";
import { findChromium, openWithSystem } from "./system.ts";

interface ViewerOptions {
  dataDir: string;
  address: string;
  /** Whether a page has ever connected. */
  hasShownPage(): boolean;
  /** The user has closed the application window. */
  onClosed(): void;
}

export interface PageViewer {
  isAppWindow(): boolean;
  focus(): void;
  close(): Promise<void>;
}

/** Every user of the machine can read a command line, so the address with its key travels in a private file. */
function writeDoorway(dataDir: string, address: string): string {
  const file = hostFile(dataDir, "open.html");
  writeFileSync(file, `<!doctype html><script>location.replace(${JSON.stringify(address)})</script>`, { mode: 0o600 });
  return pathToFileURL(file).href;
}

/** Shows the page in an application window, else in the default browser, else nowhere: its address is printed anyway. */
export function showPage({ dataDir, address, hasShownPage, onClosed }: ViewerOptions): PageViewer {
  if (process.env.BROWSER === "none") return { isAppWindow: () => false, focus() {}, async close() {} };

  const doorway = writeDoorway(dataDir, address);
  const openInDefaultBrowser = () => openWithSystem(doorway).catch(() => {});
  const browser = findChromium();
  let appWindow: AppWindow | undefined;
  let closing = false;

  if (browser) {
    appWindow = openAppWindow(browser, hostFile(dataDir, "profile"), doorway);
    appWindow.closed.then(() => {
      appWindow = undefined;
      if (closing) return;
      if (hasShownPage()) onClosed();
      else openInDefaultBrowser();
    });
  } else {
    openInDefaultBrowser();
  }

  return {
    isAppWindow: () => appWindow !== undefined,
    focus: () => (appWindow ? appWindow.focus() : openInDefaultBrowser()),
    async close() {
      closing = true;
      await appWindow?.close();
    },
  };
}

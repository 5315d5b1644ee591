/*
 * Knows where each platform keeps program data and browsers, and how it opens an address. Windows
 * and macOS have their own branches, and every other platform is treated as a desktop with XDG
 * conventions.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";

/** Where the system keeps the data of the user's programs. */
export function appDataFolder(): string {
  if (process.platform === "win32") return process.env.APPDATA ?? join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
}

function chromiumCandidates(): string[] {
  // Names take precedence over folders: names a, b in folders x, y give x/a, y/a, x/b, y/b. Chrome
  // in the last folder therefore still comes before Edge in the first. Unset folders are skipped.
  const within = (folders: (string | undefined)[], names: string[]) =>
    names.flatMap((name) => folders.flatMap((folder) => (folder ? [join(folder, name)] : [])));
  const { env, platform } = process;
  if (platform === "win32") {
    return within(
      [env.PROGRAMFILES, env["PROGRAMFILES(X86)"], env.LOCALAPPDATA],
      ["Google/Chrome/Application/chrome.exe", "Microsoft/Edge/Application/msedge.exe"],
    );
  }
  if (platform === "darwin") {
    const bundles = ["Google Chrome", "Microsoft Edge", "Chromium"].map((name) => `${name}.app/Contents/MacOS/${name}`);
    return within(["/Applications", join(homedir(), "Applications")], bundles);
  }
  return within(env.PATH?.split(delimiter) ?? [], [
    "google-chrome",
    "google-chrome-stable",
    "microsoft-edge",
    "chromium",
    "chromium-browser",
  ]);
}

/** The installed Chrome, Edge or Chromium; the setting `BROWSER` can name its path. */
export function findChromium(): string | undefined {
  // A `BROWSER` path that does not exist falls through to the usual places.
  return [process.env.BROWSER ?? "", ...chromiumCandidates()].find((path) => existsSync(path));
}

/** Hands an address to the system's default program for it. */
export async function openWithSystem(url: string): Promise<void> {
  const openers: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
    win32: ["rundll32.exe", "url.dll,FileProtocolHandler"],
    darwin: ["open"],
  };
  const [command, ...args] = openers[process.platform] ?? ["xdg-open"];
  // Detached and unreferenced, so the opener does not keep this process running.
  const opener = spawn(command, [...args, url], { detached: true, stdio: "ignore" });
  opener.unref();
  // Resolves when the opener has started, not when the address is shown. A command that cannot be
  // started rejects.
  await once(opener, "spawn");
}

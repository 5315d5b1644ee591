import { spawn } from "node:child_process";
import { once } from "node:events";
import { existsSync } from "node:fs";
import { homedir } from "node:os";
import { delimiter, join } from "node:path";
import { systemProcesses } from "#backend/helpers/processes.ts";
import type { Printer } from "../shell.ts";

/** Where the system keeps the data of the user's programs. */
export function appDataFolder(): string {
  if (process.platform === "win32") return process.env.APPDATA ?? join(homedir(), "AppData", "Roaming");
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  return process.env.XDG_CONFIG_HOME || join(homedir(), ".config");
}

function chromiumCandidates(): string[] {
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
  return [process.env.BROWSER ?? "", ...chromiumCandidates()].find((path) => existsSync(path));
}

/** Hands an address to the system's default program for it. */
export async function openWithSystem(url: string): Promise<void> {
  const openers: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
    win32: ["rundll32.exe", "url.dll,FileProtocolHandler"],
    darwin: ["open"],
  };
  const [command, ...args] = openers[process.platform] ?? ["xdg-open"];
  const opener = spawn(command, [...args, url], { detached: true, stdio: "ignore" });
  opener.unref();
  await once(opener, "spawn");
}

async function windowsPrinters(): Promise<Printer[]> {
  const script = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
    ConvertTo-Json -Compress -InputObject @(Get-CimInstance Win32_Printer | Select-Object Name, Default)`;
  const output = await systemProcesses.run("powershell.exe", ["-NoProfile", "-NonInteractive", "-Command", script]);
  const printers: { Name: string; Default: boolean }[] = JSON.parse(output.trim());
  return printers.map(({ Name, Default }) => ({ name: Name, displayName: Name, isDefault: Default }));
}

async function cupsPrinters(): Promise<Printer[]> {
  // A machine without a print service has no printers; that is no failure.
  const lpstat = (option: string) => systemProcesses.run("lpstat", [option]).catch(() => "");
  const [names, standard] = await Promise.all([lpstat("-e"), lpstat("-d")]);
  const defaultName = standard.trim().split(/\s+/).at(-1);
  return names
    .split("\n")
    .filter(Boolean)
    .map((name) => ({ name, displayName: name.replaceAll("_", " "), isDefault: name === defaultName }));
}

export const systemPrinters = process.platform === "win32" ? windowsPrinters : cupsPrinters;

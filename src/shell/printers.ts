import { systemProcesses } from "#backend/system/processes.ts";
import type { Printer } from "./shell.ts";

async function windowsPrinters(): Promise<Printer[]> {
  // Without the second line, a list that cannot be read is an empty one.
  const script = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
    $ErrorActionPreference = 'Stop'
    ConvertTo-Json -Compress -InputObject @(Get-CimInstance Win32_Printer | Select-Object Name, Default)`;
  const output = await systemProcesses.run("powershell.exe", ["-NoProfile", "-NonInteractive", "-Command", script]);
  const printers: { Name: string; Default: boolean }[] = JSON.parse(output.trim());
  return printers.map(({ Name, Default }) => ({ name: Name, displayName: Name, isDefault: Default }));
}

async function cupsPrinters(): Promise<Printer[]> {
  // A machine without a print service has no printers; that is no failure. A service that hangs is one.
  const lpstat = (option: string) =>
    systemProcesses.run("lpstat", [option]).catch((error: Error) => {
      if (Object(error.cause).killed) throw error;
      return "";
    });
  const [names, standard] = await Promise.all([lpstat("-e"), lpstat("-d")]);
  const defaultName = standard.trim().split(/\s+/).at(-1);
  return names
    .split("\n")
    .filter(Boolean)
    .map((name) => ({ name, displayName: name.replaceAll("_", " "), isDefault: name === defaultName }));
}

/** Asked of the system itself: a browser has no list of printers, and Electron's does not mark the default. */
export const systemPrinters = process.platform === "win32" ? windowsPrinters : cupsPrinters;

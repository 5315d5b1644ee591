import type { Logger } from "../../logging/logger.ts";
import type { ProcessStarter } from "../../system/processes.ts";
import { runPowerShell } from "../powershell.ts";

const QUERY = `[Console]::OutputEncoding = [Text.Encoding]::UTF8
Get-CimInstance Win32_Printer | Select-Object Name, WorkOffline | ConvertTo-Json -Compress`;

interface Machine {
  processes: ProcessStarter;
  logger: Logger;
}

/** Whether each printer works offline, by its name in lower case. Empty where the system does not tell. */
export async function getWindowsPrinterStates({ processes, logger }: Machine): Promise<Map<string, boolean>> {
  if (processes.platform !== "win32") return new Map();
  const output = await runPowerShell(processes, "-Command", QUERY).catch((error) => {
    logger.error("[barcode-print] Unable to read Windows printer status:", error);
    return "";
  });
  try {
    // A single printer comes without a list around it.
    const printers: { Name: string; WorkOffline: unknown }[] = [JSON.parse(output.trim() || "[]")].flat();
    return new Map(printers.map(({ Name, WorkOffline }) => [Name.toLowerCase(), Boolean(WorkOffline)]));
  } catch (error) {
    logger.error("[barcode-print] Unable to parse Windows printer status:", error);
    return new Map();
  }
}

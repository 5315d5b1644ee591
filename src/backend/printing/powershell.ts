import type { ProcessStarter } from "../system/processes.ts";

/** A single-quoted literal. PowerShell also ends one at a typographic quote, so those are doubled too. */
export function powerShellLiteral(text: string): string {
  return `'${text.replace(/['\u2018-\u201B]/g, "$&$&")}'`;
}

export function runPowerShell(processes: ProcessStarter, ...args: string[]): Promise<string> {
  return processes.run("powershell.exe", ["-NoProfile", "-NonInteractive", ...args]);
}

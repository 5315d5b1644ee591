/*
 * Replaces the running of system commands with a recorder, so that print jobs can be inspected as
 * the back end wrote them. Each `-File` command has its script and `.prn` data read into `jobs`,
 * while any other command is answered with `system.printerStates`. The `system` object is shared
 * with the caller, so a change to it takes effect from the next command.
 */
import { readdirSync, readFileSync, rmSync } from "node:fs";
import { dirname, join } from "node:path";
import { vi } from "vitest";
import { systemProcesses } from "#backend/system/processes.ts";
import type { Shell } from "#shell/shell.ts";
import { bridgeTo, cleanUpLater, createEmptyBackend } from "./backend.ts";

interface SpooledJob {
  args: string[];
  folder: string;
  script: string;
  bytes: Buffer;
}

function readJob(args: string[]): SpooledJob {
  const scriptPath = args.at(-1) ?? "";
  const folder = dirname(scriptPath);
  // Registered before the reads, so the folder is removed even if one of them throws.
  cleanUpLater(() => rmSync(folder, { recursive: true, force: true }));
  const jobFile = readdirSync(folder).find((name) => name.endsWith(".prn")) ?? "";
  return { args, folder, script: readFileSync(scriptPath, "utf8"), bytes: readFileSync(join(folder, jobFile)) };
}

/** A back end on a machine with these printers, the last being its default. Nothing reaches the real system. */
export function backendWithPrinters(names: string[], platform: NodeJS.Platform = "win32") {
  const jobs: SpooledJob[] = [];
  const system = { spoolerError: "", printerStates: "" };
  async function run(_: string, args: string[]): Promise<string> {
    if (!args.includes("-File")) return system.printerStates;
    jobs.push(readJob(args));
    // The job is recorded first, so a failed print still shows up in `jobs`.
    if (system.spoolerError) throw new Error(system.spoolerError);
    return "OK";
  }
  const terminal = createEmptyBackend({ processes: { ...systemProcesses, platform, run } });
  const printPage = vi.fn<Shell["printPage"]>(terminal.shell.printPage);
  terminal.shell.printPage = printPage;
  terminal.shell.getPrinters = async () =>
    names.map((name) => ({ name, displayName: name, isDefault: name === names.at(-1) }));
  return { ...terminal, ele: bridgeTo(terminal.backend, "ele"), jobs, system, printPage };
}

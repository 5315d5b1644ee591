import { appendFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { join } from "node:path";
import { gzipSync } from "node:zlib";
import { today } from "#shared/time/dates.ts";

export type LogFolder = "info" | "error";

const folderPath = (dataDir: string, folder: LogFolder) => join(dataDir, "vorn", "logs", folder);
const dayFile = (dataDir: string, folder: LogFolder, day: string) => join(folderPath(dataDir, folder), `${day}.log`);

/** The days whose files are not compressed. */
export function listLogDays(dataDir: string, folder: LogFolder): string[] {
  return readdirSync(folderPath(dataDir, folder))
    .filter((name) => name.endsWith(".log"))
    .map((name) => name.slice(0, -".log".length));
}

export function readLogLines(dataDir: string, folder: LogFolder, day: string): string[] {
  return readFileSync(dayFile(dataDir, folder, day), "utf8")
    .split("\n")
    .filter((line) => line.trim() !== "");
}

export function readTodayLogs(dataDir: string): string[] {
  const day = today();
  return (["info", "error"] as const)
    .filter((folder) => existsSync(dayFile(dataDir, folder, day)))
    .flatMap((folder) => readLogLines(dataDir, folder, day));
}

function compress(file: string): void {
  // Appended, since a clock that was set back can bring a day round twice; joined archives unpack as one.
  appendFileSync(`${file}.gz`, gzipSync(readFileSync(file)));
  rmSync(file);
}

/**
 * Returns the writer of a folder's daily files. It writes at once, so that the lines before a crash are kept,
 * and compresses earlier days also when they ended while the program was closed.
 */
export function dailyFileWriter(dataDir: string, folder: LogFolder): (line: string) => void {
  let currentDay = "";
  return (line) => {
    const day = today();
    mkdirSync(folderPath(dataDir, folder), { recursive: true });
    appendFileSync(dayFile(dataDir, folder, day), `${line}\n`);
    if (day === currentDay) return;
    currentDay = day;
    for (const past of listLogDays(dataDir, folder)) if (past < day) compress(dayFile(dataDir, folder, past));
  };
}

export function createLogFolders(dataDir: string): void {
  for (const folder of ["info", "error"] as const) mkdirSync(folderPath(dataDir, folder), { recursive: true });
}

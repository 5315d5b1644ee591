import { execFileSync } from "node:child_process";
import { hash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { setTimeout } from "node:timers/promises";
import Sqlite from "better-sqlite3";
import { root, type TargetName, targets } from "./targets.ts";

const COMMON_SOURCES = ["package-lock.json", "scripts/build"];

function filesOf(source: string): string[] {
  const path = join(root, source);
  if (!statSync(path).isDirectory()) return [path];
  return readdirSync(path, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && !entry.name.includes(".test."))
    .map((entry) => join(entry.parentPath, entry.name));
}

function fingerprint(sources: string[]): string {
  const files = sources.flatMap(filesOf).sort();
  return hash("sha1", files.map((file) => `${file} ${statSync(file).mtimeMs}`).join("\n"));
}

const STAMP = ".built-from";
const LONGEST_BUILD_MS = 300_000;
const LONGEST_SCAN_MS = 10_000;

const folderOf = (name: TargetName) => join(root, "dist", name);
const currentStamp = (name: TargetName) => fingerprint([...targets[name].sources, ...COMMON_SOURCES]);

function isStale(name: TargetName): boolean {
  const stampFile = join(folderOf(name), STAMP);
  return !existsSync(stampFile) || readFileSync(stampFile, "utf8") !== currentStamp(name);
}

export const allTargets = Object.keys(targets) as TargetName[];

/** Windows refuses to rename or delete a folder while a virus scanner reads the files in it. */
async function onceScanned(act: () => void): Promise<void> {
  const end = Date.now() + LONGEST_SCAN_MS;
  for (;;) {
    try {
      return act();
    } catch (error) {
      const { code = "" } = error as NodeJS.ErrnoException;
      if (!["EPERM", "EBUSY", "ENOTEMPTY"].includes(code) || Date.now() > end) throw error;
      await setTimeout(100);
    }
  }
}

/** Builds a target aside and then puts it in place at once, since its last build may be running. */
async function renew(name: TargetName): Promise<void> {
  console.log(`Building dist/${name}...`);
  const folder = folderOf(name);
  const [next, last] = [`${folder}.next`, `${folder}.last`];
  // A build that was broken off may have left them.
  for (const left of [next, last]) rmSync(left, { recursive: true, force: true });
  mkdirSync(next);
  const stamp = currentStamp(name);
  await targets[name].build(next);
  writeFileSync(join(next, STAMP), stamp);
  if (existsSync(folder)) await onceScanned(() => renameSync(folder, last));
  await onceScanned(() => renameSync(next, folder));
  await onceScanned(() => rmSync(last, { recursive: true, force: true }));
}

/** Builds those targets whose sources have changed since their last build. */
export async function buildStale(names: TargetName[]): Promise<void> {
  mkdirSync(join(root, "dist"), { recursive: true });
  for (const name of names.filter(isStale)) {
    // Of two builds at once, the second waits here and then finds nothing to do. The lock ends with its process.
    const lock = new Sqlite(`${folderOf(name)}.lock`, { timeout: LONGEST_BUILD_MS }).exec("BEGIN EXCLUSIVE");
    if (isStale(name)) await renew(name);
    lock.close();
  }
}

/** The same, without leaving the bundler's memory and settings in the calling process. */
export function buildStaleApart(names: TargetName[]): void {
  if (!names.some(isStale)) return;
  execFileSync(process.execPath, [join(import.meta.dirname, "main.ts"), ...names], { stdio: "inherit" });
}

import { execFileSync } from "node:child_process";
import { hash } from "node:crypto";
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { join } from "node:path";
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

const stampFile = (name: TargetName) => join(root, "dist", name, ".built-from");
const currentStamp = (name: TargetName) => fingerprint([...targets[name].sources, ...COMMON_SOURCES]);
const isStale = (name: TargetName) =>
  !existsSync(stampFile(name)) || readFileSync(stampFile(name), "utf8") !== currentStamp(name);

export const allTargets = Object.keys(targets) as TargetName[];

/** Builds those targets whose sources have changed since their last build. */
export async function buildStale(names: TargetName[]): Promise<void> {
  for (const name of names.filter(isStale)) {
    console.log(`Building dist/${name}...`);
    const outDir = join(root, "dist", name);
    const stamp = currentStamp(name);
    rmSync(outDir, { recursive: true, force: true });
    mkdirSync(outDir, { recursive: true });
    await targets[name].build(outDir);
    writeFileSync(stampFile(name), stamp);
  }
}

/** The same, without leaving the bundler's memory and settings in the calling process. */
export function buildStaleApart(names: TargetName[]): void {
  if (!names.some(isStale)) return;
  execFileSync(process.execPath, [join(import.meta.dirname, "main.ts"), ...names], { stdio: "inherit" });
}

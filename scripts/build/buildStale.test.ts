/*
 * Runs the build script in two processes at once on a prepared `dist`, where the lock lets one
 * build while the other waits.
 */
import { execFile } from "node:child_process";
import { mkdirSync, writeFileSync } from "node:fs";
import { promisify } from "node:util";
import { expect, test } from "vitest";

test("two builds at once build a target once, whatever a build that was broken off has left", async () => {
  for (const folder of ["icons", "icons.next/zentrova"]) mkdirSync(`dist/${folder}`, { recursive: true });
  // No SHA-1 hash equals this text, so the target is stale.
  writeFileSync("dist/icons/.built-from", "an earlier state");
  const build = () => promisify(execFile)(process.execPath, ["scripts/build/main.ts", "icons"]);
  const [first, second] = await Promise.all([build(), build()]);
  expect(first.stdout + second.stdout).toBe("Building dist/icons...\n");
});

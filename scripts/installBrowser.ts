// Installs a browser for the tests when the machine has none.
import { execSync } from "node:child_process";
import { existsSync, readFileSync } from "node:fs";
import { chromium } from "@playwright/test";
import { findChromium } from "#shell/browser/system.ts";

function isRootOnDebian(): boolean {
  const release = "/etc/os-release";
  // Windows has no `getuid`, so the answer there is false. The pattern takes whole lines: a
  // derivative with `ID_LIKE=debian` does not match.
  return process.getuid?.() === 0 && existsSync(release) && /^ID=debian$/m.test(readFileSync(release, "utf8"));
}

if (!findChromium() && !existsSync(chromium.executablePath())) {
  console.log("Installing Chromium for the browser tests...");
  const command = isRootOnDebian()
    ? "apt-get update -qq && apt-get install -y -qq --no-install-recommends chromium fonts-liberation"
    : "npx playwright install chromium";
  // A command that fails throws here and ends the script. Its normal output is dropped, its errors
  // are shown.
  execSync(command, {
    stdio: ["ignore", "ignore", "inherit"],
    env: { ...process.env, DEBIAN_FRONTEND: "noninteractive" },
  });
}

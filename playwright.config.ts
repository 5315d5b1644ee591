import { availableParallelism } from "node:os";
import { defineConfig } from "@playwright/test";
import { findChromium } from "#shell/browser/system.ts";

// Faults in date handling hide under UTC. The programs under test inherit this.
process.env.TZ = "Asia/Kolkata";

const disabledFeatures = [
  // Each window would load its address bar's pop-ups, which costs more than the start of our page.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
  // The switch replaces Playwright's own. These keep its automation steady, and the browser off the network.
  "AvoidUnnecessaryBeforeUnloadCheckSync",
  "AvoidCorsURLLoaderRestartOnRedirect",
  "DestroyProfileOnBrowserClose",
  "PaintHolding",
  "SuppressFullscreenFromUnfocusedView",
  "ThirdPartyStoragePartitioning",
  "HttpsUpgrades",
  "AimEnabled",
  "LensOverlay",
  "MediaRouter",
  "NetworkTimeServiceQuerying",
  "OptimizationHints",
  "PreconnectToSearch",
];

export default defineConfig({
  testDir: "e2e",
  testMatch: "*.e2e.ts",
  globalSetup: "./e2e/support/globalSetup.ts",
  outputDir: "test-results",
  fullyParallel: true,
  // Each test runs a browser, a server and at least one back end.
  workers: Math.max(1, Math.floor(availableParallelism() / 2)),
  forbidOnly: Boolean(process.env.CI),
  // A test that passes only the second time is listed as flaky.
  retries: 1,
  // The longest journey takes two minutes. A single step gives up sooner, though not because the machine is busy.
  timeout: 900_000,
  expect: { timeout: 60_000 },
  reporter: "list",
  use: {
    viewport: { width: 1280, height: 720 },
    timezoneId: "Asia/Kolkata",
    locale: "en-IN",
    actionTimeout: 60_000,
    screenshot: "only-on-failure",
    reducedMotion: "reduce",
    launchOptions: {
      executablePath: findChromium(),
      args: ["--disable-gpu", `--disable-features=${disabledFeatures}`],
    },
  },
});

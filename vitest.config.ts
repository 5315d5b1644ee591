import { defineConfig } from "vitest/config";
import { clockSettings, TEST_START } from "./src/testing/clock/shiftDate.ts";

// Faults in date handling hide under UTC. SQLite on Windows cannot read the name and would count in UTC: there the zone is
// that of the system's settings.
if (process.platform !== "win32") process.env.TZ = "Asia/Kolkata";

export default defineConfig({
  cacheDir: ".cache/vitest",
  test: {
    include: ["{src,scripts}/**/*.test.{ts,tsx}"],
    env: clockSettings({ TIME_SHIFT: String(Date.parse(TEST_START) - Date.now()) }),
    expect: { poll: { timeout: 30_000 } },
    testTimeout: 90_000,
    hookTimeout: 90_000,
  },
});

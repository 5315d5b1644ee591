import { defineConfig } from "vitest/config";

// Faults in date handling hide under UTC.
process.env.TZ = "Asia/Kolkata";

export default defineConfig({
  cacheDir: ".cache/vitest",
  test: {
    include: ["{src,scripts}/**/*.test.{ts,tsx}"],
    testTimeout: 90_000,
    hookTimeout: 90_000,
  },
});

import { defineConfig } from "@playwright/test";
import tests from "../../playwright.config.ts";

/** `npm run pictures` runs on the harness of the browser tests, but is not one of them. */
export default defineConfig(tests, {
  testDir: ".",
  testMatch: "takePictures.ts",
  globalSetup: "../support/globalSetup.ts",
  outputDir: "../../test-results",
});

import { expect, test } from "vitest";
import { resolveSettings } from "./settings.ts";

test.each([
  [{}, {}, { flavor: "vestramolin", track: "stable", apiUrl: undefined }],
  [{}, { FLAVOR: "zentrova", TRACK: "beta" }, { flavor: "zentrova", track: "beta" }],
  [
    { flavor: "zentrova", track: "nightly" },
    { FLAVOR: "vestramolin", TRACK: "beta" },
    { flavor: "zentrova", track: "stable" },
  ],
  [{}, { API_URL: "http://shop/api" }, { apiUrl: "http://shop/api/" }],
  [{}, { ZENTROVA_UPDATE_URL: "http://z", VESTRAMOLIN_UPDATE_URL: "http://v/" }, { updateFeedUrl: "http://v/" }],
  [{}, { ENABLE_REMOTE_LOGS: "TRUE", REMOTE_LOG_URL: "http://logs" }, { logCollectorUrl: undefined }],
  [{}, { ENABLE_REMOTE_LOGS: "true", REMOTE_LOG_URL: "http://logs" }, { logCollectorUrl: "http://logs/" }],
])("manifest %j with environment %j", (manifest, env, expected) => {
  expect(resolveSettings({ name: "zentrova", version: "1.0.0", ...manifest }, env)).toMatchObject(expected);
});

/*
 * Takes settings through the installer's configuration and the shipped environment, then resolves
 * them again as the installed program does.
 */
import { parseEnv } from "node:util";
import { expect, test } from "vitest";
import { resolveSettings } from "#backend/settings.ts";
import { builderConfig, shippedEnvironment } from "./builderConfig.ts";

test("an installed program resolves the edition, track and feed that its installer was made for", () => {
  // `FLAVOR` contradicts the edition passed in below, which has to win. `DATA_DIR` and `KEY`
  // belong to the building machine and must not be shipped.
  const env = {
    FLAVOR: "vestramolin",
    ZENTROVA_UPDATE_URL: "https://feed.example/z",
    DATA_DIR: "/here",
    KEY: "secret",
  };
  const manifest = { name: "zentrova", version: "1.0.0" };
  const config = builderConfig(
    resolveSettings({ ...manifest, flavor: "zentrova", track: "beta" }, env),
    "win32",
    ".env",
  );
  expect(config).toMatchObject({
    appId: "com.vorn.zentrova",
    publish: { url: "https://feed.example/z/updates/beta/win32", channel: "zt-beta" },
    directories: { output: "release/zentrova/updates/beta/win32" },
  });

  const shipped = parseEnv(shippedEnvironment(env));
  expect(Object.keys(shipped)).toEqual(["ZENTROVA_UPDATE_URL"]);
  // Edition and track come back through `extraMetadata`, the feed's address through the
  // environment file.
  expect(resolveSettings({ ...manifest, ...config.extraMetadata }, shipped)).toMatchObject({
    flavor: "zentrova",
    track: "beta",
    updateFeedUrl: "https://feed.example/z/",
  });
});

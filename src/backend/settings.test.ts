/*
 * Checks how the manifest and the environment combine into settings, and how an environment file
 * fills `process.env`. The file tests write real files into temporary folders and clear variables
 * first, since loading leaves alone what is already set.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { homedir, tmpdir } from "node:os";
import { join, resolve } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { loadEnvironmentFile, resolveSettings } from "./settings.ts";

// The manifest wins over the environment even with a value that is not known: "nightly" hides the
// "beta" of `TRACK` and then falls back to "stable". Remote logs need exactly "true", so "TRUE"
// leaves them off.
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

test.each([
  [".env", "\uFEFF", "utf8"],
  [".env.txt", "\uFEFF", "utf16le"],
] as const)("a plain text editor's %s counts from its first line, and ~ is the home folder", (name, mark, encoding) => {
  const folder = mkdtempSync(join(tmpdir(), "settings-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const lines = ["API_URL=http://192.168.1.10:8470/", "PORT=8470", "DATA_DIR=~/shop"];
  // If the mark stayed, it would become part of the first key and `API_URL` would not be set.
  writeFileSync(join(folder, name), `${mark}${lines.join("\r\n")}`, encoding);
  vi.stubEnv("API_URL", undefined);
  vi.stubEnv("PORT", "9000");
  vi.stubEnv("DATA_DIR", undefined);
  loadEnvironmentFile(folder);
  const DATA_DIR = `${homedir()}/shop`;
  expect(process.env).toMatchObject({ API_URL: "http://192.168.1.10:8470/", PORT: "9000", DATA_DIR });
});

test("the folder called ~ that earlier versions made is used on, unless the home folder has books by now", () => {
  const folder = mkdtempSync(join(tmpdir(), "settings-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const cwd = vi.spyOn(process, "cwd").mockReturnValue(folder);
  onTestFinished(() => void cwd.mockRestore());
  for (const name of ["HOME", "USERPROFILE"]) vi.stubEnv(name, join(folder, "home"));
  writeFileSync(join(folder, ".env"), "DATA_DIR=~/shop");
  // The rounds share one folder and build on each other. First there is no `~` folder, so home is
  // used; then `~/shop` exists and home has no books, so `~` wins; last, `server/businesses`
  // counts as books and home wins again.
  for (const [made, used] of [
    ["home/shop/server", "home"],
    ["~/shop/server", "~"],
    ["home/shop/server/businesses", "home"],
  ] as const) {
    mkdirSync(join(folder, made), { recursive: true });
    // The value from the round before would otherwise win over the file.
    vi.stubEnv("DATA_DIR", undefined);
    loadEnvironmentFile(folder);
    expect(resolve(String(process.env.DATA_DIR))).toBe(join(folder, used, "shop"));
  }
});

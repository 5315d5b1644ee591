import type { Configuration } from "electron-builder";
import type { Settings } from "#backend/settings.ts";
import { updateChannel, updateFeed } from "#backend/updates/updateManager.ts";
import { appIdOf, editions } from "#shared/editions.ts";

/** The settings that an installed program takes along. The rest describe the machine that builds it. */
const SHIPPED_SETTINGS = [
  "API_URL",
  "MY_ACC_APP_URL",
  "SYNC_TIMEOUT_MS",
  "SYNC_UPLOAD_TIMEOUT_MS",
  "ENABLE_REMOTE_LOGS",
  "REMOTE_LOG_URL",
  "ZENTROVA_UPDATE_URL",
  "VESTRAMOLIN_UPDATE_URL",
];

export function shippedEnvironment(env: NodeJS.ProcessEnv): string {
  return SHIPPED_SETTINGS.flatMap((key) => (env[key] ? [`${key}="${env[key]}"\n`] : [])).join("");
}

/** The installer of one edition and track. Its folder is laid out as the update feed expects it. */
export function builderConfig(settings: Settings, platform: string, envFile: string): Configuration {
  const { flavor, track, updateFeedUrl } = settings;
  const { title } = editions[flavor];
  return {
    appId: appIdOf(flavor),
    productName: title,
    artifactName: `${updateChannel(settings)}-\${version}-\${arch}.\${ext}`,
    extraMetadata: { name: flavor, productName: title, main: "dist/program/electron.js", flavor, track },
    icon: `dist/icons/${flavor}/icon.png`,
    directories: { output: updateFeed(settings, `release/${flavor}/`, platform).url },
    files: ["dist/{program,page,host,assets-data}/**", `dist/icons/${flavor}/**`],
    extraResources: [{ from: envFile, to: ".env" }],
    // Electron's fuses keep their defaults: the worker needs `RunAsNode`, and the page `GrantFileProtocolExtraPrivileges`.
    // The native modules come prebuilt, against the interface that Node and Electron share.
    npmRebuild: false,
    asarUnpack: ["**/*.node", "**/@napi-rs/**"],
    // A package without a feed may be given one later by its settings. The updater then still needs the file made of this.
    publish: { provider: "generic", ...updateFeed(settings, updateFeedUrl ?? "https://feed.invalid/", platform) },
    win: { target: "nsis" },
    nsis: { oneClick: false, allowToChangeInstallationDirectory: true },
    mac: {
      // Updates are installed from the archive.
      target: ["dmg", "zip"],
      category: "public.app-category.business",
    },
    linux: { target: "AppImage", category: "Office", executableName: flavor },
  };
}

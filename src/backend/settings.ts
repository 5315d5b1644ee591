import { existsSync, readFileSync } from "node:fs";
import { homedir } from "node:os";
import { join, resolve } from "node:path";
import { parseEnv } from "node:util";
import { editions, type Flavor, toFlavor } from "#shared/editions.ts";
import { decodeText } from "#shared/files/decodeText.ts";

interface Manifest {
  name: string;
  version: string;
  flavor?: string;
  track?: string;
}

/** What the package manifest and the environment say; `.env.example` explains each key. */
export interface Settings {
  name: string;
  version: string;
  flavor: Flavor;
  track: "stable" | "beta";
  dataDir?: string;
  apiUrl?: string;
  /** Where the built-in server listens, if other terminals are to reach it. */
  serverHost?: string;
  serverPort?: string;
  serverPublicUrl?: string;
  pageUrl?: string;
  myAccAppUrl?: string;
  updateFeedUrl?: string;
  /** Set only while remote logs are switched on. */
  logCollectorUrl?: string;
}

/** What a terminal or a server leaves in its data folder once it has a business, and not by a mere start. */
const booksIn = ["vorn/data/currentTenant.bmk", "server/businesses"];

/**
 * As a shell reads a path, since the file is read by none. Earlier versions took `~` for a folder of that name: it is used
 * on, unless there are books in the home folder by now.
 */
function withHome(value = ""): string {
  if (!/^~($|[/\\])/.test(value)) return value;
  const path = homedir() + value.slice(1);
  const isInUse = booksIn.some((file) => existsSync(join(path, file)));
  return !isInUse && existsSync(resolve(value)) ? resolve(value) : path;
}

const withSlash = (url: string | undefined) => (url ? url.replace(/\/*$/, "/") : undefined);

export function resolveSettings(manifest: Manifest, env: NodeJS.ProcessEnv): Settings {
  const flavor = toFlavor(manifest.flavor || env.FLAVOR);
  return {
    name: manifest.name,
    version: manifest.version,
    flavor,
    track: (manifest.track || env.TRACK) === "beta" ? "beta" : "stable",
    dataDir: env.DATA_DIR || undefined,
    apiUrl: withSlash(env.API_URL),
    serverHost: env.HOST || undefined,
    serverPort: env.PORT || undefined,
    serverPublicUrl: env.PUBLIC_URL || undefined,
    pageUrl: env.APP_URL || undefined,
    myAccAppUrl: env.MY_ACC_APP_URL || undefined,
    updateFeedUrl: withSlash(env[`${flavor.toUpperCase()}_UPDATE_URL`]),
    logCollectorUrl: env.ENABLE_REMOTE_LOGS === "true" ? withSlash(env.REMOTE_LOG_URL) : undefined,
  };
}

/**
 * A variable that is already set wins over the file. An editor may have added `.txt` to the file's name, or a mark before
 * its first line: without that line, a terminal would keep books of its own instead of the shop's.
 */
export function loadEnvironmentFile(folder: string): void {
  const file = [".env", ".env.txt"].map((name) => join(folder, name)).find(existsSync);
  if (!file) return;
  const variables = parseEnv(decodeText(readFileSync(file)));
  for (const [name, value] of Object.entries(variables)) process.env[name] ??= withHome(value);
}

interface Folders {
  appDir: string;
  envDir: string;
  /** Where the system keeps the data of the user's programs. */
  appDataDir: string;
}

/** The data folder has an environment file too: an update of the installed program replaces the one beside it. */
export function loadSettings({ appDir, envDir, appDataDir }: Folders): Settings & { dataDir: string } {
  const manifest = JSON.parse(readFileSync(join(appDir, "package.json"), "utf8"));
  loadEnvironmentFile(envDir);
  const { flavor, dataDir = join(appDataDir, editions[flavor].title) } = resolveSettings(manifest, process.env);
  loadEnvironmentFile(dataDir);
  return { ...resolveSettings(manifest, process.env), flavor, dataDir: resolve(dataDir) };
}

// Builds what is stale and runs the program in the browser host.
import { enableCompileCache } from "node:module";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { loadEnvironmentFile } from "#backend/settings.ts";
import { browserTargets, buildStaleApart } from "./build/buildStale.ts";
import { root } from "./build/targets.ts";

/** The host passes the page through from this server; only hot reload talks to it directly. */
async function startDevelopmentServer(): Promise<string | undefined> {
  const { createServer } = await import("vite");
  const server = await createServer({ configFile: join(root, "vite.config.ts"), server: { host: "127.0.0.1" } });
  await server.listen();
  return server.resolvedUrls?.local[0];
}

const { values } = parseArgs({ options: { flavor: { type: "string" }, dev: { type: "boolean" } } });
loadEnvironmentFile(process.cwd());
process.env.FLAVOR = values.flavor || process.env.FLAVOR || "zentrova";

buildStaleApart(browserTargets.filter((name) => !(values.dev && name === "page")));
if (values.dev) process.env.APP_URL = await startDevelopmentServer();
enableCompileCache(join(root, ".cache", "node"));
await import("#shell/browser/main.ts");

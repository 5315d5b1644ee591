// Builds what is stale and runs the program in the browser host.
import { join } from "node:path";
import { parseArgs } from "node:util";
import { loadEnvironmentFile } from "#backend/settings.ts";
import { allTargets, buildStaleApart } from "./build/buildStale.ts";
import { root, runBuilt } from "./build/targets.ts";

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

if (values.dev) {
  // The page and the program run from their sources.
  buildStaleApart(["host", "icons", "assets-data"]);
  process.env.APP_URL = await startDevelopmentServer();
  await import("#shell/browser/main.ts");
} else {
  buildStaleApart(allTargets);
  await runBuilt("browser");
}

// Builds the program if it is stale, and runs the server alone.
import { loadEnvironmentFile } from "#backend/settings.ts";
import { buildStaleApart } from "./build/buildStale.ts";
import { runBuilt } from "./build/targets.ts";

loadEnvironmentFile(process.cwd());
buildStaleApart(["program"]);
await runBuilt("server");

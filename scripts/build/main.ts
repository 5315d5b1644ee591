// Builds the targets named on the command line, or all of them, as far as they are stale.
import { allTargets, buildStale } from "./buildStale.ts";
import type { TargetName } from "./targets.ts";

const named = process.argv.slice(2) as TargetName[];
await buildStale(named.length > 0 ? named : allTargets);

// Builds the targets named on the command line, or all of them, as far as they are stale.
import { buildStale } from "./buildStale.ts";
import { type TargetName, targets } from "./targets.ts";

const named = process.argv.slice(2);
await buildStale((named.length > 0 ? named : Object.keys(targets)) as TargetName[]);

/*
 * Passes `allTargets` to `buildStaleApart` and returns its result when called.
 */
import { allTargets, buildStaleApart } from "../../scripts/build/buildStale.ts";

export default () => buildStaleApart(allTargets);

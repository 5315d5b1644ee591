import { browserTargets, buildStaleApart } from "../../scripts/build/buildStale.ts";

export default () => buildStaleApart(browserTargets);

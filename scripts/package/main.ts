// Makes this system's installers: `npm run package -- [--flavor zentrova] [--track beta]`. Both editions by default.
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { parseArgs } from "node:util";
import { build } from "electron-builder";
import { loadEnvironmentFile, resolveSettings } from "#backend/settings.ts";
import { editions } from "#shared/editions.ts";
import manifest from "../../package.json" with { type: "json" };
import { allTargets, buildStaleApart } from "../build/buildStale.ts";
import { root } from "../build/targets.ts";
import { builderConfig, shippedEnvironment } from "./builderConfig.ts";

const { values } = parseArgs({ options: { flavor: { type: "string" }, track: { type: "string" } } });
const { flavor: chosen, track } = values;
// Without `--flavor`, or with an empty one, the check is passed over and every edition gets built.
if (chosen && !(chosen in editions)) throw new Error(`The editions are ${Object.keys(editions).join(" and ")}`);
if (track && track !== "stable" && track !== "beta") throw new Error("The tracks are stable and beta");

// Must come before the settings and the shipped environment are worked out, since both read
// `process.env`.
loadEnvironmentFile(root);
buildStaleApart(allTargets);

const envFile = join(root, ".cache", "shipped.env");
mkdirSync(join(root, ".cache"), { recursive: true });
writeFileSync(envFile, shippedEnvironment(process.env));

// `--flavor zentrova` gives one pass; no flag gives one for each key of `editions`.
for (const flavor of chosen ? [chosen] : Object.keys(editions)) {
  // Being spread last, `flavor` and `track` win over fields of the same name in the manifest, even
  // when `track` is undefined.
  const settings = resolveSettings({ ...manifest, flavor, track }, process.env);
  if (!settings.updateFeedUrl) console.warn(`${flavor.toUpperCase()}_UPDATE_URL is not set: it will find no updates.`);
  // Awaited inside the loop, so the editions are built one after another. With "never",
  // electron-builder uploads nothing.
  await build({ projectDir: root, config: builderConfig(settings, process.platform, envFile), publish: "never" });
}

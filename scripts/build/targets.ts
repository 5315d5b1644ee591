import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { InlineConfig, Plugin } from "vite";
import { editions } from "#shared/editions.ts";
import manifest from "../../package.json" with { type: "json" };
import { buildPincodeDirectory } from "./pincodes.ts";

export const root = join(import.meta.dirname, "..", "..");

/** One folder of `dist`, and the files and folders that it is made from. */
interface Target {
  sources: string[];
  build(outDir: string): Promise<void>;
}

async function vite(config: InlineConfig): Promise<void> {
  const { build } = await import("vite");
  await build({ logLevel: "warn", ...config });
}

/** One self-contained file for code that runs inside a page. */
function bundleScript(entry: string, outDir: string, fileName: string, format: "iife" | "cjs"): Promise<void> {
  return vite({
    root,
    configFile: false,
    build: {
      outDir,
      emptyOutDir: false,
      target: "es2024",
      minify: false,
      lib: { entry, name: "host", formats: [format], fileName: () => fileName },
      rolldownOptions: { external: ["electron"] },
    },
  });
}

/** What is started: the program in each host, its worker, and the server alone. */
const entries = {
  electron: "src/shell/electron/main.ts",
  browser: "src/shell/browser/main.ts",
  reconciliationWorker: "src/backend/sync/worker/reconciliationWorker.ts",
  server: "src/server/main.ts",
};

/** Runs one of them in this process, as it was built. */
export const runBuilt = (name: keyof typeof entries) => import(`../../dist/program/${name}.js`);

/** The query builder names these of other databases, and never loads them. */
const unusedDrivers = [
  "mariadb/callback",
  "mysql",
  "mysql2",
  "oracledb",
  "pg",
  "pg-query-stream",
  "sqlite3",
  "tedious",
];

/** With the lines of the packages too, the first error of a run would hold everything up for 0.2 s. */
const ownSourceMaps: Plugin = {
  name: "own-source-maps",
  transform: { filter: { id: /node_modules/ }, handler: (code) => ({ code, map: { mappings: "" } }) },
};

/** All that runs in Node or in Electron's main process. Only what an installer takes along as packages stays outside. */
async function bundleProgram(outDir: string): Promise<void> {
  await vite({
    root,
    configFile: false,
    ssr: { noExternal: true, external: ["electron", ...Object.keys(manifest.dependencies)] },
    plugins: [ownSourceMaps],
    build: {
      outDir,
      ssr: true,
      target: "node24",
      sourcemap: true,
      license: true,
      rolldownOptions: {
        input: entries,
        external: unusedDrivers,
        output: {
          // Side by side, because the code finds the other built folders from its own place.
          entryFileNames: "[name]-main.js",
          // Steady names, since a running program may load a part after the next build has taken this one's place.
          chunkFileNames: "[name]-part.js",
          minifyInternalExports: false,
          sourcemapExcludeSources: true,
          minify: { compress: false, mangle: false, codegen: { removeWhitespace: true } },
        },
      },
    },
  });
  // Node maps errors to their sources only in what it loads after being told to. It no longer sees which code is a
  // package's, and would warn users of calls that are outdated there.
  // What is written to a console that has gone is lost, and no more than that.
  // SQLite on Windows cannot read the zone's name in TZ, and would count days in UTC. Both then go by the system's.
  const settings = `process.setSourceMapsEnabled(true);
process.noDeprecation = true;
for (const output of [process.stdout, process.stderr]) output.on("error", () => {});
if (process.platform === "win32") delete process.env.TZ;
`;
  for (const name of Object.keys(entries))
    writeFileSync(join(outDir, `${name}.js`), `${settings}await import("./${name}-main.js");\n`);
  await bundleScript("src/shell/electron/preload.ts", outDir, "preload.cjs", "cjs");
}

const ICON_SIZE = 1024;

/** The installers derive their own icon formats from the large picture. */
async function drawIcons(outDir: string): Promise<void> {
  const { createCanvas, loadImage } = await import("@napi-rs/canvas");
  for (const flavor of Object.keys(editions)) {
    const drawing = (kind: string) => join(root, "src/ui/core/branding", `${flavor}-${kind}.svg`);
    const mark = readFileSync(drawing("mark"), "utf8").replace(
      /width="\d+" height="\d+"/,
      `width="${ICON_SIZE}" height="${ICON_SIZE}"`,
    );
    const canvas = createCanvas(ICON_SIZE, ICON_SIZE);
    canvas.getContext("2d").drawImage(await loadImage(Buffer.from(mark)), 0, 0, ICON_SIZE, ICON_SIZE);
    mkdirSync(join(outDir, flavor));
    writeFileSync(join(outDir, flavor, "icon.png"), await canvas.encode("png"));
    copyFileSync(drawing("logo"), join(outDir, flavor, "logo.svg"));
  }
}

export const targets = {
  page: {
    sources: ["src/ui", "src/shared", "vite.config.ts"],
    build: (outDir) => vite({ configFile: join(root, "vite.config.ts"), build: { outDir } }),
  },
  host: {
    sources: ["src/shell", "src/shared"],
    build: (outDir) => bundleScript("src/shell/browser/page/main.ts", outDir, "bridge.js", "iife"),
  },
  icons: { sources: ["src/ui/core/branding"], build: drawIcons },
  "assets-data": { sources: ["src/shared/gst/states.ts"], build: buildPincodeDirectory },
  program: { sources: ["src/shell", "src/backend", "src/server", "src/shared"], build: bundleProgram },
} satisfies Record<string, Target>;

export type TargetName = keyof typeof targets;

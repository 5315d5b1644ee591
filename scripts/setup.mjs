// Makes a fresh clone ready to run. It runs before anything is installed: no dependencies, and Node 20 must do.
import { spawnSync } from "node:child_process";
import { existsSync, lstatSync, readFileSync } from "node:fs";
import { dirname, join } from "node:path";
import { fileURLToPath } from "node:url";

const root = join(dirname(fileURLToPath(import.meta.url)), "..");
const modules = join(root, "node_modules");
const isWindows = process.platform === "win32";
const pinnedNode = join(modules, "node", "bin", isWindows ? "node.exe" : "node");

const readPackages = (file) => JSON.parse(readFileSync(file, "utf8")).packages;

function isInstalled() {
  if (!existsSync(modules)) return false;
  // A linked folder belongs to whoever made the link.
  if (lstatSync(modules).isSymbolicLink()) return true;
  const record = join(modules, ".package-lock.json");
  if (!existsSync(record) || !existsSync(pinnedNode)) return false;
  const installed = readPackages(record);
  return Object.entries(readPackages(join(root, "package-lock.json"))).every(
    ([path, { version, optional }]) => path === "" || optional || installed[path]?.version === version,
  );
}

function run(command, args, options) {
  const { status, error } = spawnSync(command, args, { cwd: root, stdio: "inherit", ...options });
  if (error) console.error(error.message);
  if (status !== 0) process.exit(status ?? 1);
}

// The bundler cuts a path off there, as it would an address.
if (root.includes("#")) {
  console.error(`Please rename the folder first: the program cannot be built where a path holds "#", as in ${root}`);
  process.exit(1);
}
if (!isInstalled()) {
  console.log("Installing the dependencies; this takes a minute or two...");
  run("npm ci --include=dev --no-audit --no-fund --loglevel=error", [], { shell: true });
}
if (process.argv.includes("--browser")) run(pinnedNode, ["scripts/installBrowser.ts"]);

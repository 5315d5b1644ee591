import { globSync, readFileSync } from "node:fs";
import { posix, sep } from "node:path";
import { bridge, layers, openFolders, reach } from "./order.ts";

const IMPORT = /(?:^(?:import|export)\b[^;"]*\bfrom |^import |\bimport\()"([^"]+)"/gm;

/** `src/ui/pos/engine/bills.ts` lies in the room `pos` of the house `src/ui`. */
function placeOf(path: string) {
  const [top, folder, room = ""] = path.split("/");
  return { house: `${top}/${folder}`, room: room.replace(/\..*/, "") };
}

const isInFeature = (path: string) => /^src\/ui\/.+\//.test(path) && !openFolders.includes(placeOf(path).room);

function packageFault(file: string, name: string): string | null {
  if (/^electron(-updater)?$/.test(name) && !file.startsWith("src/shell/electron/")) {
    return "only the Electron host imports Electron";
  }
  return name.startsWith("node:") && /^src\/(ui|shared)\//.test(file) ? "this code runs in the page" : null;
}

function fileFault(file: string, target: string): string | null {
  const from = placeOf(file);
  const to = placeOf(target);
  if (from.house !== to.house) {
    if (file === bridge.file && target === bridge.types) return null;
    return reach[from.house]?.some((start) => target.startsWith(start)) ? null : `${from.house} does not reach there`;
  }
  const rows = layers[from.house];
  if (!rows || from.room === to.room) return null;

  const rowOf = (room: string) => rows.findIndex((row) => row.includes(room));
  const stray = [from.room, to.room].find((room) => rowOf(room) < 0);
  if (stray) return `${stray} has no row in scripts/layers/order.ts`;
  if (rowOf(to.room) <= rowOf(from.room)) return `${to.room} does not lie below ${from.room}`;

  const door = `src/ui/${to.room}/index.ts`;
  return isInFeature(file) && isInFeature(target) && target !== door ? `use ${door}` : null;
}

/** What a source file imports: the names, and the files that some of them mean. */
function importsOf(file: string, source: string): { name: string; target?: string }[] {
  return [...source.matchAll(IMPORT)].map(([, name = ""]) => {
    if (name.startsWith("#")) return { name, target: `src/${name.slice(1)}` };
    return { name, target: name.startsWith(".") ? posix.join(posix.dirname(file), name) : undefined };
  });
}

/** The imports of one source file that run against the order, each with its reason. */
export function faultsOf(file: string, source: string): string[] {
  return importsOf(file, source).flatMap(({ name, target }) => {
    const fault = target ? fileFault(file, target) : packageFault(file, name);
    return fault ? [`${file} imports ${name}: ${fault}`] : [];
  });
}

/** Some files that import each other in a circle, or none. */
export function circleOf(sources: Map<string, string>): string[] {
  const open = new Map<string, string[]>();
  for (const [file, source] of sources) {
    open.set(
      file,
      importsOf(file, source).flatMap(({ target }) => target ?? []),
    );
  }
  const next = (file: string) => open.get(file)?.find((target) => open.has(target));
  // What is left once nothing more can be taken away always leads on to another file that is left.
  for (let size = 0; size !== open.size; ) {
    size = open.size;
    for (const file of open.keys()) if (!next(file)) open.delete(file);
  }
  const path: string[] = [];
  for (let file = open.keys().next().value; file; file = next(file)) {
    if (path.includes(file)) return [...path.slice(path.indexOf(file)), file];
    path.push(file);
  }
  return path;
}

/** The source files under test, by their paths. */
export function sourceTree(): Map<string, string> {
  const files = globSync(Object.keys(reach).map((house) => `${house}/**/*.{ts,tsx}`))
    .map((file) => file.replaceAll(sep, "/"))
    .filter((file) => !/\.test\.tsx?$|\/tests\//.test(file));
  return new Map(files.map((file) => [file, readFileSync(file, "utf8")]));
}

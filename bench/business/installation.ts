import { cpSync, existsSync, mkdirSync, mkdtempSync, renameSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { today } from "#shared/time/dates.ts";
import { OWNER_PHONE } from "#testing/server.ts";
import { SignInPage } from "../../e2e/pages/signIn.ts";
import { apiOf, createBusiness, dataOf } from "../../e2e/support/business.ts";
import { LocalServer } from "../../e2e/support/localServer.ts";
import { root } from "../../scripts/build/targets.ts";
import { elapsed, until } from "../support/timing.ts";
import { withWindow } from "../support/window.ts";
import { flavorOf, generateBusiness, type Size } from "./generate.ts";
import { generateWorkshop } from "./workshop.ts";

const cache = join(root, ".cache", "bench");
const UNFINISHED = ".unfinished";

const remove = (folder: string) => rmSync(folder, { recursive: true, force: true, maxRetries: 3 });

/** A folder that is made once a day, because the trade in it ends today. One that was left half made is made again. */
async function kept(name: string, make: (folder: string) => Promise<unknown>): Promise<string> {
  const ofToday = join(cache, today());
  const folder = join(ofToday, name);
  if (existsSync(folder)) return folder;
  if (!existsSync(ofToday)) remove(cache);
  const unfinished = folder + UNFINISHED;
  remove(unfinished);
  mkdirSync(unfinished, { recursive: true });
  await make(unfinished);
  renameSync(unfinished, folder);
  return folder;
}

/** Runs the server of a data folder in a process of its own. */
export async function withServer<Result>(folder: string, work: (server: LocalServer) => Promise<Result>) {
  const server = new LocalServer(folder);
  await server.start();
  try {
    return await work(server);
  } finally {
    await server.stop();
  }
}

/** Runs a server without any business, on a folder that is removed afterwards. */
export function withEmptyServer(work: (server: LocalServer) => Promise<void>): Promise<void> {
  const folder = mkdtempSync(join(tmpdir(), "zentrova-bench-"));
  return withServer(folder, work).finally(() => remove(folder));
}

function serverFolder(size: Size): Promise<string> {
  return kept(`${size}-server`, async (folder) => {
    console.log(`Generating the ${size} business...`);
    await withServer(folder, (server) => createBusiness(server, { flavor: flavorOf(size) }));
    generateBusiness(folder, size);
    if (size === "workshop") generateWorkshop(folder);
  });
}

/** Signs a new terminal in, and answers how long it then takes until records can be created. */
async function install(size: Size, folder: string): Promise<number> {
  cpSync(await serverFolder(size), folder, { recursive: true });
  console.log(`Pulling the ${size} business...`);
  return withServer(folder, (server) =>
    withWindow({ folder, apiUrl: server.url, flavor: flavorOf(size) }, async (terminal) => {
      await terminal.start();
      const signIn = new SignInPage(terminal.page, server);
      await signIn.skipTour();
      await signIn.signIn(OWNER_PHONE);
      const api = apiOf(terminal.page);
      const pull = await elapsed(async () => {
        await terminal.page.waitForURL(/dashboard/);
        await until(async () => (await dataOf(api.getSettingsConfig()))[0]?.initial_sync_completed);
      });
      await until(() => /Products Stock Synced|No stock logs to pull/.test(terminal.program.output));
      return pull;
    }),
  );
}

/** Installs anew, for this run and later ones. */
export async function timeFirstPull(size: Size): Promise<number> {
  let time = 0;
  remove(join(cache, today(), size));
  await kept(size, async (folder) => {
    time = await install(size, folder);
  });
  return time;
}

/** Lends out a copy of a data folder with a server, a terminal that has pulled it, and a browser that is signed in. */
export async function withInstallation<Result>(size: Size, work: (folder: string) => Promise<Result>) {
  const original = await kept(size, (folder) => install(size, folder));
  const copy = join(cache, `run-${process.pid}-${size}`);
  cpSync(original, copy, { recursive: true });
  try {
    return await work(copy);
  } finally {
    remove(copy);
  }
}

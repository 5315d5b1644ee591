import { join } from "node:path";
import { chromium } from "@playwright/test";
import type { Flavor } from "#shared/editions.ts";
import { findChromium } from "#shell/browser/system.ts";
import { Terminal } from "../../e2e/support/terminal.ts";
import config from "../../playwright.config.ts";
import { addProbe } from "./probe.ts";

interface WindowOptions {
  folder: string;
  /** Without one, the program runs its own server, as under `npm start`. */
  apiUrl?: string;
  flavor?: Flavor;
}

/** A terminal that is not started yet, with a browser whose profile lies in the data folder and so keeps the sign-in. */
export async function withWindow<Result>(
  { folder, apiUrl, flavor = "zentrova" }: WindowOptions,
  work: (terminal: Terminal) => Promise<Result>,
): Promise<Result> {
  const { viewport, timezoneId, locale } = config.use ?? {};
  // Without the switches that make the tests cheaper: a user's browser has none of them.
  const options = { executablePath: findChromium(), viewport, timezoneId, locale };
  const context = await chromium.launchPersistentContext(join(folder, "bench-browser"), options);
  context.setDefaultTimeout(60_000);
  context.on("weberror", (failure) => console.error("Page error:", failure.error()));
  const terminal = new Terminal({ page: await context.newPage(), dataDir: folder, flavor, apiUrl });
  await addProbe(terminal.page);
  try {
    return await work(terminal);
  } finally {
    await context.close();
    await terminal.program.stop();
  }
}

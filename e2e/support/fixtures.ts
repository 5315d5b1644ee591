import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BrowserContext, test as base, expect, type Page } from "@playwright/test";
import type { Flavor } from "#shared/editions.ts";
import { TEST_START } from "#testing/clock/shiftDate.ts";
import { Clock } from "./clock.ts";
import { LocalServer } from "./localServer.ts";
import { LEFT_THE_MACHINE, leavesTheMachine } from "./loopback.ts";
import type { Program } from "./program.ts";
import { typeByHand } from "./scanner.ts";
import { Terminal } from "./terminal.ts";

/** Holds a test's folders and processes, and what went wrong in them. */
class Workbench {
  readonly faults: string[] = [];
  readonly programs: Program[] = [];
  readonly #contexts: BrowserContext[] = [];
  readonly #root = mkdtempSync(join(tmpdir(), "zentrova-e2e-"));
  readonly clock = new Clock(this.#root);

  newFolder(): string {
    return mkdtempSync(join(this.#root, "data-"));
  }

  adopt(program: Program): void {
    program.env = this.clock.env;
    this.programs.push(program);
  }

  async watchedPage(context: BrowserContext): Promise<Page> {
    this.#contexts.push(context);
    await this.clock.govern(context);
    await context.addInitScript(typeByHand);
    context.on("weberror", (failure) => this.faults.push(`Page error: ${failure.error().stack}`));
    context.on("request", (request) => {
      if (leavesTheMachine(request.url())) this.faults.push(`${LEFT_THE_MACHINE} ${request.url()}`);
    });
    return context.newPage();
  }

  async clear(): Promise<void> {
    // Pages go first, or they would report the loss of their program.
    await Promise.all(this.#contexts.map((context) => context.close()));
    await Promise.all(this.programs.map((program) => program.stop("SIGKILL")));
    const lines = this.programs.flatMap(({ output }) => output.split("\n"));
    this.faults.push(
      ...lines.filter((line) => line.includes(LEFT_THE_MACHINE) || /\[boot\] Un(handled|caught)/.test(line)),
    );
    rmSync(this.#root, { recursive: true, force: true, maxRetries: 3 });
  }
}

interface Fixtures {
  /** The edition under test: `test.use({ flavor: "vestramolin" })`. */
  flavor: Flavor;
  /** `test.use({ startsAt: "2027-07-01T10:00" })` starts everything then. `workbench.clock` moves it on. */
  startsAt: string;
  /** Where the programs are installed, if not here. */
  appDir: string | undefined;
  workbench: Workbench;
  server: LocalServer;
  /** Starts one more terminal, with a data folder and page storage of its own; by default on the test's server. */
  openTerminal(options?: { embeddedServer?: boolean; settingsFile?: string }): Promise<Terminal>;
  /** The first terminal, whose page is the `page` fixture. */
  terminal: Terminal;
}

/** Fails on any page error, any unhandled failure in a back end, and any request that leaves the machine. */
export const test = base.extend<Fixtures>({
  flavor: ["zentrova", { option: true }],
  startsAt: [TEST_START, { option: true }],
  appDir: [undefined, { option: true }],

  workbench: async ({ browser: _outlivesThePages, startsAt }, use, testInfo) => {
    const workbench = new Workbench();
    await workbench.clock.moveTo(startsAt);
    await use(workbench);
    await workbench.clear();
    if (testInfo.status !== testInfo.expectedStatus || workbench.faults.length > 0) {
      const path = testInfo.outputPath("programs.log");
      writeFileSync(path, workbench.programs.map(({ output }) => output).join("\n----\n"));
      await testInfo.attach("programs", { path, contentType: "application/octet-stream" });
    }
    expect(workbench.faults).toEqual([]);
  },

  server: async ({ workbench, appDir }, use) => {
    const server = new LocalServer(workbench.newFolder(), appDir);
    workbench.adopt(server.program);
    await server.start();
    await use(server);
  },

  openTerminal: async ({ browser, workbench, server, flavor, appDir }, use) => {
    await use(async (options) => {
      const terminal = new Terminal({
        page: await workbench.watchedPage(await browser.newContext()),
        dataDir: workbench.newFolder(),
        flavor,
        apiUrl: options?.embeddedServer || options?.settingsFile ? undefined : server.url,
        appDir,
      });
      if (options?.settingsFile) writeFileSync(join(terminal.dataDir, ".env"), options.settingsFile);
      workbench.adopt(terminal.program);
      await terminal.start();
      return terminal;
    });
  },

  terminal: async ({ openTerminal }, use) => use(await openTerminal()),
  page: async ({ terminal }, use) => use(terminal.page),
});

export { expect };

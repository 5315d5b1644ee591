import { renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { BrowserContext } from "@playwright/test";
import { clockSettings, shiftDate } from "#testing/clock/shiftDate.ts";

/** The machine's own time, in milliseconds. */
export const trueNow = () => Math.round(performance.timeOrigin + performance.now());

/**
 * One running clock for a test's own code, its server, its back ends and its pages. Playwright's clock would also
 * replace the pages' timers and the times of their events, by which a scan is told from typing.
 */
export class Clock {
  /** The settings that make a program, and the worker that it forks, follow this clock. */
  readonly env: NodeJS.ProcessEnv;
  readonly #file: string;
  /** For each context, the script that sets the clock of its next pages. */
  readonly #scripts = new Map<BrowserContext, { dispose(): Promise<void> }>();
  #shift = 0;

  constructor(folder: string) {
    this.#file = join(folder, "time-shift");
    this.env = clockSettings({ TIME_SHIFT_FILE: this.#file });
  }

  async govern(context: BrowserContext): Promise<void> {
    const script = `(${shiftDate})(() => ${this.#shift})`;
    await this.#scripts.get(context)?.dispose();
    this.#scripts.set(context, await context.addInitScript(script));
    await Promise.all(context.pages().map((page) => page.evaluate(script)));
  }

  /** Jumps to a local time such as "2027-07-01T10:00". No timer fires for the time in between. */
  async moveTo(moment: string): Promise<void> {
    this.#shift = Date.parse(moment) - trueNow();
    shiftDate(() => this.#shift);
    // The programs read the file at any moment, and must not find it half written.
    writeFileSync(`${this.#file}.new`, String(this.#shift));
    renameSync(`${this.#file}.new`, this.#file);
    await Promise.all([...this.#scripts.keys()].map((context) => this.govern(context)));
  }
}

import { renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { BrowserContext } from "@playwright/test";

/** One running clock for the server, the back ends and the pages of a test. It is the machine's until it is moved. */
export class Clock {
  readonly #file: string;
  readonly #contexts: BrowserContext[] = [];
  #shift?: number;

  constructor(folder: string) {
    this.#file = join(folder, "time-shift");
  }

  /** The settings that make a program, and the worker that it forks, follow this clock. */
  get env(): NodeJS.ProcessEnv {
    if (this.#shift === undefined) return {};
    return { NODE_OPTIONS: `--import ${import.meta.resolve("./shiftTime.ts")}`, TIME_SHIFT_FILE: this.#file };
  }

  async govern(context: BrowserContext): Promise<void> {
    this.#contexts.push(context);
    if (this.#shift !== undefined) await context.clock.setSystemTime(Date.now() + this.#shift);
  }

  /** Jumps to a local time such as "2027-07-01T10:00". No timer fires for the time in between. */
  async moveTo(moment: string): Promise<void> {
    this.#shift = new Date(moment).getTime() - Date.now();
    // The programs read the file at any moment, and must not find it half written.
    writeFileSync(`${this.#file}.new`, String(this.#shift));
    renameSync(`${this.#file}.new`, this.#file);
    await Promise.all(this.#contexts.map((context) => context.clock.setSystemTime(new Date(moment))));
  }
}

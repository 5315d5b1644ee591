import { spawn } from "node:child_process";
import { EventEmitter, once } from "node:events";
import { join } from "node:path";
import { pathToFileURL } from "node:url";

const root = join(import.meta.dirname, "..", "..");
const watchRequests = pathToFileURL(join(import.meta.dirname, "watchRequests.ts")).href;

/** One of the built programs as a process of its own, which can be ended and run again. */
export class Program {
  /** All that its runs have printed. */
  output = "";
  /** Resolves with the exit code of the latest run. */
  exited: Promise<number | null> = Promise.resolve(null);
  /** Settings for all its runs. */
  env: NodeJS.ProcessEnv = {};
  readonly #entry: string;
  readonly #folder: string;
  readonly #events = new EventEmitter();
  #child?: ReturnType<typeof spawn>;

  /** `folder` is its working directory and data folder, so a developer's `.env` plays no part. */
  constructor(name: "browser" | "server", folder: string, appDir = root) {
    this.#entry = join(appDir, "dist", "program", `${name}.js`);
    this.#folder = folder;
  }

  /** Resolves with the first group of `ready` once the program has printed it. */
  async start(env: NodeJS.ProcessEnv, ready: RegExp): Promise<string> {
    const from = this.output.length;
    const child = spawn(process.execPath, ["--import", watchRequests, this.#entry], {
      cwd: this.#folder,
      env: {
        ...process.env,
        NODE_COMPILE_CACHE: join(root, ".cache", "node"),
        DATA_DIR: this.#folder,
        ...this.env,
        ...env,
      },
    });
    this.#child = child;
    for (const stream of [child.stdout, child.stderr]) {
      stream.setEncoding("utf8").on("data", (text) => {
        this.output += text;
        this.#events.emit("output");
      });
    }
    this.exited = once(child, "close").then(([code]) => code);

    const ended = this.exited.then(() => "ended");
    for (;;) {
      const found = ready.exec(this.output.slice(from))?.[1];
      if (found) return found;
      if ((await Promise.race([once(this.#events, "output"), ended])) === "ended") {
        throw new Error(`${this.#entry} ended before it was ready:\n${this.output.slice(from)}`);
      }
    }
  }

  get pid(): number | undefined {
    return this.#child?.pid;
  }

  async stop(signal: NodeJS.Signals = "SIGTERM"): Promise<void> {
    this.#child?.kill(signal);
    await this.exited;
  }
}

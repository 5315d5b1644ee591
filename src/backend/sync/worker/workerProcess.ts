/*
 * Forks the worker as a child process, passes messages both ways and copies its error output to
 * the log. `isCurrent` ties the parts together: it is cleared by `stop` or by the child's end,
 * whichever comes first, and from then on neither listener is called.
 */
import { type ChildProcess, fork } from "node:child_process";
import { extname, join } from "node:path";
import type { BackendCore } from "../../core.ts";
import type { FromWorker, ToWorker } from "./messages.ts";

const STOP_GRACE_MS = 5000;

export interface WorkerProcess {
  send(message: ToWorker): void;
  /** Asks the worker to end, and kills it when it does not. Its listeners hear nothing more. */
  stop(): Promise<void>;
}

export interface WorkerListeners {
  onMessage(message: FromWorker): void;
  /**
   * Called at most once, and not after `stop`. The code is null when a signal ended the process or
   * it never started.
   */
  onExit(code: number | null): void;
}

export type WorkerStarter = (backend: BackendCore, listeners: WorkerListeners) => WorkerProcess;

function endsWithinGrace(child: ChildProcess): Promise<boolean> {
  return new Promise((resolve) => {
    // The timer resolves with false after 5 s; an exit before that clears it and resolves with
    // true.
    const timer = setTimeout(resolve, STOP_GRACE_MS, false);
    child.once("exit", () => {
      clearTimeout(timer);
      resolve(true);
    });
  });
}

export const spawnWorker: WorkerStarter = ({ logger }, { onMessage, onExit }) => {
  // Beside this file, as a source or built.
  const name = `reconciliationWorker${extname(import.meta.filename)}`;
  // Without the empty `execArgv` the child would inherit this process's Node flags, such as an
  // inspector port that is taken already.
  const child = fork(join(import.meta.dirname, name), { execArgv: [], stdio: ["ignore", "ignore", "pipe", "ipc"] });
  let isCurrent = true;

  function ended(code: number | null) {
    if (isCurrent) onExit(code);
    isCurrent = false;
  }

  child.stderr?.on("data", (lines) => logger.warn(`${name}: ${String(lines).trim()}`));
  child.on("message", (message: FromWorker) => isCurrent && onMessage(message));
  child.on("exit", (code, signal) => {
    // A SIGTERM counts as success only when `stop` sent it. This has to be decided before `ended`,
    // which clears `isCurrent`.
    if (code === 0 || (signal === "SIGTERM" && !isCurrent)) logger.info(`${name} exited successfully`);
    else logger.error(`${name} exited with code ${code}`);
    ended(code);
  });
  child.on("error", (error) => {
    logger.error(`${name} error:`, error);
    // A process that never started does not exit either.
    if (child.pid === undefined) ended(null);
  });

  return {
    // Drops the message once the channel is closed, where `child.send` would raise an error.
    send: (message) => child.connected && child.send(message),
    async stop() {
      // Cleared before the signal, so that the exit it causes is not reported as a loss of the
      // worker.
      isCurrent = false;
      if (child.pid === undefined) return;
      child.kill("SIGTERM");
      logger.info("Sync processes sent SIGTERM.");
      if (await endsWithinGrace(child)) return logger.info("Sync processes exited gracefully.");
      logger.warn("Sync processes did not exit in time - force killing.");
      child.kill("SIGKILL");
    },
  };
};

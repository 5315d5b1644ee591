import { type ChildProcessWithoutNullStreams, execFile, spawn } from "node:child_process";

const OUTPUT_LIMIT_BYTES = 10 * 1024 * 1024;
const TIME_LIMIT_MS = 60_000;

/** Starts the operating system's commands, never through a shell and always without a window. */
export interface ProcessStarter {
  /** The system whose commands these are. */
  readonly platform: NodeJS.Platform;
  /**
   * Answers the command's standard output. Fails with its error output, else its output, else the reason it did not start.
   * A command that hangs is ended, by default after a minute.
   */
  run(command: string, args: string[], timeoutMs?: number): Promise<string>;
  /** Starts a long-running command, with `env` added to the program's environment. */
  spawn(command: string, args: string[], env?: NodeJS.ProcessEnv): ChildProcessWithoutNullStreams;
}

export const systemProcesses: ProcessStarter = {
  platform: process.platform,
  run: (command, args, timeout = TIME_LIMIT_MS) =>
    new Promise((resolve, reject) => {
      execFile(
        command,
        args,
        { windowsHide: true, maxBuffer: OUTPUT_LIMIT_BYTES, timeout },
        (error, stdout, stderr) => {
          if (error) reject(new Error(stderr || stdout || error.message, { cause: error }));
          else resolve(stdout);
        },
      );
    }),
  spawn: (command, args, env) => spawn(command, args, { windowsHide: true, env: { ...process.env, ...env } }),
};

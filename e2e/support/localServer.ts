import { once } from "node:events";
import { connect, type Socket } from "node:net";
import { join } from "node:path";
import { expect } from "@playwright/test";
import { Database } from "#server/frame/database.ts";
import { Program } from "./program.ts";

/** The real local server in a process of its own. */
export class LocalServer {
  /** The API's address, ending with a slash. */
  url = "";
  readonly dataDir: string;
  readonly program: Program;
  #portKeeper?: Socket;
  #passwordsTaken = 0;

  constructor(dataDir: string, appDir?: string) {
    this.dataDir = dataDir;
    this.program = new Program("server", dataDir, appDir);
  }

  /** After a stop, it comes back at the same address with the same data. */
  async start(): Promise<void> {
    // As on a rented machine, which runs by UTC and sets no time zone. The server's dates must be India's all the same.
    const env = { TZ: "", HOST: "127.0.0.1", PORT: this.url ? new URL(this.url).port : "0" };
    this.url = await this.program.start(env, /^Server (\S+)\n/m);
  }

  /** Its port then refuses all calls, and stays out of reach of other tests' servers. */
  async stop(): Promise<void> {
    await this.program.stop();
    if (this.#portKeeper) return;
    // No program that asks for a free port is given that of a connection, here one to itself. This server may return.
    const { hostname: host, port } = new URL(this.url);
    const keeper = connect({ host, port: Number(port), localAddress: host, localPort: Number(port) });
    await once(keeper, "connect");
    this.#portKeeper = keeper.unref();
  }

  /** The latest one-time password, waiting for one that no earlier call has answered. */
  async oneTimePassword(): Promise<string> {
    const codes = () => [...this.program.output.matchAll(/^One-time password for .*: (\d+)\n/gm)];
    await expect
      .poll(() => codes().length, { message: "a new one-time password", intervals: [20] })
      .toBeGreaterThan(this.#passwordsTaken);
    this.#passwordsTaken = codes().length;
    return String(codes().at(-1)?.[1]);
  }
}

/** Direct access to the server's accounts, for states that no route brings about. */
export function changeAccounts(server: LocalServer, change: (accounts: Database) => unknown): void {
  const accounts = new Database(join(server.dataDir, "server", "accounts.db"));
  change(accounts);
  accounts.close();
}

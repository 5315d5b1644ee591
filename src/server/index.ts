import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { getRequestListener } from "@hono/node-server";
import { areas } from "./areas.ts";
import { createApp } from "./frame/app.ts";
import { Hub } from "./frame/hub.ts";
import { OneTimePasswords, type PasswordListener } from "./frame/oneTimePasswords.ts";
import type { Services } from "./frame/services.ts";
import { Storage } from "./frame/storage.ts";
import { Tasks } from "./frame/tasks.ts";
import { resources } from "./sync/resources/index.ts";

export { THIS_MACHINE } from "./frame/addresses.ts";
export { PASSWORD_LIFETIME_MS, type PasswordListener } from "./frame/oneTimePasswords.ts";

export const DEFAULT_PORT = 8470;

function checkedPublicUrl(address: string | undefined): string | undefined {
  if (!address) return undefined;
  if (!/^https?:/.test(URL.parse(address)?.protocol ?? "")) {
    throw new Error(`PUBLIC_URL must be a web address such as https://shop.example/, not "${address}".`);
  }
  return address.replace(/\/*$/, "/");
}

/** The API's address on the server's own machine, where one that listens on every address is reached over loopback. */
export function ownAddress(host = "127.0.0.1", port = DEFAULT_PORT): string {
  const name = host === "0.0.0.0" || host === "::" ? "127.0.0.1" : host;
  return `http://${name.includes(":") ? `[${name}]` : name}:${port}/`;
}

interface ServerOptions {
  /** The folder that the server keeps its databases in. */
  dataDir: string;
  /** Any free port when absent. */
  port?: number;
  host?: string;
  /** Where the public reaches the server. By default it is where each terminal does. */
  publicUrl?: string;
  /** Shows a code to its user, since the server cannot send SMS. By default it is printed on the console. */
  onOneTimePassword?: PasswordListener;
}

export interface RunningServer {
  /** The API's address, ending with a slash. */
  url: string;
  services: Services;
  close(): Promise<void>;
}

export function printOneTimePassword(phone: string, code: string, machine: string): void {
  console.log(`One-time password for ${phone} on ${machine}: ${code}`);
}

function runTimedWork(services: Services, isStart: boolean): void {
  for (const area of areas) {
    try {
      area.everyMinute?.(services, isStart);
    } catch (error) {
      console.error(`The timed work of ${area.name} failed`, error);
    }
  }
}

export async function startServer(options: ServerOptions): Promise<RunningServer> {
  const { dataDir, port = 0, host = "127.0.0.1", onOneTimePassword = printOneTimePassword } = options;
  const publicUrl = checkedPublicUrl(options.publicUrl);
  const storage = new Storage(dataDir, areas);
  const hub = new Hub();
  const passwords = new OneTimePasswords(onOneTimePassword);
  const services = { storage, hub, passwords, tasks: new Tasks(), publicUrl, resources };
  const app = createApp(areas, services);

  // The server may share its process with the back end, whose Request and Response must stay Node's own.
  const server = createServer(getRequestListener(app.fetch, { overrideGlobalObjects: false }));
  hub.listenOn(server);
  try {
    await once(server.listen(port, host), "listening");
  } catch (error) {
    storage.close();
    throw error;
  }

  runTimedWork(services, true);
  const timer = setInterval(() => runTimedWork(services, false), 60_000).unref();
  const stop = async () => {
    clearInterval(timer);
    services.tasks.stop();
    const closed = once(server.close(), "close");
    hub.close();
    server.closeAllConnections();
    await closed;
    storage.close();
  };
  let stopping: Promise<void> | undefined;
  return {
    url: ownAddress(host, (server.address() as AddressInfo).port),
    services,
    close: () => {
      stopping ??= stop();
      return stopping;
    },
  };
}

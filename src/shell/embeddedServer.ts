import { join } from "node:path";
import type { Settings } from "#backend/settings.ts";
import type { PasswordListener } from "#server/index.ts";
import { errorMessage } from "#shared/errors.ts";
import { hostFile, isPortRefused, listenOnRememberedPort, rememberedPort } from "./hostFiles.ts";
import type { Shell } from "./shell.ts";

const RETRY_MS = 10_000;

export interface EmbeddedServer {
  url: string;
  /** Why the server is not running yet. */
  trouble(): string | undefined;
  close(): Promise<void>;
}

/**
 * Runs the local server inside the program, for a terminal that has no other. Billing never needs it: when it cannot
 * start, the program does, and tries again until the server's port or its file is back.
 */
export async function startEmbeddedServer(shell: Shell, settings: Settings): Promise<EmbeddedServer> {
  const { serverHost: host, serverPort, serverPublicUrl: publicUrl } = settings;
  const { DEFAULT_PORT, ownAddress, PASSWORD_LIFETIME_MS, printOneTimePassword, startServer, THIS_MACHINE } =
    await import("#server/index.ts");
  const portFile = hostFile(shell.dataDir, "server.port");
  /** One for each machine, so that none takes away the notice of another. */
  const notices = new Map<string, AbortController>();

  const onOneTimePassword: PasswordListener = (phone, code, machine, used) => {
    printOneTimePassword(phone, code, machine);
    notices.get(machine)?.abort();
    const notice = new AbortController();
    notices.set(machine, notice);
    const password = `${code} is the code for ${phone}.`;
    const question = `${machine} asks for the code of ${phone}. Click to see it, if you know who is signing in.`;
    shell.notify({
      title: "One-time password",
      ...(machine === THIS_MACHINE ? { body: password } : { body: question, hiddenBody: password }),
      mustBeSeenMs: PASSWORD_LIFETIME_MS,
      signal: AbortSignal.any([notice.signal, used]),
    });
  };

  const listen = (port: number) =>
    startServer({ dataDir: join(shell.dataDir, "server"), host, port, publicUrl, onOneTimePassword });

  // Other terminals are given this address, so it must not change by itself.
  const fixedPort = host || serverPort ? Number(serverPort || DEFAULT_PORT) : undefined;

  async function start() {
    if (fixedPort) return listen(fixedPort);
    const { listening, hasMoved, remember } = await listenOnRememberedPort(portFile, listen);
    if (hasMoved) remember();
    return listening;
  }

  let server: Awaited<ReturnType<typeof listen>> | undefined;
  let trouble: string | undefined;
  let retry: NodeJS.Timeout | undefined;
  const port = fixedPort ?? rememberedPort(portFile) ?? DEFAULT_PORT;

  function tryLater(error: unknown): undefined {
    trouble = isPortRefused(error) ? `Port ${port} is in use by another program.` : errorMessage(error);
    console.error(`The server could not start: ${trouble}`);
    retry = setTimeout(async () => {
      server = await listen(port).catch(tryLater);
      // The page then finds the server at once, and has what is waiting sent.
      if (server) shell.send("network-changed");
    }, RETRY_MS);
  }

  server = await start().catch(tryLater);
  return {
    url: server?.url ?? ownAddress(host, port),
    trouble: () => (server ? undefined : trouble),
    async close() {
      clearTimeout(retry);
      await server?.close();
    },
  };
}

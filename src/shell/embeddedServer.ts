import { join } from "node:path";
import type { Settings } from "#backend/settings.ts";
import { hostFile, listenOnRememberedPort } from "./hostFiles.ts";
import type { Shell } from "./shell.ts";

/** Runs the local server inside the program, for a terminal that has no other. */
export async function startEmbeddedServer(shell: Shell, { serverHost, serverPort, serverPublicUrl }: Settings) {
  const { DEFAULT_PORT, printOneTimePassword, startServer } = await import("#server/index.ts");
  let shownCode = new AbortController();

  function onOneTimePassword(phone: string, code: string): void {
    printOneTimePassword(phone, code);
    shownCode.abort();
    shownCode = new AbortController();
    const body = `${code} is the code for ${phone}.`;
    shell.notify({ title: "One-time password", body, mustBeSeen: true, signal: shownCode.signal });
  }

  const listen = (port: number) =>
    startServer({
      dataDir: join(shell.dataDir, "server"),
      host: serverHost,
      port,
      publicUrl: serverPublicUrl,
      onOneTimePassword,
    });
  // Other terminals are given this address, so it must not change by itself.
  if (serverHost || serverPort) return listen(serverPort ? Number(serverPort) : DEFAULT_PORT);
  const { listening, hasMoved, remember } = await listenOnRememberedPort(
    hostFile(shell.dataDir, "server.port"),
    listen,
  );
  if (hasMoved) remember();
  return listening;
}

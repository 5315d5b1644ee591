import { join } from "node:path";
import { hostFile, listenOnRememberedPort } from "./hostFiles.ts";
import type { Shell } from "./shell.ts";

/** Runs the local server inside the program, for a terminal that has no other. */
export async function startEmbeddedServer(shell: Shell) {
  const { printOneTimePassword, startServer } = await import("#server/index.ts");
  return listenOnRememberedPort(hostFile(shell.dataDir, "server.port"), (port) =>
    startServer({
      dataDir: join(shell.dataDir, "server"),
      port,
      onOneTimePassword(phone, code) {
        printOneTimePassword(phone, code);
        shell.notify({ title: "One-time password", body: `${code} is the code for ${phone}.` });
      },
    }),
  );
}

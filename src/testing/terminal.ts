import { cpSync, rmSync } from "node:fs";
import { openContext } from "#backend/handlers/frame/operation.ts";
import { cleanUpLater, createEmptyBackend, createTestBackend, dataOf, temporaryFolder } from "./backend.ts";
import { startNetwork } from "./network.ts";
import { startTestServer, type TestBusiness, type TestUser } from "./server.ts";

/** A server with one business, closed after the test. */
export async function startBusiness(...form: Parameters<typeof startTestServer>) {
  const server = await startTestServer(...form);
  cleanUpLater(server.close);
  return server;
}

export type ConnectedTerminal = Awaited<ReturnType<typeof installTerminal>>;

/** A back end that is installed and signed in, but has not pulled yet. No worker runs: a test asks for each run. */
export async function installTerminal(server: TestBusiness & { url: string }) {
  const installation = await server.installTerminal();
  const network = await startNetwork(server.url);
  const config = { apiUrl: network.url };
  const terminal = {
    ...(await createTestBackend({ config, appConfig: { ...installation.config, initial_sync_completed: 0 } })),
    installation,
    network,
    /** Waits for the pushes that the last operations started. */
    pushed: (): Promise<void> => terminal.backend.sync.whenIdle(),
    async reconcile(): Promise<void> {
      await terminal.pushed();
      await terminal.backend.sync.reconcile("foreground");
    },
    /** Ends the back end wherever it is, and starts another on the same data. */
    async restart(): Promise<void> {
      await terminal.close();
      const next = createEmptyBackend({ dataDir: terminal.dataDir, config });
      const { db, write } = await openContext(next.backend);
      Object.assign(terminal, next, { db, write });
    },
    /** The user signs in anew, or another takes over. Each has a database, which is empty at first. */
    async signIn(user?: TestUser): Promise<void> {
      const { installation } = terminal;
      const next = await server.installTerminal(user ?? installation, installation.deviceId);
      const { api, backend } = terminal;
      await backend.sync.killSyncProcesses();
      await api.createTenant({ businessId: `ZT${server.tenantId}`, userId: next.user.id });
      dataOf(await api.saveUserDetail(next.config));
      const { db, write } = await openContext(backend);
      Object.assign(terminal, { installation: next, db, write });
    },
    /** Copies the terminal's folder as it is, and answers the function that puts the terminal back to that copy. */
    backUp(): () => Promise<void> {
      const copy = temporaryFolder();
      cpSync(terminal.dataDir, copy, { recursive: true });
      return async () => {
        await terminal.close();
        rmSync(terminal.dataDir, { recursive: true });
        cpSync(copy, terminal.dataDir, { recursive: true });
        await terminal.restart();
      };
    },
  };
  return terminal;
}

/** A signed-in terminal that has made its first pull and can create records. */
export async function connectTerminal(server: TestBusiness & { url: string }): Promise<ConnectedTerminal> {
  const terminal = await installTerminal(server);
  await terminal.reconcile();
  return terminal;
}

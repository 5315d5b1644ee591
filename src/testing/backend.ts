import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, onTestFinished } from "vitest";
import type { Backend } from "#backend/context.ts";
import type { BackendConfig } from "#backend/core.ts";
import { closeBackend, createBackend } from "#backend/createBackend.ts";
import { type AppConfigChanges, saveAppConfig } from "#backend/db/appConfig.ts";
import { type Operation, openContext } from "#backend/handlers/frame/operation.ts";
import { type Operations, operations } from "#backend/handlers/index.ts";
import { writeSessionState } from "#backend/session/sessionState.ts";
import type { BridgeObject } from "#shared/bridge/client.ts";
import type { BridgeTable } from "#shared/bridge/table.ts";
import { createFakeShell, createRecordingLogger } from "./fakes.ts";

type CleanUp = () => Promise<void> | void;

const leftForTheFile: CleanUp[] = [];
afterAll(async () => {
  for (const cleanUp of leftForTheFile.splice(0).reverse()) await cleanUp();
});

/** Runs after the current test or, when called from `beforeAll`, after the file. Last in, first out. */
export function cleanUpLater(cleanUp: CleanUp): void {
  try {
    onTestFinished(cleanUp);
  } catch {
    leftForTheFile.push(cleanUp);
  }
}

export function temporaryFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), "zentrova-test-"));
  cleanUpLater(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

function throughJson(value: unknown): unknown {
  return value === undefined ? undefined : JSON.parse(JSON.stringify(value));
}

type Caller<Name extends keyof Operations & keyof BridgeTable> = Pick<
  BridgeObject<BridgeTable[Name], Operations[Name]>,
  keyof BridgeTable[Name] & keyof Operations[Name]
>;

/** One bridge object's operations as the page calls them: arguments and answers pass through JSON. */
export function bridgeTo<Name extends keyof Operations & keyof BridgeTable>(
  backend: Backend,
  name: Name,
): Caller<Name> {
  const members = Object.entries(operations[name] as Record<string, Operation<unknown, unknown>>).map(
    ([member, run]) => [member, async (args: unknown) => throughJson(await run(throughJson(args), backend))],
  );
  return Object.fromEntries(members);
}

interface TerminalOptions {
  /** An earlier back end's folder, to restart it. */
  dataDir?: string;
  /** By default nothing listens at `apiUrl`, so the terminal is offline. */
  config?: Partial<BackendConfig>;
  /** Stands in for the operating system's commands. */
  processes?: Backend["processes"];
}

/** A back end as on its first start: no business, nobody signed in. It is closed and removed after the test. */
export function createEmptyBackend({ dataDir = temporaryFolder(), config, processes }: TerminalOptions = {}) {
  const shell = createFakeShell(dataDir);
  const logger = createRecordingLogger();
  const backend = createBackend({
    shell,
    logger,
    processes,
    config: { flavor: "zentrova", track: "stable", apiUrl: "http://127.0.0.1:1", ...config },
  });
  const close = () => closeBackend(backend);
  cleanUpLater(close);
  return { backend, shell, logger, dataDir, api: bridgeTo(backend, "api"), close };
}

export type TestBackend = Awaited<ReturnType<typeof createTestBackend>>;

/** A back end with a business installed and user 1 signed in on terminal 7, ready to create records. */
export async function createTestBackend({
  appConfig,
  ...options
}: TerminalOptions & { appConfig?: AppConfigChanges } = {}) {
  const terminal = createEmptyBackend(options);
  const { backend } = terminal;
  const row = {
    tenant_id: 1,
    user: 1,
    terminal_id: 7,
    terminal_code: "7",
    token: "test-token",
    is_installed: 1,
    initial_sync_completed: 1,
    ...appConfig,
  };
  await backend.tenants.createDbForTenant(`ZT${row.tenant_id}`, String(row.user));
  const { db, write } = await openContext(backend);
  await saveAppConfig(backend, db, row);
  writeSessionState(backend, { userId: Number(row.user), tenantId: row.tenant_id, terminalId: row.terminal_id });
  return { ...terminal, db, write };
}

/** The data of a successful answer; any other answer fails the test with its message. */
export function dataOf<Data>(answer: { success: true; data: Data } | { success: false } | undefined): Data {
  if (!answer?.success) throw new Error(`The operation failed: ${JSON.stringify(answer)}`);
  return answer.data;
}

import { EventEmitter } from "node:events";
import type { Backend, BackendCore } from "./context.ts";
import { createTenants } from "./db/helpers/connectionHelper.ts";
import { createIds } from "./db/helpers/sequenceHelper.ts";
import { createServerClient } from "./helpers/requestHelper.ts";
import { createProcessManager } from "./managers/processManager.ts";

/** Puts a back end together. Nothing is opened or started until it is used. */
export function createBackend({ shell, config, logger }: Pick<Backend, "shell" | "config" | "logger">): Backend {
  const core: BackendCore = {
    shell,
    config,
    logger,
    events: new EventEmitter(),
    server: createServerClient(config.apiUrl),
    tenants: createTenants(shell.dataDir, logger),
    ids: createIds(),
  };
  return { ...core, sync: createProcessManager(core) };
}

/** Ends a back end's work and closes its database. */
export async function closeBackend(backend: Backend): Promise<void> {
  await backend.sync.killSyncProcesses();
  await backend.tenants.destroyCurrentTenantInstance();
}

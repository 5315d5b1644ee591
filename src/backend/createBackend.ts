/*
 * Assembles the shared core first, then the services that work on it, and returns both as one
 * record. Closing goes the other way: synchronisation ends before the database does.
 */
import { EventEmitter } from "node:events";
import type { Backend } from "./context.ts";
import type { BackendCore } from "./core.ts";
import { createIds } from "./db/ids.ts";
import { createTenants } from "./db/tenants.ts";
import { createImportService } from "./imports/service.ts";
import { createBusinessNotifications } from "./notifications/businessNotifications.ts";
import { createServerClient } from "./session/serverClient.ts";
import { createProcessManager } from "./sync/processManager.ts";
import { systemProcesses } from "./system/processes.ts";
import { createUpdateManager } from "./updates/updateManager.ts";

/**
 * `processes` may be left out, and `systemProcesses` then starts them.
 */
type Surroundings = Pick<Backend, "shell" | "config" | "logger"> & Partial<Pick<Backend, "processes">>;

/** Puts a back end together. Nothing is opened or started until it is used. */
export function createBackend({ shell, config, logger, processes = systemProcesses }: Surroundings): Backend {
  // The services and the returned record hold the same emitter, tenants and ids, because spreading
  // copies only the references.
  const core: BackendCore = {
    shell,
    config,
    logger,
    processes,
    events: new EventEmitter(),
    server: createServerClient(config.apiUrl),
    tenants: createTenants(shell.dataDir, logger),
    ids: createIds(),
  };
  // The order matters: synchronisation needs the imports, and the updates need synchronisation.
  const imports = createImportService(core);
  const sync = createProcessManager({ ...core, imports });
  return {
    ...core,
    imports,
    sync,
    notifications: createBusinessNotifications(core),
    updates: createUpdateManager(core, sync),
  };
}

/** Ends a back end's work and closes its database. */
export async function closeBackend(backend: Backend): Promise<void> {
  // Awaited first, so that the database is not closed while the sync processes are still being
  // stopped.
  await backend.sync.killSyncProcesses();
  await backend.tenants.destroyCurrentTenantInstance();
}

import { EventEmitter } from "node:events";
import type { Backend } from "./context.ts";
import { createTenants } from "./db/helpers/connectionHelper.ts";
import { createIds } from "./db/helpers/sequenceHelper.ts";
import { createServerClient } from "./helpers/requestHelper.ts";

/** Puts a back end together. Nothing is opened or started until it is used. */
export function createBackend({ shell, config, logger }: Pick<Backend, "shell" | "config" | "logger">): Backend {
  return {
    shell,
    config,
    logger,
    events: new EventEmitter(),
    server: createServerClient(config.apiUrl),
    tenants: createTenants(shell.dataDir, logger),
    ids: createIds(),
  };
}

/** Ends a back end's work and closes its database. */
export async function closeBackend(backend: Backend): Promise<void> {
  await backend.tenants.destroyCurrentTenantInstance();
}

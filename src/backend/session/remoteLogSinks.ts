import { getCurrentTenantDbPath } from "../db/tenants.ts";
import type { Logger, LogSink } from "../logging/logger.ts";
import type { Credentials } from "./serverClient.ts";

const POST_LIMIT_MS = 10_000;

/** A failed post is dropped without a word: logging it would post again. */
function postErrors(url: string, headers: Record<string, string> = {}): LogSink {
  return (entry) => {
    if (entry.level !== "error") return;
    fetch(url, {
      method: "POST",
      headers: { "Content-Type": "application/json", ...headers },
      body: JSON.stringify(entry),
      signal: AbortSignal.timeout(POST_LIMIT_MS),
    })
      .then((response) => response.body?.cancel())
      .catch(() => {});
  };
}

/** Sends errors to the server from now on, in place of any earlier sign-in. */
export function addRemoteTransport(
  { logger, config }: { logger: Logger; config: { apiUrl: string } },
  { token, tenant_id: tenantId }: Credentials,
): void {
  const headers = { Authorization: `Bearer ${token}`, "X-Tenant": String(tenantId) };
  logger.add("server", postErrors(`${config.apiUrl}logs/log-data/${tenantId}`, headers));
}

function currentTenantNumber(dataDir: string): number {
  try {
    return Number(/ZT(\d+)(-\d+)?\.vrn$/.exec(getCurrentTenantDbPath(dataDir) ?? "")?.[1] ?? 0);
  } catch {
    return 0;
  }
}

/** Sends errors to the collector, under the business that is current at this moment. */
export function addCollectorSink(logger: Logger, dataDir: string, collectorUrl: string): void {
  const tenantNumber = currentTenantNumber(dataDir);
  if (tenantNumber) logger.add("collector", postErrors(`${collectorUrl}api/logs/log-data/${tenantNumber}`));
}

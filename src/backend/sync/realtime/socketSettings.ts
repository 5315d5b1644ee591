/*
 * Works out where the realtime socket is and gathers what is needed to join its channels. The
 * server is asked first, and a usable answer is stored in the app_config row; if that fails, the
 * endpoint is rebuilt from the link's configuration. Both sources go through the same check, so an
 * unusable endpoint is never returned. The chosen endpoint is then joined with the credentials and
 * the authorisation address.
 */
import { errorMessage } from "#shared/errors.ts";
import { parseRecord, type UnknownRecord } from "#shared/values/json.ts";
import { type Credentials, isAuthorizationError } from "../../session/serverClient.ts";
import { storedUserId } from "../../session/sessionState.ts";
import type { SyncLink } from "../syncLink.ts";

interface SocketEndpoint {
  key: string;
  host: string;
  port: number;
  isEncrypted: boolean;
}

/** All that the worker needs to join the channels; it never opens the database itself. */
export interface SocketConfig extends SocketEndpoint, Credentials {
  userId: unknown;
  authEndpoint: string;
}

export function resolveSocketEndpoint(settings: UnknownRecord): SocketEndpoint | null {
  const text = (field: string) => String(settings[field] ?? "").trim();
  const [key, host, port] = [text("key"), text("host"), text("port")];
  // The captured "s" decides on encryption: "WSS:" captures "S" and is encrypted, while "http"
  // captures an empty text and is not. Other schemes, such as "ftp", do not match and give null.
  const scheme = /^(?:http|ws)(s?):?$/i.exec(text("scheme"));
  if (!key || !host || host === "0.0.0.0" || !/^\d{1,5}$/.test(port) || !scheme) return null;
  return { key, host, port: Number(port), isEncrypted: scheme[1] !== "" };
}

export function resolveAuthEndpoint(apiUrl: string): string {
  return `${apiUrl.replace(/\/api\/?$/, "").replace(/\/+$/, "")}/broadcasting/auth`;
}

async function refreshEndpoint({ db, request }: SyncLink): Promise<SocketEndpoint> {
  const answer = parseRecord(await request({ method: "GET", url: "sync/reverb-config" })) ?? {};
  const endpoint = resolveSocketEndpoint(answer);
  // Throwing before the update keeps an unusable answer from overwriting the stored endpoint.
  if (!endpoint) throw new Error("Server returned an invalid Reverb endpoint");
  const { key, host, port, scheme } = answer;
  await db("app_config")
    .where("id", 1)
    .update({ reverb_key: key, reverb_host: host, reverb_port: port, reverb_scheme: scheme });
  return endpoint;
}

/** Asks the server where its socket is. The stored copy serves when it cannot tell, but not when it refuses to. */
export async function fetchAndCacheReverbConfig(link: SyncLink): Promise<SocketConfig> {
  const { config, logger, backend } = link;
  logger.info("[syncSocket] Refreshing Reverb config from server...");
  // A failed write to app_config lands here too, not only a failed request.
  const endpoint = await refreshEndpoint(link).catch((error: unknown) => {
    const { reverb_key: key, reverb_host: host, reverb_port: port, reverb_scheme: scheme } = config;
    const cached = resolveSocketEndpoint({ key, host, port, scheme });
    // With no usable copy, or after an authorization error, the first error goes on to the caller.
    if (!cached || isAuthorizationError(error)) throw error;
    logger.warn(`[syncSocket] Could not refresh Reverb config; using cached endpoint: ${errorMessage(error)}`);
    return cached;
  });
  const { token, tenant_id, terminal_id, user } = config;
  const authEndpoint = resolveAuthEndpoint(backend.config.apiUrl);
  return { ...endpoint, token, tenant_id, terminal_id, userId: storedUserId(user), authEndpoint };
}

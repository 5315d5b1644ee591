import type { HonoRequest } from "hono";
import { isOnThisMachine, PACKAGED_PAGE_ORIGIN } from "#shared/sync/serverAddresses.ts";
import { forbidden } from "./refusal.ts";
import type { Route } from "./route.ts";

/**
 * The program's page is served from its own machine or from the package. `null` is not let in: any web page can take
 * that origin. A browser cannot match a file's origin by name, so the package is granted as "anyone".
 */
export function grantedOrigin(origin: string): string | null {
  if (origin === PACKAGED_PAGE_ORIGIN) return "*";
  return isOnThisMachine(origin) ? origin : null;
}

function isSameOrigin(request: HonoRequest, origin: string): boolean {
  // Behind a proxy only the browser knows the server's public name.
  return request.header("Sec-Fetch-Site") === "same-origin" || URL.parse(origin)?.host === request.header("Host");
}

/**
 * A browser hides the answer from a foreign page, but still sends its request. The server's own origin counts only
 * where its pages need it, because a web site can point its name at this machine.
 */
export function requireKnownOrigin(request: HonoRequest, { fromOwnPage }: Route): void {
  const origin = request.header("Origin");
  if (origin === undefined || grantedOrigin(origin) || (fromOwnPage && isSameOrigin(request, origin))) return;
  throw forbidden("Requests from other web sites are not accepted.");
}

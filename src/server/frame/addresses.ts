import type { HonoRequest } from "hono";

/** The server's address as the caller knows it. Behind a proxy that speaks TLS, only the proxy knows the scheme. */
export function callersAddress(request: HonoRequest): URL {
  const address = new URL("/", request.url);
  const scheme = request.header("X-Forwarded-Proto")?.split(",")[0]?.trim();
  if (scheme === "https" || scheme === "http") address.protocol = scheme;
  return address;
}

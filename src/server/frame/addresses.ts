import type { HttpBindings } from "@hono/node-server";
import type { HonoRequest } from "hono";
import { getContext } from "hono/context-storage";

export const THIS_MACHINE = "127.0.0.1";

/** The server's address as the caller knows it. Behind a proxy that speaks TLS, only the proxy knows the scheme. */
export function callersAddress(request: HonoRequest): URL {
  const address = new URL("/", request.url);
  const scheme = request.header("X-Forwarded-Proto")?.split(",")[0]?.trim();
  if (scheme === "https" || scheme === "http") address.protocol = scheme;
  return address;
}

/** The ends of the running request's connection. One that has broken off has no far end any more. */
function connection() {
  const { remoteAddress = "unknown", localAddress } = getContext<{ Bindings: HttpBindings }>().env.incoming.socket;
  return { remoteAddress, localAddress };
}

/** A proxy adds the address that called it at the end. What stands before that, anybody may have written. */
const forwardedFor = (request: HonoRequest) => request.header("X-Forwarded-For")?.split(",").at(-1)?.trim();

/** The address of the machine that asks. Only a proxy on this machine is believed when it names another. */
export function callingMachine(request: HonoRequest): string {
  const { remoteAddress, localAddress } = connection();
  const address = remoteAddress === localAddress ? forwardedFor(request) || THIS_MACHINE : remoteAddress;
  return address === "::1" ? THIS_MACHINE : address.replace(/^::ffff:/, "");
}

/** Tells the public apart where no harm comes of a lie, and the proxy may stand on another machine. */
export const visitorOf = (request: HonoRequest) => `${connection().remoteAddress} ${forwardedFor(request) ?? ""}`;

/** Whether a machine is in the shop's own network: this one, or one with a private address. */
export const isInOwnNetwork = (machine: string) =>
  /^(127|10|192\.168|169\.254|172\.(1[6-9]|2\d|3[01]))\.|^(f[cd]..|fe[89ab].):/i.test(machine);

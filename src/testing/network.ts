import { once } from "node:events";
import { createServer, type IncomingHttpHeaders, type IncomingMessage, request } from "node:http";
import type { AddressInfo } from "node:net";
import { buffer } from "node:stream/consumers";
import { cleanUpLater } from "./backend.ts";

export interface PassingRequest {
  /** Method and path: "POST voucher". */
  address: string;
  query: URLSearchParams;
  headers: IncomingHttpHeaders;
  body: Buffer;
}

export interface Answer {
  status: number;
  /** Text goes as it is, anything else as JSON. */
  body: unknown;
}

/** Decides a request's fate. `forward` delivers it to the server, as often as it is called; null cuts the line. */
export type Interference = (
  request: PassingRequest,
  forward: () => Promise<Answer>,
) => Promise<Answer | null> | Answer | null;

export const undisturbed: Interference = (_, forward) => forward();
export const offline: Interference = () => null;

/** Interferes only with the requests to one address. */
export function at(address: string, interference: Interference): Interference {
  return (request, forward) => (request.address === address ? interference(request, forward) : forward());
}

export const losingTheAnswer: Interference = (_, forward) => forward().then(() => null);

async function deliver(target: URL, { method, headers }: IncomingMessage, body: Buffer): Promise<Answer> {
  const outgoing = request(target, { method, headers: { ...headers, host: target.host } }).end(body);
  const response: IncomingMessage = (await once(outgoing, "response"))[0];
  return { status: response.statusCode ?? 502, body: JSON.parse(String(await buffer(response))) };
}

/** The line between a terminal and the server, which a test can watch and disturb. */
export async function startNetwork(serverUrl: string) {
  const proxy = createServer(async (incoming, response) => {
    try {
      const target = new URL(incoming.url ?? "/", serverUrl);
      const address = `${incoming.method} ${target.pathname.replace(/^\/(api\/)?/, "")}`;
      const passing = { address, query: target.searchParams, headers: incoming.headers, body: await buffer(incoming) };
      network.requests.push(passing);
      const answer = await network.interfere(passing, () => deliver(target, incoming, passing.body));
      if (!answer) throw new Error("The line is cut");
      response
        .writeHead(answer.status)
        .end(typeof answer.body === "string" ? answer.body : JSON.stringify(answer.body));
    } catch {
      response.destroy();
    }
  });
  await once(proxy.listen(0, "127.0.0.1"), "listening");
  cleanUpLater(() => proxy.close().closeAllConnections());

  const url = new URL(serverUrl);
  url.port = String((proxy.address() as AddressInfo).port);
  const network = {
    url: url.href,
    interfere: undisturbed,
    requests: [] as PassingRequest[],
    sentTo: (address: string): PassingRequest[] => network.requests.filter((passing) => passing.address === address),
  };
  return network;
}

import { randomBytes, timingSafeEqual } from "node:crypto";
import { once } from "node:events";
import { readFile } from "node:fs/promises";
import { createServer, type IncomingMessage } from "node:http";
import type { AddressInfo } from "node:net";
import { extname, join, sep } from "node:path";
import { type WebSocket, WebSocketServer } from "ws";
import { BRIDGE_PATH, START_DATA_ID, type StartData } from "./protocol.ts";

const CONTENT_TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript",
  ".mjs": "text/javascript",
  ".css": "text/css",
  ".json": "application/json",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".wasm": "application/wasm",
};

interface PageServerOptions {
  port: number;
  buildDir: string;
  /** A development server that supplies the page in place of the build. */
  pageUrl?: string;
  /**
   * Called for each document served, so a reload picks up the current values.
   */
  startData(): StartData;
  onConnection(socket: WebSocket): void;
}

interface Resource {
  type: string;
  body: Buffer | string;
}

/**
 * Decoding comes before joining, so that `join` also resolves an escaped step upwards: with folder
 * `/b/page`, the path `/..%2Fx` becomes `/b/x` and is refused. The separator in the test keeps a
 * sibling such as `/b/page2` from passing as `/b/page`.
 */
async function readResource(folder: string, path: string): Promise<Resource> {
  const file = join(folder, decodeURIComponent(path));
  if (!file.startsWith(folder + sep)) throw new Error("Outside the served folder");
  return { type: CONTENT_TYPES[extname(file)] ?? "application/octet-stream", body: await readFile(file) };
}

async function fetchResource(url: string, accept = "*/*"): Promise<Resource> {
  const response = await fetch(url, { headers: { accept } });
  if (!response.ok) throw new Error(response.statusText);
  return { type: response.headers.get("content-type") ?? "", body: Buffer.from(await response.arrayBuffer()) };
}

/** Puts the host's script ahead of the page's own. */
function withHostScript(document: string, data: StartData): string {
  const json = JSON.stringify(data).replaceAll("<", "\\u003c");
  const tags = `
    <script type="application/json" id="${START_DATA_ID}">${json}</script>
    <script src="/host/bridge.js"></script>`;
  // A replacement given as a function is inserted literally, whereas `$&` or `$'` in a replacement
  // string would be expanded.
  return document.replace("<head>", (head) => head + tags);
}

function isSameText(given: string, expected: string): boolean {
  // `timingSafeEqual` throws on buffers of unequal length, so the lengths are compared first.
  const [a, b] = [Buffer.from(given), Buffer.from(expected)];
  return a.length === b.length && timingSafeEqual(a, b);
}

/** Serves the page on loopback, and opens the bridge only to that page when it shows this launch's key. */
export async function startPageServer(options: PageServerOptions) {
  const { buildDir, pageUrl } = options;
  const key = randomBytes(32).toString("base64url");
  const server = createServer().listen(options.port, "127.0.0.1");
  // Rejects if the port cannot be bound, since `once` also fails on an `error` event.
  await once(server, "listening");
  const host = `127.0.0.1:${(server.address() as AddressInfo).port}`;
  const url = `http://${host}`;

  async function find(request: IncomingMessage): Promise<Resource> {
    const { pathname, search } = new URL(request.url ?? "/", url);
    // Splits `/icons/a/logo.svg` into `icons` and `/a/logo.svg`. These two folders come from the
    // build even when a development server supplies the page.
    const folder = /^\/(host|icons)(\/.*)/.exec(pathname);
    if (folder) return readResource(join(buildDir, String(folder[1])), String(folder[2]));
    const isDocument = pathname === "/" || pathname === "/index.html";
    const path = isDocument ? "/index.html" : pathname;
    const resource = await (pageUrl
      ? fetchResource(new URL(pageUrl).origin + path + search, request.headers.accept)
      : readResource(join(buildDir, "page"), path));
    return isDocument ? { ...resource, body: withHostScript(String(resource.body), options.startData()) } : resource;
  }

  server.on("request", async (request, response) => {
    // Another name for this address is how a web site would try to pass as the page.
    if (request.headers.host !== host) return response.writeHead(403).end();
    // A missing file, a malformed escape and a development server's error all end here as a 404.
    const resource = await find(request).catch(() => null);
    if (!resource) return response.writeHead(404).end();
    response.writeHead(200, {
      "Content-Type": resource.type,
      // Built assets carry their content's hash in their name.
      "Cache-Control": request.url?.startsWith("/assets/") ? "max-age=31536000, immutable" : "no-store",
      "Content-Security-Policy": "frame-ancestors 'none'",
      "X-Content-Type-Options": "nosniff",
    });
    return response.end(resource.body);
  });

  const sockets = new WebSocketServer({
    server,
    path: BRIDGE_PATH,
    // A browser's WebSocket cannot set headers of its own, but it can name a subprotocol, so the
    // key travels there. Base64url fits, as its characters are allowed in that header.
    verifyClient: ({ req: { headers } }: { req: IncomingMessage }) =>
      headers.host === host && headers.origin === url && isSameText(headers["sec-websocket-protocol"] ?? "", key),
  });
  sockets.on("connection", options.onConnection);

  return {
    url,
    key,
    // `closeAllConnections` leaves upgraded sockets alone, so the bridge's sockets are terminated
    // separately.
    close() {
      for (const socket of sockets.clients) socket.terminate();
      server.close().closeAllConnections();
    },
  };
}

/*
 * Tests the page server and the page link together over real sockets, with the test playing the
 * page. They cover who may connect, which files are served, how answers find their requests, how a
 * newer page replaces an older one, and how the port is remembered between starts.
 */
import { once } from "node:events";
import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { get, type IncomingMessage } from "node:http";
import { join } from "node:path";
import { text } from "node:stream/consumers";
import { expect, onTestFinished, test } from "vitest";
import { WebSocket } from "ws";
import { temporaryFolder } from "#testing/backend.ts";
import { listenOnRememberedPort } from "../hostFiles.ts";
import { createPageLink } from "./pageLink.ts";
import { startPageServer } from "./pageServer.ts";
import { BRIDGE_PATH, createPeer, type HostCalls, REPLACED } from "./protocol.ts";

/**
 * The port comes first so that the last test can hand this function to listenOnRememberedPort as
 * it stands. Port 0 lets the system pick a free one.
 */
async function startHost(port = 0, request: HostCalls["request"] = () => {}) {
  const buildDir = temporaryFolder();
  mkdirSync(join(buildDir, "page"));
  writeFileSync(join(buildDir, "page", "index.html"), "<head><script src=page.js></script></head>");
  writeFileSync(join(buildDir, "private.txt"), "private");
  const link = createPageLink({ request, ready() {}, chooseMenuItem() {}, requestClose() {} });
  const server = await startPageServer({
    port,
    buildDir,
    // Written into the document unescaped, this value would end the script element that holds it.
    // A test below looks for it.
    startData: () => ({ envVars: { apiUrl: "</script>" }, menus: [], splash: true }),
    onConnection: link.accept,
  });
  // The last test also closes servers itself, so close has to bear a second call.
  onTestFinished(server.close);

  async function connect({ key = server.key, origin = server.url, headers = {} } = {}) {
    const socket = new WebSocket(server.url + BRIDGE_PATH, key ? [key] : [], { origin, headers });
    // This page never answers evaluate, which keeps such a call open until its connection ends.
    const page = createPeer<HostCalls>({ evaluate: () => new Promise(() => {}) }, (frame) => socket.send(frame));
    socket.on("message", (frame) => page.receive(String(frame)));
    // Rejects if the socket reports an error first, which is how a refused handshake reaches the
    // caller.
    await once(socket, "open");
    return { socket, page };
  }

  // The path is sent exactly as written. Parsing it as a URL would resolve the ".." before the
  // server saw it.
  async function fetchRaw(path: string, headers = {}) {
    const [response] = (await once(get(server.url, { path, headers }), "response")) as [IncomingMessage];
    return { status: response.statusCode, body: await text(response) };
  }

  return { ...server, link, connect, fetchRaw };
}

// Each row changes one thing about a connection that is otherwise accepted, so the refusal can
// come only from that.
test.each([
  ["without the key", { key: "" }],
  ["with another key", { key: "x".repeat(43) }],
  ["from another site", { origin: "https://example.com" }],
  ["from another port of this machine", { origin: "http://127.0.0.1:1" }],
  ["without an origin", { origin: "" }],
  ["under another host name", { headers: { host: "rebound.example.com" } }],
])("the bridge refuses a connection %s", async (_, change) => {
  const host = await startHost();
  await expect(host.connect(change)).rejects.toThrow("401");
});

test("the document has the host's script first and no key, and nothing beside the page is served", async () => {
  const host = await startHost();
  const { body } = await host.fetchRaw("/?flavor=zentrova");
  expect(body).toMatch(/bridge\.js.*page\.js/s);
  expect(body).not.toContain(host.key);
  expect(body).not.toContain('"</script>"');

  expect((await host.fetchRaw("/", { host: "rebound.example.com" })).status).toBe(403);
  // Climbing out of the folder is tried plainly and percent-encoded. The last two are a broken
  // escape and a null character, which must also get an ordinary 404.
  for (const path of ["/../private.txt", "/..%2fprivate.txt", "/host/..%2fprivate.txt", "/%", "/%00"]) {
    expect((await host.fetchRaw(path)).status, path).toBe(404);
  }
});

test("each answer reaches its own request, and a failure carries its text", async () => {
  const slow = Promise.withResolvers<string>();
  const host = await startHost(0, ({ channel, argument }) => {
    if (channel === "fails") throw new Error("No such party");
    // JSON cannot hold a BigInt, so here the handler succeeds and writing its answer fails. The
    // caller must still hear of it.
    if (channel === "unwritable") return 1n;
    return channel === "slow" ? slow.promise : argument;
  });
  const { page } = await host.connect();

  // Asked first and answered last: three other calls on the same socket are settled before this
  // one.
  const first = page.call("request", { channel: "slow" });
  // 9007199254740991, the largest integer that a number holds safely, has to survive the trip both
  // ways.
  expect(await page.call("request", { channel: "echo", argument: { id: 2 ** 53 - 1 } })).toEqual({ id: 2 ** 53 - 1 });
  await expect(page.call("request", { channel: "fails" })).rejects.toThrow("No such party");
  await expect(page.call("request", { channel: "unwritable" })).rejects.toThrow("BigInt");
  slow.resolve("late");
  expect(await first).toBe("late");
});

test("a newer page takes the place of the older, whose open calls fail", async () => {
  const host = await startHost();
  await expect(host.link.call("evaluate", "1")).rejects.toThrow("No page is open");
  const older = await host.connect();
  // The expectation is attached before the second page connects, so the rejection has a handler
  // when it comes.
  const unanswered = expect(host.link.call("evaluate", "1")).rejects.toThrow("The page has closed");
  // Listening for the close starts before the newer connection is made, so the event cannot be
  // missed.
  const [[code]] = await Promise.all([once(older.socket, "close"), host.connect(), unanswered]);
  expect(code).toBe(REPLACED);
});

test("the port is remembered, and waited for while something else holds it; a new one counts only once it is wanted", async () => {
  const file = join(temporaryFolder(), "page.port");
  const start = () => listenOnRememberedPort(file, startHost);
  const portOf = ({ listening }: Awaited<ReturnType<typeof start>>) => new URL(listening.url).port;
  const first = await start();
  // The port is freed only while the second start is already trying for it, so that start must
  // wait to get the same one.
  setTimeout(first.listening.close, 600);
  const patient = await start();
  expect([portOf(patient), patient.hasMoved]).toEqual([portOf(first), false]);

  // The patient server still holds the port, so this start has to settle on another. The file
  // keeps the old number until remember is called.
  const moved = await start();
  expect(moved.hasMoved).toBe(true);
  expect(readFileSync(file, "utf8")).toBe(portOf(first));
  moved.remember();
  moved.listening.close();
  // With the moved server closed, its port is free again, and the next start finds that number in
  // the file.
  expect(portOf(await start())).toBe(portOf(moved));
});

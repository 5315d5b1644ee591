import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setImmediate } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { APP_KEY, Hub } from "./hub.ts";

vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });

const channel = "x".repeat(10_000);

test.each([
  ["answers to its subscriptions", (client: WebSocket, subscription: string) => client.send(subscription)],
  ["answers to its pings", (client: WebSocket) => client.ping("x".repeat(125))],
  ["pings", () => vi.advanceTimersByTime(30_000)],
])("a client that reads no %s is cut off", async (_, ask) => {
  const hub = new Hub();
  const server = createServer().listen(0, "127.0.0.1");
  hub.listenOn(server);
  await once(server, "listening");
  const accepted = once(server, "connection");
  const client = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}/app/${APP_KEY}`);
  client.on("error", () => {});
  onTestFinished(() => {
    client.terminate();
    hub.close();
    server.close();
  });
  const [greeting] = await once(client, "message");
  const auth = hub.grant(JSON.parse(JSON.parse(String(greeting)).data).socket_id, channel, 1);
  const subscription = JSON.stringify({ event: "pusher:subscribe", data: { channel, auth } });
  client.pause();

  const [connection] = await accepted;
  // The system's own buffers take some megabytes first.
  for (let round = 0; round < 100 && !connection.destroyed; round++) {
    for (let count = 0; count < 100; count++) ask(client, subscription);
    await setImmediate();
  }
  expect(connection.destroyed).toBe(true);
});

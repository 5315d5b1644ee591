/*
 * Drives a real `Hub` over a loopback WebSocket to check how it treats clients that stop reading.
 * `connect` waits for the greeting, because its socket id is what `hub.grant` signs, and each test
 * then pauses the client and watches the server's side.
 */
import { once } from "node:events";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { setImmediate } from "node:timers/promises";
import { expect, onTestFinished, test, vi } from "vitest";
import { WebSocket } from "ws";
import { APP_KEY, Hub, userChannel } from "./hub.ts";

// Only intervals are faked, so the hub's pings wait for `advanceTimersByTime` while socket traffic
// runs in real time.
vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });

async function connect() {
  const hub = new Hub();
  const server = createServer().listen(0, "127.0.0.1");
  hub.listenOn(server);
  await once(server, "listening");
  // Must listen before the client dials, or the event could pass unheard.
  const accepted = once(server, "connection");
  const client = new WebSocket(`ws://127.0.0.1:${(server.address() as AddressInfo).port}/app/${APP_KEY}`);
  client.on("error", () => {});
  onTestFinished(() => {
    client.terminate();
    hub.close();
    server.close();
  });
  const [greeting] = await once(client, "message");
  // The greeting's `data` is itself JSON text, hence the second parse.
  const { socket_id } = JSON.parse(JSON.parse(String(greeting)).data);
  const subscriptionTo = (channel: string) =>
    JSON.stringify({ event: "pusher:subscribe", data: { channel, auth: hub.grant(socket_id, channel, 1) } });
  return { hub, client, connection: (await accepted)[0], subscriptionTo };
}

test.each([
  ["subscriptions", (client: WebSocket, subscription: string) => client.send(subscription)],
  ["pings", (client: WebSocket) => client.ping("x".repeat(125))],
])("a client that reads no answers to its %s is cut off", async (_, ask) => {
  const { client, connection, subscriptionTo } = await connect();
  // The answer repeats the channel name, so about a hundred unsent answers exceed the hub's
  // 1,000,000 bytes.
  const subscription = subscriptionTo("x".repeat(10_000));
  client.pause();

  // The system's own buffers take some megabytes first.
  for (let round = 0; round < 100 && !connection.destroyed; round++) {
    for (let count = 0; count < 100; count++) ask(client, subscription);
    // Lets the sockets do their work between rounds.
    await setImmediate();
  }
  expect(connection.destroyed).toBe(true);
});

test("a client that sleeps is not listening, and hears on waking what was sent meanwhile", async () => {
  const { hub, client, subscriptionTo } = await connect();
  client.send(subscriptionTo(userChannel(1, 2)));
  await once(client, "message");
  expect(hub.isListening(1, 2)).toBe(true);

  client.pause();
  // Pings fall at 30,000 and 60,000 ms; two unanswered ones end listening.
  vi.advanceTimersByTime(70_000);
  expect(hub.isListening(1, 2)).toBe(false);
  hub.toUser(1, 2, "low_stock", {});
  client.resume();
  expect(String(await once(client, "message"))).toContain("low_stock");
  // Polled, since the pong that resets the count has yet to reach the hub.
  await expect.poll(() => hub.isListening(1, 2)).toBe(true);
});

/*
 * Opens a WebSocket in a user's name, has each channel authorised over HTTP and collects what
 * arrives.
 */
import { once } from "node:events";
import { onTestFinished } from "vitest";
import { WebSocket } from "ws";
import type { Row } from "#server/frame/database.ts";
import type { TestUser } from "./server.ts";

/** Subscribes to a user's two channels. The answer gives the events that the server has sent to them so far. */
export async function listenAs(client: TestUser): Promise<() => Promise<Row[]>> {
  const { key, host, port } = await client.call("GET sync/reverb-config");
  const socket = new WebSocket(`ws://${host}:${port}/app/${key}?protocol=7`);
  onTestFinished(() => socket.terminate());
  const closed = once(socket, "close");
  const heard: Row[] = [];
  socket.on("message", (text) => heard.push(JSON.parse(JSON.parse(String(text)).data)));
  // The first message carries the socket's id, which the authorisation below needs.
  await once(socket, "message");

  async function events(): Promise<Row[]> {
    // Messages keep their order, so once the pong is here, everything sent before it has been
    // heard. A closed socket ends the wait too.
    socket.ping(undefined, undefined, () => {});
    await Promise.race([once(socket, "pong"), closed]);
    return heard.filter(({ type }) => type);
  }

  const business = `private-tenant.${client.headers["X-Tenant"]}`;
  for (const channel of [business, `${business}.user.${client.user.id}`]) {
    const grant = { socket_id: heard[0]?.socket_id, channel_name: channel };
    const { auth } = await client.call("POST broadcasting/auth", grant);
    socket.send(JSON.stringify({ event: "pusher:subscribe", data: { channel, auth } }));
  }
  // Goes out behind the subscriptions, so the server has received them by the time it answers.
  await events();
  return events;
}

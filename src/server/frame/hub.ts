import { createHmac, randomBytes, randomInt, timingSafeEqual } from "node:crypto";
import type { Server } from "node:http";
import { type WebSocket, WebSocketServer } from "ws";
import { z } from "zod";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Row } from "./database.ts";

/** Names the application in the socket's address. It is no secret: the channels are what is guarded. */
export const APP_KEY = "zentrova";

const ACTIVITY_TIMEOUT_SECONDS = 30;
const MOST_UNSENT_BYTES = 1_000_000;
const PING_MS = 30_000;

const clientMessage = z.object({
  event: z.string(),
  data: z.object({ channel: z.string().default(""), auth: z.string().default("") }).catch({ channel: "", auth: "" }),
});

interface Client {
  socket: WebSocket;
  channels: Set<string>;
  /** The pings since its last answer. A laptop that falls asleep leaves its connection open, and is not listening. */
  unansweredPings: number;
  /** The sign-in that the client's channels were granted to. */
  tokenId?: number;
}

export function businessChannel(tenantId: number): string {
  return `private-tenant.${tenantId}`;
}

export function userChannel(tenantId: number, userId: number): string {
  return `${businessChannel(tenantId)}.user.${userId}`;
}

/**
 * A client that does not read is cut off, or all that it is sent would pile up in memory. The library's own answers to
 * pings count too, and it lets only a few of them wait.
 */
function send(socket: WebSocket, event: string, data: Row, channel?: string): void {
  socket.send(JSON.stringify({ event, channel, data: JSON.stringify(data) }));
  if (socket.bufferedAmount > MOST_UNSENT_BYTES) socket.terminate();
}

/** The server's half of the Pusher Channels protocol: private channels only, and events go one way. */
export class Hub {
  readonly #secret = randomBytes(32);
  readonly #clients = new Map<string, Client>();
  readonly #sockets = new WebSocketServer({ noServer: true, maxPayload: 16 * 1024 });

  listenOn(server: Server): void {
    server.on("upgrade", (request, connection, head) => {
      if (request.url?.split("?")[0] !== `/app/${APP_KEY}`) connection.destroy();
      else this.#sockets.handleUpgrade(request, connection, head, (socket) => this.#greet(socket));
    });
  }

  /** The proof that a socket presents in order to subscribe. */
  grant(socketId: string, channel: string, tokenId: number): string {
    const client = this.#clients.get(socketId);
    if (client) client.tokenId = tokenId;
    return this.#sign(socketId, channel);
  }

  /** Stops all events to the sockets of a sign-in that has ended. */
  withdraw(tokenId: number): void {
    for (const client of this.#clients.values()) if (client.tokenId === tokenId) client.socket.close();
  }

  isListening(tenantId: number, userId: number): boolean {
    const channel = userChannel(tenantId, userId);
    return this.#clients.values().some((client) => client.unansweredPings < 2 && client.channels.has(channel));
  }

  toBusiness(tenantId: number, type: string, payload: Row): void {
    this.#publish(businessChannel(tenantId), type, { tenant_id: tenantId, changed_at: nowTimestamp(), ...payload });
  }

  toUser(tenantId: number, userId: number, type: string, payload: Row): void {
    this.#publish(userChannel(tenantId, userId), type, { tenant_id: tenantId, target_user_id: userId, ...payload });
  }

  close(): void {
    for (const { socket } of this.#clients.values()) socket.terminate();
    this.#sockets.close();
  }

  #publish(channel: string, type: string, payload: Row): void {
    for (const { socket, channels } of this.#clients.values()) {
      if (channels.has(channel)) send(socket, type, { type, ...payload }, channel);
    }
  }

  #sign(socketId: string, channel: string): string {
    return `${APP_KEY}:${createHmac("sha256", this.#secret).update(`${socketId}:${channel}`).digest("hex")}`;
  }

  #greet(socket: WebSocket): void {
    const socketId = `${randomInt(1e9)}.${randomInt(1e9)}`;
    const client: Client = { socket, channels: new Set(), unansweredPings: 0 };
    this.#clients.set(socketId, client);
    const pings = setInterval(() => {
      client.unansweredPings++;
      socket.ping();
    }, PING_MS);
    socket.on("pong", () => {
      client.unansweredPings = 0;
    });
    socket.on("close", () => {
      clearInterval(pings);
      this.#clients.delete(socketId);
    });
    socket.on("error", () => socket.terminate());
    socket.on("message", (text) => {
      try {
        this.#receive(socketId, client, clientMessage.parse(JSON.parse(String(text))));
      } catch {
        send(socket, "pusher:error", { code: 4200, message: "Invalid message" });
      }
    });
    send(socket, "pusher:connection_established", { socket_id: socketId, activity_timeout: ACTIVITY_TIMEOUT_SECONDS });
  }

  #receive(socketId: string, { socket, channels }: Client, { event, data }: z.infer<typeof clientMessage>): void {
    if (event === "pusher:ping") send(socket, "pusher:pong", {});
    if (event === "pusher:unsubscribe") channels.delete(data.channel);
    if (event !== "pusher:subscribe") return;

    const given = Buffer.from(data.auth);
    const expected = Buffer.from(this.#sign(socketId, data.channel));
    if (given.length === expected.length && timingSafeEqual(given, expected)) {
      channels.add(data.channel);
      send(socket, "pusher_internal:subscription_succeeded", {}, data.channel);
    } else {
      send(socket, "pusher:error", { code: 4009, message: "Connection is unauthorized" });
    }
  }
}

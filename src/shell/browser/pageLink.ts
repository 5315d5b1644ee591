import type { WebSocket } from "ws";
import { createPeer, type HostCalls, type PageCalls, type Peer, REPLACED } from "./protocol.ts";

/** The line to the main window's page. There is one such page: a newer connection takes the place of the older. */
export function createPageLink(hostCalls: HostCalls) {
  let current: { socket: WebSocket; peer: Peer<PageCalls> } | undefined;

  const call: Peer<PageCalls>["call"] = (name, ...argument) =>
    current ? current.peer.call(name, ...argument) : Promise.reject(new Error("No page is open"));

  return {
    call,
    /** For calls that mean nothing once the page has gone. */
    tell<Name extends keyof PageCalls>(name: Name, ...argument: Parameters<PageCalls[Name]>): void {
      call(name, ...argument).catch(() => {});
    },
    accept(socket: WebSocket): void {
      const peer = createPeer<PageCalls>(hostCalls, (text) => socket.send(text));
      current?.socket.close(REPLACED);
      current = { socket, peer };
      socket.on("message", (data) => peer.receive(String(data)).catch(() => socket.terminate()));
      socket.on("error", () => socket.terminate());
      socket.on("close", () => {
        peer.close("The page has closed");
        if (current?.socket === socket) current = undefined;
      });
    },
  };
}

export type PageLink = ReturnType<typeof createPageLink>;

/*
 * Turns a table of channel descriptions into frozen groups of functions that pass their calls to
 * the transport. Requests hand back its promise, messages swallow a failure, and subscriptions
 * return the function that ends them. Listen and unlisten members work through one shared list,
 * because unlisten is given only the callback.
 */
import type { BridgeMember } from "#shared/bridge/members.ts";
import type { EnvVars } from "#shared/bridge/table.ts";
import type { Transport } from "./transport.ts";

/**
 * Gives the page its bridge objects as globals that it cannot change.
 * Electron copies this function's source into the page, so it must use nothing from outside itself.
 */
export function exposeBridge(
  table: Record<string, Record<string, BridgeMember>>,
  envVars: EnvVars,
  transport: Transport,
  target: object = globalThis,
): void {
  type Callback = (payload: unknown) => void;
  // Entries of all groups end up here, so the channel is part of the match. One callback added
  // twice makes two entries, and a single unlisten ends both.
  let listening: { channel: string; callback: Callback; remove(): void }[] = [];

  function build(member: BridgeMember) {
    const { channel } = member;
    switch (member.kind) {
      case "request":
        return (argument: unknown) => transport.request(channel, member.forwardsArgument ? argument : undefined);
      case "message":
        return (argument: unknown) => {
          transport.request(channel, member.forwardsArgument ? argument : undefined).catch(() => {});
        };
      case "subscribe":
        return (callback: Callback) => transport.subscribe(channel, callback);
      case "listen":
        return (callback: Callback) => {
          listening.push({ channel, callback, remove: transport.subscribe(channel, callback) });
        };
      case "unlisten":
        return (callback: Callback) => {
          const ended = listening.filter((entry) => entry.channel === channel && entry.callback === callback);
          for (const entry of ended) entry.remove();
          listening = listening.filter((entry) => !ended.includes(entry));
        };
    }
  }

  // A property defined this way can be neither reassigned nor redefined, so exposing a name twice
  // on one target throws.
  const expose = (name: string, value: object) =>
    Object.defineProperty(target, name, { value: Object.freeze(value), enumerable: true });

  for (const [name, members] of Object.entries(table)) {
    expose(name, Object.fromEntries(Object.entries(members).map(([key, member]) => [key, build(member)])));
  }
  // The copy keeps the freeze off the caller's own object.
  expose("envVars", { ...envVars });
}

import type { EventChannel } from "./events.ts";

/** Asks the back end and resolves with its answer. */
export const request = (channel: string) => ({ kind: "request", channel, forwardsArgument: true }) as const;
export const bareRequest = (channel: string) => ({ kind: "request", channel, forwardsArgument: false }) as const;

/** Tells the back end something; nothing comes back, not even a failure. */
export const message = (channel: string) => ({ kind: "message", channel, forwardsArgument: true }) as const;
export const bareMessage = (channel: string) => ({ kind: "message", channel, forwardsArgument: false }) as const;

/** Subscribes to an event and returns the function that ends the subscription. */
export const subscribe = <C extends EventChannel>(channel: C) => ({ kind: "subscribe", channel }) as const;

/** Subscribes to an event until the page ends or an `unlisten` twin is given the same callback. */
export const listen = <C extends EventChannel>(channel: C) => ({ kind: "listen", channel }) as const;
export const unlisten = <C extends EventChannel>(channel: C) => ({ kind: "unlisten", channel }) as const;

export type BridgeMember =
  | { kind: "request" | "message"; channel: string; forwardsArgument: boolean }
  | { kind: "subscribe" | "listen" | "unlisten"; channel: EventChannel };

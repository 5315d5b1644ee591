import { errorMessage } from "#shared/errors.ts";

/** All that a host has to carry between the page and the back end. */
export interface Transport {
  request(channel: string, argument?: unknown): Promise<unknown>;
  /** Returns the function that ends the subscription. */
  subscribe(channel: string, listener: (payload: unknown) => void): () => void;
}

/** The outcome of a request on its way back. */
export type Outcome = { value: unknown } | { error: string };

export async function outcomeOf(work: () => unknown): Promise<Outcome> {
  try {
    return { value: await work() };
  } catch (error) {
    return { error: errorMessage(error) };
  }
}

export function unwrap(outcome: Outcome): unknown {
  if ("error" in outcome) throw new Error(outcome.error);
  return outcome.value;
}

/** The page's side of the event channels. */
export function createSubscriptions() {
  const events = new EventTarget();
  return {
    subscribe(channel: string, listener: (payload: unknown) => void) {
      const relay = (event: Event) => listener((event as CustomEvent).detail.payload);
      events.addEventListener(channel, relay);
      return () => events.removeEventListener(channel, relay);
    },
    publish(channel: string, payload: unknown) {
      events.dispatchEvent(new CustomEvent(channel, { detail: { payload } }));
    },
  };
}

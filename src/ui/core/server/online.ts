import { useSyncExternalStore } from "react";
import { serverAwayMessage } from "#shared/errors.ts";
import { bridge } from "../bridge.ts";

const CHANGE_EVENT = "internet-status-changed";
const PROBE_AGAIN_MS = 5000;

// Until the first probe has answered, the page counts as online.
let online = true;
let probe: Promise<boolean> | null = null;
let probeAgain = false;
/** Raised by every network change, so that a probe that it overtook publishes nothing. */
let generation = 0;

export const isOnlineNow = () => online;

export function subscribeOnlineStatus(listener: () => void): () => void {
  window.addEventListener(CHANGE_EVENT, listener);
  return () => window.removeEventListener(CHANGE_EVENT, listener);
}

export const useOnlineStatus = () => useSyncExternalStore(subscribeOnlineStatus, isOnlineNow);

function setOnlineState(value: boolean): void {
  if (online === value) return;
  online = value;
  window.dispatchEvent(new Event(CHANGE_EVENT));
}

// "Online" means that the server answers. The back end asks, since the page may not see what another server answers at its
// bare address.
const serverAnswers = () => bridge.network.isServerReachable().catch(() => false);

/** Probes the server. Callers at the same moment share one probe. */
export function checkOnline(): Promise<boolean> {
  if (probe) return probe;
  const startedIn = generation;
  probe = serverAnswers().then((answered) => {
    probe = null;
    if (startedIn === generation) setOnlineState(answered);
    if (!probeAgain) return answered;
    probeAgain = false;
    return checkOnline();
  });
  return probe;
}

/** For what only the server can do. */
export async function requireOnline(): Promise<void> {
  if (!(await checkOnline())) throw new Error(serverAwayMessage);
}

/** Resolves as soon as the server answers. */
export async function untilOnline(): Promise<void> {
  while (!(await checkOnline())) {
    const change = Promise.withResolvers<void>();
    const stopListening = subscribeOnlineStatus(change.resolve);
    await change.promise;
    stopListening();
  }
}

/** Gives a read up once the server is found to be gone: its answer might otherwise be awaited for minutes. */
export async function whileOnline<Result>(read: (signal: AbortSignal) => Promise<Result>): Promise<Result> {
  const request = new AbortController();
  const stopListening = subscribeOnlineStatus(() => online || request.abort());
  try {
    return await read(request.signal);
  } finally {
    stopListening();
  }
}

/**
 * Probes now, and again whenever the network changes or the window comes to the front. Returns its stop. While offline it
 * probes on: nobody reports the end of a loss so short that the socket has outlived it.
 */
export function startConnectivityMonitor(): () => void {
  const listeners = new AbortController();
  const { signal } = listeners;
  const onNetworkChange = () => {
    generation += 1;
    if (probe) probeAgain = true;
    else void checkOnline();
  };
  window.addEventListener("online", onNetworkChange, { signal });
  window.addEventListener("offline", onNetworkChange, { signal });
  window.addEventListener("focus", checkOnline, { signal });
  document.addEventListener("visibilitychange", () => document.hidden || checkOnline(), { signal });
  const stopListening = bridge.network.onChanged(onNetworkChange);
  const timer = setInterval(() => online || void checkOnline(), PROBE_AGAIN_MS);
  void checkOnline();
  return () => {
    clearInterval(timer);
    probeAgain = false;
    listeners.abort();
    stopListening();
  };
}

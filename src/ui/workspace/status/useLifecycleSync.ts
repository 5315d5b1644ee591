import { useEffect } from "react";
import { useLocation } from "react-router";
import { bridge } from "#ui/core/bridge.ts";
import { checkOnline, isOnlineNow, startConnectivityMonitor, subscribeOnlineStatus } from "#ui/core/server/online.ts";

function reportForeground(): void {
  if (!document.hidden) bridge.sync.notifyLifecycleActive("foreground");
}

/** Watches the connection, and tells the sync engine when it changes and when the window comes to the front. */
export function useLifecycleSync(): void {
  const { pathname } = useLocation();
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new screen is the reason to probe
  useEffect(() => void checkOnline(), [pathname]);
  useEffect(() => subscribeOnlineStatus(() => bridge.sync.notifyNetworkStatusChanged(isOnlineNow())), []);
  useEffect(startConnectivityMonitor, []);
  useEffect(() => {
    const listeners = new AbortController();
    window.addEventListener("focus", reportForeground, { signal: listeners.signal });
    document.addEventListener("visibilitychange", reportForeground, { signal: listeners.signal });
    return () => listeners.abort();
  }, []);
}

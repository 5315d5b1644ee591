import { useEffect, useEffectEvent } from "react";

/** Repeats a reading for as long as it is wanted. */
export function useEvery(intervalMs: number, isWanted: boolean, work: () => unknown): void {
  const tick = useEffectEvent(work);
  useEffect(() => {
    if (!isWanted) return;
    const timer = setInterval(() => tick(), intervalMs);
    return () => clearInterval(timer);
  }, [intervalMs, isWanted]);
}

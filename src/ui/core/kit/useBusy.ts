import { useRef, useState } from "react";
import { errorMessage } from "#shared/errors.ts";
import { notify } from "./notify.tsx";

/**
 * Guards a save or the like: `run` ignores calls while an earlier one is under way, and `busy` says when that is. Where
 * one guard serves several records or notes, a call names its `subject`: only the same one is ignored, another waits.
 * A failure of the work is never silent: it goes to `onFailure`, by default an error toast.
 */
export function useBusy(onFailure: (message: string) => void = notify.error) {
  const [busy, setBusy] = useState(false);
  // State alone would let through a second click that comes before the next drawing.
  const underWay = useRef(new Map<unknown, Promise<void>>());

  async function run(work: () => unknown, subject?: unknown): Promise<void> {
    const runs = underWay.current;
    if (runs.has(subject)) return;
    const earlier = [...runs.values()].at(-1);
    const { promise, resolve } = Promise.withResolvers<void>();
    runs.set(subject, promise);
    setBusy(true);
    try {
      if (earlier) await earlier;
      await work();
    } catch (error) {
      onFailure(errorMessage(error));
    } finally {
      runs.delete(subject);
      setBusy(runs.size > 0);
      resolve();
    }
  }

  return { busy, run, isRunning: (subject?: unknown) => underWay.current.has(subject) };
}

import { useRef, useState } from "react";
import { errorMessage } from "#shared/errors.ts";
import { notify } from "./notify.tsx";

/**
 * Guards a save or the like: `run` ignores calls while an earlier one is under way, and `busy` says when that is.
 * A failure of the work is never silent: it goes to `onFailure`, by default an error toast.
 */
export function useBusy(onFailure: (message: string) => void = notify.error) {
  const [busy, setBusy] = useState(false);
  // State alone would let through a second click that comes before the next drawing.
  const running = useRef(false);

  async function run(work: () => unknown): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
    } catch (error) {
      onFailure(errorMessage(error));
    } finally {
      running.current = false;
      setBusy(false);
    }
  }

  return { busy, run };
}

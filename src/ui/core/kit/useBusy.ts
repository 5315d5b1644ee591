import { useRef, useState } from "react";

/** Guards a save or the like: `run` ignores calls while an earlier one is under way, and `busy` says when that is. */
export function useBusy() {
  const [busy, setBusy] = useState(false);
  // State alone would let through a second click that comes before the next drawing.
  const running = useRef(false);

  async function run(work: () => unknown): Promise<void> {
    if (running.current) return;
    running.current = true;
    setBusy(true);
    try {
      await work();
    } finally {
      running.current = false;
      setBusy(false);
    }
  }

  return { busy, run };
}

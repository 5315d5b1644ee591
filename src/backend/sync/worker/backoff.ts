export interface Backoff {
  /** Runs `work` after the next delay and returns that delay in seconds; null when a retry is pending already. */
  schedule(work: () => void): number | null;
  /** Drops the pending retry; the delays go on growing. */
  cancel(): void;
  reset(): void;
}

/** One retry at a time, each after twice the delay of the one before. */
export function createBackoff(baseMs: number, maxMs: number): Backoff {
  let timer: NodeJS.Timeout | undefined;
  let attempts = 0;

  function cancel() {
    clearTimeout(timer);
    timer = undefined;
  }

  return {
    schedule(work) {
      if (timer) return null;
      const delay = Math.min(baseMs * 2 ** attempts++, maxMs);
      timer = setTimeout(() => {
        timer = undefined;
        work();
      }, delay);
      return Math.round(delay / 1000);
    },
    cancel,
    reset() {
      cancel();
      attempts = 0;
    },
  };
}

interface QueuedLogout {
  logout(): void;
  isImportPending(): Promise<boolean>;
}

export interface Coordinator {
  /**
   * Makes a run and resolves when the loop has ended: true, or false when stopped. During a run it resolves at once,
   * and however many requests come meanwhile, they share one follow-up pass.
   */
  request(trigger: string): Promise<boolean>;
  isRunning(): boolean;
  /** Holds a sign-out back until no run and no import is in progress. No run follows it. */
  queueLogout(queued: QueuedLogout): Promise<void>;
}

export function createReconciliationCoordinator(
  runOnce: (trigger: string) => Promise<void>,
  signal: AbortSignal,
): Coordinator {
  let running = false;
  let followUp = false;
  let queuedLogout: QueuedLogout | undefined;
  let isLoggingOut = false;
  const isStopped = () => signal.aborted || isLoggingOut;

  async function loop(trigger: string | null): Promise<void> {
    running = true;
    try {
      do {
        followUp = false;
        if (trigger !== null) await runOnce(trigger);
        trigger = "coalesced";
        if (queuedLogout && !isStopped()) isLoggingOut = !(await queuedLogout.isImportPending()) && !followUp;
      } while (followUp && !isStopped());
    } finally {
      running = false;
      if (isLoggingOut) queuedLogout?.logout();
    }
  }

  return {
    isRunning: () => running,
    async request(trigger) {
      if (isStopped()) return false;
      if (running) followUp = true;
      else await loop(trigger);
      return !isStopped();
    },
    async queueLogout(queued) {
      if (isStopped() || queuedLogout) return;
      queuedLogout = queued;
      if (!running) await loop(null);
    },
  };
}

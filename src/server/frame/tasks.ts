const PAUSE_MS = 3;

/** Long work that shares the process with requests, and perhaps with a counter. It goes on one short step at a time. */
export class Tasks {
  readonly #waiting = new Map<string, NodeJS.Timeout>();
  #isStopped = false;

  /** Does nothing while a task of this name runs. A step that throws ends its task. */
  start(name: string, steps: Iterator<unknown>): void {
    if (!this.#isStopped && !this.#waiting.has(name)) this.#schedule(name, steps);
  }

  stop(): void {
    this.#isStopped = true;
    for (const timer of this.#waiting.values()) clearTimeout(timer);
  }

  /** The pause lets a request through whole, though it may need many turns of the event loop. */
  #schedule(name: string, steps: Iterator<unknown>): void {
    const step = () => {
      this.#waiting.delete(name);
      try {
        if (!steps.next().done) this.#schedule(name, steps);
      } catch (error) {
        console.error(`The task "${name}" failed`, error);
      }
    };
    this.#waiting.set(name, setTimeout(step, PAUSE_MS));
  }
}

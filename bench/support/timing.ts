/*
 * Measures work run one turn after another and reduces the times to one figure, and polls for a
 * condition with a time limit.
 */
import { setTimeout as sleep } from "node:timers/promises";

const LONGEST_WAIT_MS = 600_000;

/** In milliseconds, like every time here. */
export async function elapsed(work: () => unknown): Promise<number> {
  const start = performance.now();
  await work();
  return performance.now() - start;
}

export async function samples(count: number, measure: (turn: number) => Promise<number>): Promise<number[]> {
  const times: number[] = [];
  for (let turn = 0; turn < count; turn++) times.push(await measure(turn));
  return times;
}

export function percentile(times: number[], rank: number): number {
  // The nearest rank, so the answer is a time that was measured: of five times, rank 50 takes
  // index ceil(2.5) - 1 = 2, the third smallest. No times give NaN.
  return times.toSorted((a, b) => a - b)[Math.ceil((times.length * rank) / 100) - 1] ?? Number.NaN;
}

export async function medianTime(count: number, work: () => unknown): Promise<number> {
  return percentile(await samples(count, () => elapsed(work)), 50);
}

export async function until(isDone: () => unknown): Promise<void> {
  const start = performance.now();
  while (!(await isDone())) {
    if (performance.now() - start > LONGEST_WAIT_MS) throw new Error(`Gave up waiting for ${isDone}`);
    await sleep(200);
  }
}

/*
 * Runs the monitor on fake child processes to check which output lines count as a change and how a
 * failed listener is replaced.
 */
import type { ChildProcessWithoutNullStreams } from "node:child_process";
import { EventEmitter } from "node:events";
import { PassThrough } from "node:stream";
import { expect, onTestFinished, test, vi } from "vitest";
import { startNetworkChangeMonitor } from "./networkMonitor.ts";

function fakeChild() {
  const [stdin, stdout, stderr] = [new PassThrough(), new PassThrough(), new PassThrough()];
  return Object.assign(new EventEmitter(), { stdin, stdout, stderr, kill: vi.fn() });
}

function monitorOn(platform: NodeJS.Platform) {
  const children: ReturnType<typeof fakeChild>[] = [];
  const onChange = vi.fn();
  // `push` returns the new length, so the index is that of the child just added. The list lets a
  // test fail the latest child and count them all.
  const spawn = () => children[children.push(fakeChild()) - 1] as unknown as ChildProcessWithoutNullStreams;
  const stop = startNetworkChangeMonitor({ processes: { platform, spawn, run: async () => "" }, onChange });
  return { children, onChange, stop };
}

test.each([
  ["linux", "eth0: disconnected\n  \nConnectivity is now 'none'\n", 2],
  ["win32", "network-changed  \r\nnot network-changed\r\n", 1],
  ["darwin", "> n.watch\nnotification callback (store address = 0x1).\n", 1],
] as const)("on %s only the lines of a change count", async (platform, output, changes) => {
  const { children, onChange } = monitorOn(platform);
  // Waits until the output has been read to its end, so that every line has reached the monitor
  // before the calls are counted.
  await new Promise((read) => children[0]?.stdout.end(output).on("end", read));
  expect(onChange).toHaveBeenCalledTimes(changes);
});

test("a failed listener is restarted once, ever more slowly, and never after the stop", () => {
  vi.useFakeTimers({ now: 0 });
  onTestFinished(() => void vi.useRealTimers());
  const { children, stop } = monitorOn("linux");

  const delays = Array.from({ length: 7 }, () => {
    const failedAt = Date.now();
    // One failure can show up as both events. The second must not start another child or double
    // the delay again.
    children.at(-1)?.emit("error", new Error("ENOENT"));
    children.at(-1)?.emit("exit", 1);
    vi.runAllTimers();
    return Date.now() - failedAt;
  });
  // The sixth delay would be 32,000 ms and is cut to 30,000.
  expect(delays).toEqual([1000, 2000, 4000, 8000, 16_000, 30_000, 30_000]);

  // This exit schedules a ninth child, which the stop has to prevent.
  children.at(-1)?.emit("exit", 0);
  stop();
  stop();
  vi.runAllTimers();
  // The first child and seven restarts make eight, each killed once although the stop is called
  // twice.
  expect(children.map(({ kill }) => kill.mock.calls.length)).toEqual(Array(8).fill(1));
  expect(monitorOn("freebsd").children).toEqual([]);
});

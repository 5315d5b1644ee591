/*
 * Drives the worker through its messages under fake timers and checks what it sends back and how
 * long its retries wait.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createRecordingLogger } from "#testing/fakes.ts";
import type { FromWorker } from "./messages.ts";
import { startWorker } from "./workerLife.ts";

function setUp() {
  vi.useFakeTimers({ now: new Date("2026-03-05T10:01:00") });
  const sent: FromWorker[] = [];
  const logger = createRecordingLogger();
  const worker = startWorker((message) => sent.push(message), logger);
  onTestFinished(() => {
    worker.stop();
    vi.useRealTimers();
  });
  const takeSent = () => sent.splice(0).map((message) => ("trigger" in message ? message.trigger : message.type));
  return { ...worker, takeSent, logger };
}

test("runs are asked for at the start and every five minutes, also once the channel is given up", async () => {
  const { receive, takeSent } = setUp();
  expect(takeSent()).toEqual(["startup", "socket-config-request"]);
  receive({ type: "socket-config-updated" });
  receive({ type: "sync-session-invalid" });
  receive({ type: "sync-network-status-changed", online: false });
  receive({ type: "sync-network-status-changed", online: true });
  // The clock goes from 10:01 to 10:11 and passes the marks 10:05 and 10:10, hence two scheduled
  // runs.
  await vi.advanceTimersByTimeAsync(10 * 60_000);
  expect(takeSent()).toEqual(["socket-connecting", "network-reconnect", "five-minute", "five-minute"]);
});

test("without settings the set-up is retried ever more slowly, and at once when the network is back", async () => {
  const { receive, takeSent, logger } = setUp();
  for (let attempt = 0; attempt < 5; attempt++) {
    takeSent();
    receive({ type: "socket-config-updated" });
    // The second retry still has its 240 s to wait when the network returns. That drops the wait
    // but keeps the growth, so the next delay is 480 s.
    if (attempt === 1) receive({ type: "sync-network-status-changed", online: true });
    else await vi.advanceTimersByTimeAsync(15 * 60_000);
    // Fifteen minutes are exactly the longest delay, so each wait is over by now and has led to
    // one request.
    expect(takeSent().filter((type) => type === "socket-config-request")).toHaveLength(1);
  }
  // The fourth delay would be 960 s and is cut to 900 s.
  expect(logger.lines.warn.map((line) => /\d+/.exec(line)?.[0])).toEqual(["120", "240", "480", "900", "900"]);
});

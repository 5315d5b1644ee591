/*
 * Checks, with a run that blocks until it is released, how the coordinator merges requests and
 * when it lets a queued sign-out through. The steps array records the runs and the sign-out in one
 * list, so the assertions cover their order too.
 */
import { expect, test, vi } from "vitest";
import { createReconciliationCoordinator } from "./coordinator.ts";

function setUp() {
  const steps: string[] = [];
  const gate = Promise.withResolvers<void>();
  const controller = new AbortController();
  const coordinator = createReconciliationCoordinator(async (trigger) => {
    steps.push(trigger);
    // Once the gate is open it stays open, so only the first run blocks and later ones pass
    // straight through.
    await gate.promise;
  }, controller.signal);
  return { ...coordinator, steps, endRun: gate.resolve, logout: () => steps.push("logout"), controller };
}

test("requests during a run share one follow-up pass, and none is made after a stop", async () => {
  const { request, steps, endRun, controller } = setUp();
  const run = request("startup");
  expect(await Promise.all(["foreground", "socket-hint", "socket-hint"].map(request))).toEqual([true, true, true]);
  endRun();
  await run;
  controller.abort();
  expect(await request("five-minute")).toBe(false);
  expect(steps).toEqual(["startup", "coalesced"]);
});

test("a sign-out waits for the run, its follow-up and a pending import", async () => {
  const { request, queueLogout, steps, endRun, logout } = setUp();
  const isImportPending = vi.fn(async () => true);
  const run = request("startup");
  await queueLogout({ logout, isImportPending });
  await request("socket-hint");
  endRun();
  await run;
  expect(steps).toEqual(["startup", "coalesced"]);

  isImportPending.mockResolvedValue(false);
  await request("five-minute");
  // The sign-out has already happened at the end of the five-minute run, so this request adds no
  // step.
  await request("foreground");
  expect(steps.slice(2)).toEqual(["five-minute", "logout"]);
});

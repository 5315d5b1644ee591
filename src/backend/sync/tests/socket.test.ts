/*
 * Runs the real sync worker against a test server and checks how socket hints, outages, resets and
 * a sign-out order reach the terminal. `setUp` gives one terminal with a running worker and
 * another without, whose changes the first has to hear of. What the worker does shows in the
 * listening terminal's database, in the messages sent to its shell and in its log. As the worker
 * runs on its own time, most results are polled for.
 */
import { fork } from "node:child_process";
import { subscribe } from "node:diagnostics_channel";
import { once } from "node:events";
import { createServer } from "node:http";
import type { Socket } from "node:net";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { at } from "#testing/network.ts";
import { connectTerminal, installTerminal, startBusiness } from "#testing/terminal.ts";

const patiently = { timeout: 20_000 };

/**
 * Waits until the socket is ready and the first sync is over, so that a change made afterwards
 * cannot arrive by the pull of the start.
 */
async function setUp() {
  const server = await startBusiness();
  const [listening, other] = [await connectTerminal(server), await connectTerminal(server)];
  const { sync } = listening.backend;
  await sync.spawnSyncProcesses();
  await expect.poll(() => sync.getAppStatus()?.status, patiently).toBe("sync-ready");
  await sync.whenIdle();
  return { server, listening, other, sync };
}

test("a change on one terminal reaches another by the socket's hint", async () => {
  const { listening, other } = await setUp();
  dataOf(await other.api.saveParty(partyForm("Asha")));
  await expect.poll(() => listening.db("party").pluck("name"), patiently).toContain("Asha");
  // The party alone would not prove the path; the trigger shows that a hint set off the pull.
  expect(listening.shell.sent.map(({ payload }) => payload)).toContainEqual(
    expect.objectContaining({ status: "reconciliation_started", trigger: "socket-hint" }),
  );
});

test("so does one that is made after the pull of a start, but before the socket listens", async () => {
  const server = await startBusiness();
  const [starting, other] = [await installTerminal(server), await connectTerminal(server)];
  const changed = Promise.withResolvers<void>();
  // Holds back the answer with the socket's settings, which keeps the socket from listening until
  // the change has been pushed.
  starting.network.interfere = at("GET sync/reverb-config", (_, forward) => changed.promise.then(forward));
  await starting.backend.sync.spawnSyncProcesses();
  // Taken as the sign that the sync of the start is through, so the change below comes too late
  // for it.
  await expect.poll(() => starting.logger.lines.info).toContain("No sync batch to check.");
  dataOf(await other.api.saveParty(partyForm("Asha")));
  await other.pushed();
  changed.resolve();
  await expect.poll(() => starting.db("party").pluck("name"), patiently).toContain("Asha");
});

test("a terminal that starts during an outage catches up by itself within seconds of the server's return", async () => {
  const { server, listening, other, sync } = await setUp();
  // Without a worker the terminal misses the hint, and the server goes down before it can pull.
  await sync.killSyncProcesses();
  dataOf(await other.api.saveParty(partyForm("Asha")));
  await other.pushed();
  await server.stop();

  // Takes the server's port and cuts off each plain request, as an outage would.
  const deadEnd = createServer((request) => request.socket.destroy());
  await once(deadEnd.listen(Number(new URL(server.url).port), "127.0.0.1"), "listening");
  // Waited for from before the start, so that the worker's first try at a socket is not missed.
  const attempt = once(deadEnd, "upgrade");
  await sync.spawnSyncProcesses();
  // The second argument of the upgrade event is the socket; destroying it makes the try fail.
  (await attempt)[1].destroy();
  await sync.whenIdle();
  // The port has to be free before the server comes back to it.
  await once(deadEnd.close(), "close");

  await server.resume();
  await expect.poll(() => listening.db("party").pluck("name"), { timeout: 14_000 }).toContain("Asha");
});

test("a connection that is reset is made anew by the same worker", async () => {
  const accepted: Socket[] = [];
  // Node reports each connection that a server in this process accepts. Subscribed before the
  // set-up, or the worker's socket would escape the list.
  subscribe("net.server.socket", (message) => accepted.push(Object(message).socket));
  const { listening } = await setUp();
  for (const socket of accepted) socket.resetAndDestroy();
  const connections = () => listening.shell.sent.filter(({ payload }) => Object(payload).status === "sync-ready");
  // One "sync-ready" comes from the set-up, the second from the new connection.
  await expect.poll(connections, patiently).toHaveLength(2);
  expect(listening.logger.lines.error).toEqual([]);
});

test("a sign-out order ends the session and the worker", async () => {
  const { server, listening, sync } = await setUp();
  await server.owner.call("POST auth/logout-device", [{ id: listening.installation.terminalId }]);
  await expect.poll(sync.getAppStatus, patiently).toEqual({
    status: "session-expired",
    message: "You were logged out from this device. Please log in again.",
  });
  expect(listening.logger.lines.info).toContain("Sync processes exited gracefully.");
});

test("the worker does not outlive its back end", async () => {
  const entry = fileURLToPath(import.meta.resolve("#backend/sync/worker/reconciliationWorker.ts"));
  // Empty `execArgv` keeps the test runner's own Node flags from being passed on to the worker.
  const worker = fork(entry, { execArgv: [] });
  await once(worker, "message");
  // Closes the channel between the two, which is what the worker sees when its parent ends.
  worker.disconnect();
  // Code 0 and no signal: it has ended by itself and was not killed.
  expect(await once(worker, "exit")).toEqual([0, null]);
});

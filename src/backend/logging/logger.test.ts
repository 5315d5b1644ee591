/*
 * Runs the logger with its real day files, the bridge's log calls and the reports to the server.
 * Each test builds its own backend, and those that send something post to a local HTTP server that
 * records what it receives. The clock stands one second before midnight, so a test can cross into
 * the next day by moving it.
 */
import { once } from "node:events";
import { readFileSync } from "node:fs";
import { createServer, type IncomingHttpHeaders } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { json } from "node:stream/consumers";
import { gunzipSync } from "node:zlib";
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { bridgeTo, createEmptyBackend } from "#testing/backend.ts";
import { addRemoteTransport } from "../session/remoteLogSinks.ts";
import { initializeLogger } from "./logger.ts";

beforeEach(() => {
  // Only `Date` is faked: the HTTP exchanges and `expect.poll` need real timers. The moment is
  // 18:29:59 UTC, so the expected stamps hold only where the logger's local time is at +05:30.
  vi.useFakeTimers({ toFake: ["Date"], now: new Date("2026-01-05T23:59:59+05:30") });
  for (const level of ["log", "error"] as const) vi.spyOn(console, level).mockImplementation(() => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

/**
 * The default address is port 1 of this machine, where normally nothing listens.
 */
function terminalWithLogFiles(apiUrl = "http://127.0.0.1:1/") {
  const { backend, dataDir } = createEmptyBackend({ config: { apiUrl } });
  backend.logger = initializeLogger(dataDir);
  return { backend, dataDir, logger: backend.logger, log: bridgeTo(backend, "log") };
}

async function startCollector(status: number, answer: object) {
  const posts: { url?: string; headers: IncomingHttpHeaders; body: unknown }[] = [];
  const server = createServer(async (request, response) => {
    // The entry is added only after the whole body has been read and parsed.
    posts.push({ url: request.url, headers: request.headers, body: await json(request) });
    response.writeHead(status, { "Content-Type": "application/json" }).end(JSON.stringify(answer));
  });
  // Port 0 has the system pick a free port, which is known only once the server listens.
  await once(server.listen(0, "127.0.0.1"), "listening");
  // Kept-alive connections would otherwise delay the close.
  onTestFinished(() => server.close().closeAllConnections());
  return { posts, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/` };
}

test("entries go to their level's files by the local day, and a past day is compressed", async () => {
  const { logger, log, dataDir } = terminalWithLogFiles();
  // This sink throws on use, and the entries below must still reach the files.
  logger.add("broken", () => {
    throw new Error("A sink's failure reaches nobody");
  });
  const reason = new Error("disk full");
  // A screen that stays open repeats what has failed, which is no news.
  for (const _ of ["first", "repeated"]) {
    // The two spaces must come back unchanged when the line is read.
    logger.warn("[sync] retry  failed");
    logger.error("Clearing failed", reason);
  }
  const timestamp = "[2026-01-05 23:59:59]";
  const error = {
    timestamp,
    level: "[error]",
    message: expect.stringMatching(/^Clearing failed disk full \(src.+\.ts:\d+\)$/),
  };
  expect(await log.readLogFile("2026-01-05")).toEqual({ success: true, data: [error] });
  // The info file takes the error as well as the warning, each once despite the second round.
  expect(await log.infoLogFile("2026-01-05")).toMatchObject({
    data: [{ timestamp, level: "[warn]", message: "[sync] retry  failed" }, error],
  });
  // From the error folder this path leads to a file that does exist, so the expected failure
  // cannot come from a missing file.
  expect(await log.readLogFile("../info/2026-01-05")).toMatchObject({
    success: false,
    message: "Error reading log file",
  });

  // Now it is 00:00:01 on 6 January, and the next line written has the earlier day compressed.
  vi.setSystemTime(Date.now() + 2000);
  logger.info("A new day");
  // The fifth is absent because only names ending in `.log` are listed.
  expect(await log.infoFileList()).toEqual({ success: true, data: ["2026-01-06"] });
  const archive = readFileSync(join(dataDir, "vorn", "logs", "info", "2026-01-05.log.gz"));
  expect(String(gunzipSync(archive))).toContain("disk full");
});

test("an issue report carries today's lines, and a refusal answers the first field's message", async () => {
  const server = await startCollector(422, { message: "Invalid", errors: { issue: ["Too short", "Too plain"] } });
  const { logger, log } = terminalWithLogFiles(server.url);
  logger.error("Printer jammed");

  const answer = await log.reportIssue({ issue: "?", tenant_id: 4, device_id: "d", access_token: "secret" });
  expect(answer).toEqual({ success: false, message: "Too short" });
  // The line is expected twice because an error stands in both the info and the error file, and
  // the report joins the two.
  const line = "[2026-01-05 23:59:59] [error] Printer jammed";
  expect(server.posts).toMatchObject([
    {
      url: "/logs/report-issue",
      headers: { authorization: "Bearer secret" },
      body: { tenant_id: 4, device_id: "d", device_type: "desktop", issue: "?", logs: [line, line] },
    },
  ]);
  // The refusal is itself logged as an error, after the report has gone out without it.
  expect(JSON.stringify(await log.readLogFile("2026-01-05"))).toContain("API request failed (HTTP 422): Too short");
});

test("only errors go to the server, under the latest sign-in", async () => {
  const server = await startCollector(200, {});
  const { backend, logger } = terminalWithLogFiles(server.url);
  addRemoteTransport(backend, { token: "old", tenant_id: 1, terminal_id: 1 });
  // The second sign-in must take the place of the first, not add a second receiver.
  addRemoteTransport(backend, { token: "new", tenant_id: 2, terminal_id: 1 });
  logger.warn("Slow");
  logger.error("Broken");
  // `logger.error` does not wait for the post, hence the polling. The array must match in length,
  // so a post for the warning as well would not fit.
  await expect
    .poll(() => server.posts)
    .toMatchObject([
      {
        url: "/logs/log-data/2",
        headers: { authorization: "Bearer new", "x-tenant": "2" },
        body: { message: "Broken" },
      },
    ]);
});

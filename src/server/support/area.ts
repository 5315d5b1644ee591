import { z } from "zod";
import { nowTimestamp } from "#shared/time/dates.ts";
import type { Area } from "../frame/area.ts";
import { Refusal } from "../frame/refusal.ts";
import { businessRoute, openRoute, userRoute } from "../frame/route.ts";

const CLOCK_TOLERANCE_MS = 5 * 60_000;
const KEPT_ERROR_ENTRIES = 5000;

/** The online probe, the version and clock checks, and what terminals report about their troubles. */
export const supportArea: Area = {
  name: "support",
  migrations: [
    `CREATE TABLE error_entries (id INTEGER PRIMARY KEY, user_id INTEGER, entry TEXT, created_at TEXT);
     CREATE TABLE issue_reports (
       id INTEGER PRIMARY KEY, user_id INTEGER, device_id TEXT, issue TEXT, logs TEXT, created_at TEXT
     )`,
    "DROP TABLE issue_reports",
  ],
  routes: [
    openRoute("GET /", {}, () => ({ status: "ok" })),

    // No version of the program is too old for this server.
    openRoute("POST config/check-version", { body: z.object({ current_version: z.string() }) }, () => ({ data: true })),

    openRoute("POST config/check-system-time", { body: z.object({ current_system_time: z.coerce.date() }) }, (call) => {
      const now = Date.now();
      return {
        server_time_ms: now,
        data: Math.abs(now - call.body.current_system_time.getTime()) <= CLOCK_TOLERANCE_MS,
      };
    }),

    businessRoute("POST logs/log-data/:id", { body: z.json() }, ({ db, body, user }) => {
      const { id } = db.one<{ id: number }>(
        "INSERT INTO error_entries (user_id, entry, created_at) VALUES (?, ?, ?) RETURNING id",
        user.id,
        JSON.stringify(body),
        nowTimestamp(),
      );
      db.run("DELETE FROM error_entries WHERE id <= ?", id - KEPT_ERROR_ENTRIES);
      return { message: "Log stored" };
    }),

    // Stored here, a report would wait for a reader who never comes.
    userRoute("POST logs/report-issue", {}, () => {
      throw new Refusal(
        501,
        "support.unavailable",
        "This server passes no reports on. Copy your text and send it to whoever looks after the program for you.",
      );
    }),
  ],
};

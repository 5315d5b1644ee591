import { z } from "zod";
import { nowTimestamp } from "#shared/dates.ts";
import { requireMember } from "../frame/access.ts";
import type { Area } from "../frame/area.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { businessRoute, openRoute, userRoute } from "../frame/route.ts";

const CLOCK_TOLERANCE_MS = 5 * 60_000;
const KEPT_ERROR_ENTRIES = 5000;

const issueReport = z.object({
  tenant_id: idField,
  device_id: optionalText,
  issue: z.string().trim().min(1, "Please describe the issue"),
  logs: z.array(z.string()).default([]),
});

/** The online probe, the version and clock checks, and what terminals report about their troubles. */
export const supportArea: Area = {
  name: "support",
  migrations: [
    `CREATE TABLE error_entries (id INTEGER PRIMARY KEY, user_id INTEGER, entry TEXT, created_at TEXT);
     CREATE TABLE issue_reports (
       id INTEGER PRIMARY KEY, user_id INTEGER, device_id TEXT, issue TEXT, logs TEXT, created_at TEXT
     )`,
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

    userRoute("POST logs/report-issue", { body: issueReport }, ({ accounts, storage, body, user }) => {
      const { tenantId } = requireMember(accounts, body.tenant_id, user.id);
      storage
        .business(tenantId)
        .run(
          "INSERT INTO issue_reports (user_id, device_id, issue, logs, created_at) VALUES (?, ?, ?, ?, ?)",
          user.id,
          body.device_id,
          body.issue,
          body.logs.join("\n"),
          nowTimestamp(),
        );
      return { message: "Issue reported successfully" };
    }),
  ],
};

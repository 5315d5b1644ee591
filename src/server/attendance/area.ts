/*
 * Takes in the visits of members and serves them as lists and reports. A recorded visit passes the
 * checks on its membership, member and date here; recordVisit then decides whether it opens a
 * visit or closes one. The reading routes turn their query into a condition or a range of days and
 * leave the work to selectVisits and the reports.
 */
import { z } from "zod";
import { admitsOn } from "#shared/memberships/status.ts";
import { addDays, today } from "#shared/time/dates.ts";
import type { Area } from "../frame/area.ts";
import { findLiveRecord } from "../frame/books/records.ts";
import { idField, optionalText } from "../frame/fields.ts";
import { invalid, notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";
import { memberIdsOf } from "../members/holders.ts";
import { requireMembership } from "../memberships/membership.ts";
import { activeHoldersIndex, attendanceCounts, attendanceDays, attendanceSummary } from "./reports.ts";
import { attendanceTables, recordVisit, selectVisits } from "./visits.ts";

/**
 * Asked for by a member's history and the three reports; recording a visit and listing those of
 * one membership go without.
 */
const needs = ["subscription", "reports"] as const;

/**
 * Seconds are required and fractions refused: 09:00:00 passes, 09:00 does not.
 */
const clockTime = z.iso.time({ precision: 0 });

const entry = z.object({
  member_id: idField,
  subscription_id: idField,
  attendance_date: z.iso.date(),
  time: clockTime,
  time_out: clockTime.nullable().default(null),
  notes: optionalText,
  direction: z.enum(["in", "out"]).optional(),
});

/** A day, with or without a time after it, or nothing. */
const bound = optionalText.transform((text) => text.slice(0, 10)).pipe(z.union([z.literal(""), z.iso.date()]));
/**
 * A bound such as "2026-03-01 00:00:00" is cut to its first ten characters; an empty one stays
 * empty and leaves that side open.
 */
const days = z.object({ start_date: bound, end_date: bound });
/**
 * The month becomes a range of text, such as 2026-02-01 to 2026-02-31, which covers a short month
 * too because dates compare as text. Any text in light counts as yes, even "0".
 */
const month = z.object({ month: z.string().regex(/^\d{4}-(0[1-9]|1[0-2])$/), light: optionalText });

/** The visits of a club's members. They live only here. */
export const attendanceArea: Area = {
  name: "attendance",
  migrations: [
    attendanceTables,
    activeHoldersIndex,
    "ALTER TABLE attendance ADD COLUMN whole_days INTEGER NOT NULL DEFAULT 0",
  ],
  routes: [
    businessRoute("POST subscriptions/attendance", { body: entry }, ({ db, body }) => {
      // Someone who is not on the membership and a member whose record is not live get the same
      // 404.
      const membership = requireMembership(db, body.subscription_id);
      const isHolder = memberIdsOf(membership).includes(body.member_id);
      if (!isHolder || !findLiveRecord(db, "member", body.member_id)) throw notFound("Member");
      if (!admitsOn(membership)) {
        throw invalid("This membership is not available for attendance.");
      }
      // One day allows for time zones.
      if (body.attendance_date > addDays(today(), 1)) throw invalid("A visit cannot lie in the future.");
      // recordVisit answers only an id, so the visit is read back to gain its hours and member.
      return { attendance: selectVisits(db, "id = ?", recordVisit(db, body))[0] };
    }),

    businessRoute("GET subscriptions/attendance/:id", {}, ({ db, pathId }) => ({
      data: selectVisits(db, "subscription_id = ?", pathId()),
    })),

    businessRoute("GET subscriptions/member-attendance/:id", { needs }, ({ db, pathId }) => ({
      data: selectVisits(db, "member_id = ?", pathId()),
    })),

    businessRoute("GET subscriptions/get-attendance-reports-by-month", { needs, query: month }, ({ db, query }) =>
      (query.light ? attendanceCounts : attendanceDays)(db, {
        start_date: `${query.month}-01`,
        end_date: `${query.month}-31`,
      }),
    ),

    businessRoute("GET subscriptions/get-attendance-reports-by-date", { needs, query: days }, ({ db, query }) =>
      attendanceDays(db, query),
    ),

    businessRoute("GET subscriptions/get-attendance-summary-reports", { needs, query: days }, ({ db, query }) => ({
      data: attendanceSummary(db, query),
    })),
  ],
};

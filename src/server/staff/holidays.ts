/*
 * Lists, adds, changes and deletes the holidays of a business, and gives their bare dates to the
 * count of working days. Writing needs the "setting" right, which the list does not ask for. A new
 * or moved date must pass requireComing before it is stored.
 */
import { z } from "zod";
import type { Holiday } from "#shared/records/staff.ts";
import { today } from "#shared/time/dates.ts";
import type { Database } from "../frame/database.ts";
import { dayField } from "../frame/fields.ts";
import { invalid, notFound } from "../frame/refusal.ts";
import { businessRoute } from "../frame/route.ts";

const writing = {
  needs: "setting",
  body: z.object({ name: z.string().trim().min(1, "Please Enter Name").max(100), date: dayField }),
} as const;

export function holidayDays(db: Database): Set<string> {
  return new Set(db.all<Holiday>("SELECT date FROM holidays").map(({ date }) => date));
}

/** Days that have begun are already counted in attendance and priced in bookings. */
function requireComing(date: string): void {
  // Days are text with the year first, so comparing them as text follows the calendar. Today
  // itself is refused.
  if (date <= today()) throw invalid("A holiday must be a day after today.");
}

export const holidayRoutes = [
  businessRoute("GET holiday", {}, ({ db }) => ({
    data: db.all<Holiday>("SELECT id, name, date FROM holidays ORDER BY date, id"),
  })),

  businessRoute("POST holiday", writing, ({ db, body }) => {
    requireComing(body.date);
    return { data: db.one("INSERT INTO holidays (name, date) VALUES (:name, :date) RETURNING id, name, date", body) };
  }),

  businessRoute("PUT holiday/:id", writing, ({ db, body, pathId }) => {
    const stored = db.get<Holiday>("SELECT id, name, date FROM holidays WHERE id = ?", pathId());
    if (!stored) throw notFound("Holiday");
    // A date sent back unchanged is not checked, so a holiday that has passed can still be
    // renamed.
    if (body.date !== stored.date) requireComing(body.date);
    // The body comes last so that its name and date replace the stored ones, while the id stays.
    const data = { ...stored, ...body };
    db.run("UPDATE holidays SET name = :name, date = :date, is_sample_data = 0 WHERE id = :id", data);
    return { data };
  }),

  businessRoute("DELETE holiday/:id", { needs: "setting" }, ({ db, pathId }) => {
    if (!db.run("DELETE FROM holidays WHERE id = ?", pathId())) throw notFound("Holiday");
    return { message: "Holiday deleted successfully" };
  }),
];

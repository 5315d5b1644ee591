/*
 * Keeps the maintenance windows of blocks, each a range of days with both ends included. A save
 * checks the order of the days, the earliest start and live bookings before it writes, and answers
 * the window as read back through its block. Edits and deletes first pass `requireOpenWindow`,
 * which stops them once the window has ended.
 */
import { z } from "zod";
import { hasEnded } from "#shared/bookings/schedule.ts";
import type { MaintenanceWindow } from "#shared/records/bookings.ts";
import { today } from "#shared/time/dates.ts";
import type { Database } from "../../frame/database.ts";
import { dayField, idField, optionalText } from "../../frame/fields.ts";
import { conflict, invalid, notFound } from "../../frame/refusal.ts";
import { businessRoute } from "../../frame/route.ts";
import { listBlocks, requireBlock } from "./reads.ts";

const windowField = z.object({
  block_id: idField,
  start_date: dayField,
  end_date: dayField,
  notes: optionalText,
});

type WindowFields = z.infer<typeof windowField>;

/**
 * A window counts as ended on its last day already: the tests expect a delete on that day to be
 * refused.
 */
function requireOpenWindow(db: Database, id: number): MaintenanceWindow {
  const window = db.get<MaintenanceWindow>("SELECT * FROM maintenances WHERE id = ?", id);
  if (!window) throw notFound("Maintenance");
  if (hasEnded(window)) throw conflict("Maintenance has ended and cannot be edited/deleted");
  return window;
}

/** Adds a window, or replaces the one given. One that has begun may keep its start. */
export function saveWindow(db: Database, fields: WindowFields, before?: MaintenanceWindow) {
  const { block_id, start_date, end_date } = fields;
  requireBlock(db, block_id);
  if (end_date < start_date) throw invalid("End date must be on or after start date.");
  // Without `before` the first comparison is false, so `before.block_id` is never read. Moving a
  // window to another block counts as a new start, even with the same day.
  const keepsStart = start_date === before?.start_date && block_id === before.block_id;
  // On the second day of a window its end can still be changed, as long as its start and block
  // stay the same.
  if (start_date <= today() && !keepsStart) throw invalid("Maintenance can start tomorrow at the earliest.");
  // `BETWEEN` includes both ends, so a booking on the last day is enough to refuse. Cancelled ones
  // do not count.
  const booked = "SELECT 1 FROM reservations WHERE block_id = ? AND day BETWEEN ? AND ? AND status = 'booked'";
  if (db.get(booked, block_id, start_date, end_date)) {
    throw conflict("This block has reservations on these days. Cancel them first.");
  }
  // A null id makes SQLite choose a new one, while a given id replaces that row.
  const { id } = db.one<{ id: number }>(
    `REPLACE INTO maintenances (id, block_id, start_date, end_date, notes)
      VALUES (:id, :block_id, :start_date, :end_date, :notes) RETURNING id`,
    { ...fields, id: before?.id ?? null },
  );
  // Read through the block because the window's figures are worked out there and not stored.
  return requireBlock(db, block_id).maintenances.find((window) => window.id === id);
}

export const maintenanceRoutes = [
  businessRoute("GET maintenances", {}, ({ db }) => ({
    maintenances: listBlocks(db).flatMap((block) => block.maintenances),
  })),

  businessRoute("POST maintenances", { body: windowField }, ({ db, body }) => ({ data: saveWindow(db, body) })),

  businessRoute("PUT maintenances/:id", { body: windowField }, ({ db, body, pathId }) => ({
    data: saveWindow(db, body, requireOpenWindow(db, pathId())),
  })),

  businessRoute("DELETE maintenances/:id", { notForStaff: true }, ({ db, pathId }) => {
    db.run("DELETE FROM maintenances WHERE id = ?", requireOpenWindow(db, pathId()).id);
    return { message: "Maintenance deleted successfully" };
  }),
];

/*
 * Lists, adds, edits and deletes the notes of service jobs. Listing and adding name a job and go
 * through `requireJob`, so an unknown job is refused before its notes are touched. Editing and
 * deleting name the note itself, and there the row that the statement returns shows whether it
 * existed.
 */
import { z } from "zod";
import type { ServiceNote } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { idField } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { requireJob } from "./jobs.ts";

export function addNote({ db, user }: BusinessCall, jobId: number, note: string): ServiceNote {
  // The order must match the placeholders; the type is fixed in the SQL.
  const values = [jobId, note, user.id, nowTimestamp()];
  return db.one(
    `INSERT INTO service_notes (service_job_id, note, type, user_id, created_at)
      VALUES (?, ?, 'status_update', ?, ?) RETURNING *`,
    ...values,
  );
}

/**
 * With RETURNING, an UPDATE or DELETE that matches no row yields no note, which becomes a
 * not-found refusal here.
 */
function found(note: ServiceNote | undefined): ServiceNote {
  if (!note) throw notFound("Note");
  return note;
}

/**
 * Trimming comes before the length check, so a note of blanks is refused.
 */
const noteBody = z.object({ note: z.string().trim().min(1) });

export const noteRoutes = [
  businessRoute("GET service-jobs/notes/:id", {}, ({ db, pathId }) => ({
    services_notes: db.all(
      "SELECT * FROM service_notes WHERE service_job_id = ? ORDER BY id",
      requireJob(db, pathId()).id,
    ),
  })),

  businessRoute("POST service-jobs/notes", { body: noteBody.extend({ service_job_id: idField }) }, (call) => ({
    data: addNote(call, requireJob(call.db, call.body.service_job_id).id, call.body.note),
  })),

  businessRoute("PUT service-jobs/notes/:id", { body: noteBody }, ({ db, body, pathId }) =>
    found(db.get("UPDATE service_notes SET note = ? WHERE id = ? RETURNING *", body.note, pathId())),
  ),

  businessRoute("DELETE service-jobs/notes/:id", {}, ({ db, pathId }) => ({
    data: found(db.get("DELETE FROM service_notes WHERE id = ? RETURNING *", pathId())),
  })),
];

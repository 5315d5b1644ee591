/*
 * Bundles the tables and routes of job cards into one area for the server. The other tables hang
 * on service_jobs in two ways. Notes, photos and consumables are declared to go with their job,
 * and a trigger removes the files entry of each photo that is deleted, also when the job's
 * deletion takes the photo along. An invoice outlasts its job with an empty job_id; that column is
 * unique, so a job has at most one, but SQLite lets any number of rows hold NULL there.
 */
import type { Area } from "../frame/area.ts";
import { consumableRoutes } from "./consumables.ts";
import { invoiceRoutes } from "./invoiceRoutes.ts";
import { jobRoutes } from "./jobRoutes.ts";
import { noteRoutes } from "./notes.ts";
import { photoRoutes } from "./photos.ts";

/**
 * The opening columns of the three tables whose rows belong to one job. It is pasted into the text
 * of the migration, so an edit here changes that migration's SQL and not the tables of a database
 * that has already run it.
 */
const OF_A_JOB = `id INTEGER PRIMARY KEY AUTOINCREMENT,
  service_job_id INTEGER NOT NULL REFERENCES service_jobs ON DELETE CASCADE`;

/** Job cards, from the order to the invoice. Any member may work on them, but staff delete no job and no invoice. */
export const jobsArea: Area = {
  name: "jobs",
  migrations: [
    // A job's number is made of its id, which is never used twice. Its three dates are on the shop's own clock.
    `CREATE TABLE service_jobs (
       id INTEGER PRIMARY KEY AUTOINCREMENT,
       party_id INTEGER NOT NULL,
       product_id INTEGER NOT NULL,
       assigned_to INTEGER,
       in_warranty INTEGER NOT NULL DEFAULT 0,
       status TEXT NOT NULL DEFAULT 'pending',
       internal_status TEXT NOT NULL DEFAULT 'diagnosis',
       ordered_date TEXT NOT NULL,
       expected_delivery_date TEXT,
       actual_delivery_date TEXT,
       custom_attributes TEXT NOT NULL DEFAULT '[]',
       created_by INTEGER NOT NULL,
       created_at TEXT NOT NULL
     );
     CREATE INDEX service_jobs_ordered ON service_jobs (ordered_date);

     CREATE TABLE service_notes (
       ${OF_A_JOB}, note TEXT NOT NULL, type TEXT NOT NULL, user_id INTEGER NOT NULL, created_at TEXT NOT NULL
     );
     CREATE INDEX service_notes_job ON service_notes (service_job_id);

     CREATE TABLE service_photos (${OF_A_JOB}, file TEXT NOT NULL, uploaded_by INTEGER NOT NULL);
     CREATE INDEX service_photos_job ON service_photos (service_job_id);
     CREATE TRIGGER service_photos_file AFTER DELETE ON service_photos BEGIN
       DELETE FROM files WHERE name = old.file;
     END;

     CREATE TABLE service_consumables (
       ${OF_A_JOB}, product_id INTEGER NOT NULL, type TEXT NOT NULL, quantity REAL NOT NULL
     );
     CREATE INDEX service_consumables_job ON service_consumables (service_job_id);

     CREATE TABLE service_invoices (
       voucher_id INTEGER PRIMARY KEY,
       job_id INTEGER UNIQUE REFERENCES service_jobs ON DELETE SET NULL,
       made_at TEXT NOT NULL
     );
     CREATE INDEX service_invoices_made ON service_invoices (made_at)`,
  ],
  routes: [...jobRoutes, ...noteRoutes, ...photoRoutes, ...consumableRoutes, ...invoiceRoutes],
};

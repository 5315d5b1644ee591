/*
 * Lists, stores and deletes the photos of service jobs. A row holds only a reference to the kept
 * file, and `present` turns it into an address for the current call before it leaves the server.
 * Listing and uploading go by the job, deleting by the photo.
 */
import { z } from "zod";
import type { ServicePhoto } from "#shared/records/index.ts";
import { fileAddress, keepFile } from "../files/files.ts";
import { idField } from "../frame/fields.ts";
import { notFound } from "../frame/refusal.ts";
import { type BusinessCall, businessRoute } from "../frame/route.ts";
import { requireJob } from "./jobs.ts";

type StoredPhoto = Omit<ServicePhoto, "file_path"> & { file: string };

/**
 * `file` is taken out of the spread, so the stored reference itself is not part of the answer.
 */
function present(call: BusinessCall, { file, ...photo }: StoredPhoto): ServicePhoto {
  return { ...photo, file_path: fileAddress(call, file) };
}

const upload = z.object({ service_job_id: idField, photo: z.instanceof(Buffer) });

export const photoRoutes = [
  businessRoute("GET service-jobs/photos/:id", {}, (call) => {
    // The id in this path is the job's, unlike the one in the DELETE path.
    const { id } = requireJob(call.db, call.pathId());
    const photos = call.db.all<StoredPhoto>("SELECT * FROM service_photos WHERE service_job_id = ? ORDER BY id", id);
    return { services_photos: photos.map((photo) => present(call, photo)) };
  }),

  businessRoute("POST service-jobs/photos", { body: upload }, (call) => {
    const { db, body, user } = call;
    // Array elements are evaluated from left to right, so an unknown job throws before `keepFile`
    // stores anything.
    const values = [requireJob(db, body.service_job_id).id, keepFile(db, body.photo, "photo"), user.id];
    const photo = db.one<StoredPhoto>(
      "INSERT INTO service_photos (service_job_id, file, uploaded_by) VALUES (?, ?, ?) RETURNING *",
      ...values,
    );
    return { data: present(call, photo) };
  }),

  businessRoute("DELETE service-jobs/photos/:id", {}, ({ db, pathId }) => {
    // A falsy result means that no row was deleted, which is answered as not found.
    if (!db.run("DELETE FROM service_photos WHERE id = ?", pathId())) throw notFound("Photo");
    return { id: pathId() };
  }),
];

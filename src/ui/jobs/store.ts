/*
 * Reads service jobs from the server and sends changes to them. The three queries, for the light
 * list, one whole job and the jobs of a period, share `fetchJobs` and the same `watches`. The
 * actions send a single request each, except `editJob`, which first reads the job again to build a
 * full body.
 */
import { withWholeAttributes } from "#shared/customAttributes.ts";
import type { JobStatus } from "#shared/jobs.ts";
import type { LightJob, ServiceJob } from "#shared/records/index.ts";
import { boundedDays, type PeriodBounds } from "#shared/time/periods.ts";
import type { ServerClient } from "#ui/core/server/serverClient.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { type JobPayload, jobValues, toJobPayload } from "./form/jobForm.ts";

/** A server may ignore the arguments, which only spare it work: what is asked for is picked from the answer again. */
async function fetchJobs<Job extends LightJob>(server: ServerClient, params: object): Promise<Job[]> {
  // An answer without `services` counts as no jobs, so callers get an array either way.
  return (await server.get<{ services?: Job[] }>("/service-jobs", { params })).services ?? [];
}

/** Jobs show names and the state of their invoice, which terminals change. */
const watches = ["voucher", "payment", "party"] as const;

/**
 * The order is made here, newest creation first, whatever order the answer has.
 */
export const serviceJobs = querySlice<LightJob[]>(
  "serviceJobs",
  "serviceJobs/fetchAll",
  async (_, { server }) =>
    (await fetchJobs(server, { light: 1 })).sort((a, b) => Date.parse(b.created_at) - Date.parse(a.created_at)),
  { logAs: "Error fetching service jobs", failure: "Unable to fetch service jobs. Please try again.", watches },
);

async function readJob(server: ServerClient, id: number): Promise<ServiceJob> {
  // The search by id keeps a longer answer from yielding another job. An answer without the job
  // ends in the error below.
  const job = (await fetchJobs<ServiceJob>(server, { id })).find((found) => found.id === id);
  if (!job) throw new Error("Service job not found.");
  return job;
}

export const shownJob = querySlice(
  "shownServiceJob",
  "serviceJobs/fetch",
  (id: number, { server }) => readJob(server, id),
  { logAs: "Error fetching service jobs", watches },
);

/** At least the jobs that were ordered in the period. */
export const periodJobs = querySlice(
  "jobOrderReport",
  "jobOrderReport/fetch",
  (bounds: PeriodBounds, { server }) => {
    // When there are no bounded days, both dates are undefined and the request names no period.
    const days = boundedDays(bounds);
    return fetchJobs(server, { light: 1, start_date: days?.firstDay, end_date: days?.lastDay });
  },
  {
    logAs: "Error while fetching Job Order Report",
    failure: "Error while fetching Job Order Report. Please try again later.",
    watches,
  },
);

export const addJob = asyncAction(
  "serviceJobs/add",
  (payload: JobPayload, { server }) => server.create("/service-jobs", payload),
  { logAs: "Error adding service job" },
);

export const editJob = asyncAction(
  "serviceJobs/edit",
  async ({ id, changes }: { id: number; changes: Partial<JobPayload> }, { server }) => {
    // Read at the moment of saving, so fields that the form did not change come from the job as
    // the server has it now, not as it was when the form opened.
    const job = await readJob(server, id);
    // Passing `job` keeps its status, reference number and `internal_status` in the body. The
    // changes are spread last and win: if only `assigned_to` was edited, the other fields are
    // rebuilt from the stored job.
    const stored = toJobPayload(jobValues(job), job);
    await server.put(`/service-jobs/${id}`, { ...stored, ...withWholeAttributes(changes, stored) });
  },
  { logAs: "Error editing service job" },
);

export const setDeliveryDate = asyncAction(
  "serviceJobs/setDeliveryDate",
  ({ id, actual_delivery_date }: { id: number; actual_delivery_date: string }, { server }) =>
    server.put(`/service-jobs/${id}`, { actual_delivery_date }),
  { logAs: "Error editing service job" },
);

export const deleteJob = asyncAction(
  "serviceJobs/delete",
  (id: number, { server }) => server.delete(`/service-jobs/${id}`),
  { logAs: "Error deleting service job" },
);

/**
 * The user's id is taken from the session at the time of the call, so callers give only the job
 * and its new status.
 */
export const changeServiceStatus = asyncAction(
  "serviceJobs/changeServiceStatus",
  (change: { id: number; status: JobStatus }, { server, getState }) =>
    server.post("/service-jobs/status", { ...change, user_id: selectUserId(getState()) }),
);

export const generateInvoice = asyncAction(
  "serviceInvoice/generate",
  (jobId: number, { server }) => server.post(`/service-jobs/generate-invoice/${jobId}`),
  { logAs: "Failed to generate invoice" },
);

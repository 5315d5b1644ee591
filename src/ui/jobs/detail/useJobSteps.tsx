/*
 * Runs the steps that change a job: a new status, its invoice, its deletion. `step` wraps each of
 * them, checking `jobRefusal` before the work and sharing one `busy` state. Where an invoice is to
 * be made, unsaved work is asked about first, then the stored job and consumables are fetched for
 * `confirmInvoice`, and only then is anything written. A no to a question ends the step quietly.
 */
import { useState } from "react";
import { type JobAction, type JobStatus, jobRefusal, jobStatusRule } from "#shared/jobs.ts";
import type { LightJob } from "#shared/records/index.ts";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { askToLeave, windowGuards } from "#ui/core/routing/unsavedWork.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { changeServiceStatus, deleteJob, generateInvoice, setDeliveryDate, shownJob } from "../store.ts";
import { ConfirmDeliveryModal } from "./ConfirmDeliveryModal.tsx";
import { confirmInvoice } from "./confirmInvoice.tsx";
import { serviceConsumables } from "./store.ts";

interface Listeners {
  /** Reads the job again. That is done after a refusal too, which may come of a change made elsewhere. */
  reload(): Promise<unknown>;
  /**
   * Called in place of `reload` after a deletion, as there is no job left to read.
   */
  onDeleted(): void;
}

/** The invoice holds only the consumables that have been saved. */
function asksForTypedWork(): Promise<boolean> {
  requireTakenTexts();
  return askToLeave(windowGuards);
}

/** The steps of a job's life. One runs at a time, until the job has been read again; what stops it is shown as a toast. */
export function useJobSteps(job: LightJob, { reload, onDeleted }: Listeners) {
  const dispatch = useAppDispatch();
  const { busy, run } = useBusy();
  const [isGenerating, setGenerating] = useState(false);
  const { id } = job;

  // The refusal is thrown inside `run`, so it is reported in the same way as a failure of the work
  // itself.
  const step = (action: JobAction, work: () => Promise<void>) =>
    run(() => {
      const refusal = jobRefusal(job, action);
      if (refusal) throw new Error(refusal);
      return work();
    });

  /** Whether the user means to have the job's invoice made. */
  async function mayInvoice(usual?: { message: string }) {
    // Fetched anew because the questions depend on what is stored, and `job` may be only the light
    // row. If either fetch fails, `unwrap` throws and no invoice is made.
    const consumables = await dispatch(serviceConsumables.fetch(id)).unwrap();
    return confirmInvoice(await dispatch(shownJob.fetch(id)).unwrap(), consumables, usual);
  }

  async function changeStatus(status: JobStatus) {
    const { makesInvoice } = jobStatusRule(status);
    if (makesInvoice && !(await asksForTypedWork())) return;
    // Completing a job without an invoice always asks, with this text. For another status that
    // makes an invoice, `usual` stays undefined and `confirmInvoice` asks only if it finds a
    // doubt.
    const isCompleted = status === "completed" && !job.voucher_id;
    const usual = isCompleted ? { message: "Are you sure? This action will generate the invoice." } : undefined;
    if (makesInvoice && !job.voucher_id && !(await mayInvoice(usual))) return;
    if (status === "delivered") {
      const actual_delivery_date = await openDialog<string>((close) => (
        <ConfirmDeliveryModal makesInvoice={!job.voucher_id} onClose={close} />
      ));
      if (!actual_delivery_date) return;
      // The date is stored before the status, so if it fails, the status is not changed.
      await dispatch(setDeliveryDate({ id, actual_delivery_date })).unwrap();
    }
    // `finally` reads the job again after success and failure alike, and a failure still rejects
    // afterwards, past the notice.
    await dispatch(changeServiceStatus({ id, status })).unwrap().finally(reload);
    notify.success(isCompleted ? "Invoice generated successfully" : "Status updated successfully");
  }

  async function generate() {
    if (!(await asksForTypedWork())) return;
    // A job in progress is always asked about; in other statuses the question comes only with a
    // doubt.
    const isEarly = job.status === "in_progress";
    if (!(await mayInvoice(isEarly ? { message: "Are you sure want to generate invoice?" } : undefined))) return;
    // Set after the questions, so the button shows "Generating..." only during the request and the
    // read that follows.
    setGenerating(true);
    await dispatch(generateInvoice(id))
      .unwrap()
      .finally(reload)
      .finally(() => setGenerating(false));
  }

  async function remove() {
    if (!(await confirmDelete())) return;
    await dispatch(deleteJob(id)).unwrap();
    notify.success("Service job deleted successfully");
    onDeleted();
  }

  return {
    busy,
    isGenerating,
    changeStatus: (status: JobStatus) => step("changeStatus", () => changeStatus(status)),
    generate: () => step("invoice", generate),
    remove: () => step("delete", remove),
  };
}

export type JobSteps = ReturnType<typeof useJobSteps>;

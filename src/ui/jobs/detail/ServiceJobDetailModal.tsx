/*
 * Shows one service job in a dialog, with the steps that can be taken on it. The list row fills
 * the title, summary and buttons until `shownJob` has read the full job; the details tab waits for
 * that read. The work of the steps lies in `useJobSteps`, which calls back here so that the job
 * and its notes are read again and the caller hears of the change. One `steps` object goes to the
 * invoice button and the summary, so both see the same running step.
 */
import { ActionIcon, Button, Menu } from "@mantine/core";
import { IconDotsVertical, IconFileInvoice, IconPencil, IconTrash } from "@tabler/icons-react";
import { use } from "react";
import { jobRefusal } from "#shared/jobs.ts";
import type { LightJob, ServiceJob } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { RecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Loaded, ReadFailure } from "#ui/core/kit/states.tsx";
import { askToLeave, DialogGuards } from "#ui/core/routing/unsavedWork.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { useOpenInvoice } from "../invoices/useOpenInvoice.ts";
import { shownJob } from "../store.ts";
import { ServiceConsumablesPanel } from "./ServiceConsumablesPanel.tsx";
import { ServiceInvoiceSummary } from "./ServiceInvoiceSummary.tsx";
import { ServiceJobTimeline } from "./ServiceJobTimeline.tsx";
import { ServiceNotesPanel } from "./ServiceNotesPanel.tsx";
import { ServicePhotosPanel } from "./ServicePhotosPanel.tsx";
import { serviceNotes } from "./store.ts";
import { type JobSteps, useJobSteps } from "./useJobSteps.tsx";

function InvoiceButton({ job, steps }: { job: LightJob; steps: JobSteps }) {
  const openInvoice = useOpenInvoice();
  const { voucher_id: id } = job;
  // An invoice id on the job decides the button: with `voucher_id` 12 it opens voucher 12, without
  // one it offers to generate an invoice.
  if (id) return <ToolButton label="View Invoice" icon={IconFileInvoice} primary onClick={() => openInvoice(id)} />;
  const refusal = jobRefusal(job, "invoice");
  // A refused button only looks disabled. A click still reaches `steps.generate`, which checks the
  // rule again and throws the reason, so the user is told why.
  return (
    <Button
      leftSection={<IconFileInvoice size={16} />}
      disabled={steps.busy}
      title={refusal && translate(refusal)}
      style={refusal ? { opacity: 0.6, cursor: "not-allowed" } : undefined}
      onClick={steps.generate}
    >
      {translate(steps.isGenerating ? "Generating..." : "Generate Invoice")}
    </Button>
  );
}

function EditButton({ disabled, onEdit }: { disabled: boolean; onEdit(): Promise<void> }) {
  // `use` reads the context where this button is rendered, among the dialog's actions. Called in
  // the modal itself, it would miss a provider set up inside the dialog.
  const guards = use(DialogGuards);
  const edit = async () => (await askToLeave(guards)) && onEdit();
  return <ToolButton label="Edit" icon={IconPencil} disabled={disabled} onClick={edit} />;
}

function MoreMenu({ disabled, onDelete }: { disabled: boolean; onDelete(): void }) {
  return (
    <Menu position="bottom-end">
      <Menu.Target>
        <ActionIcon variant="default" size="input-sm" aria-label={translate("More")} disabled={disabled}>
          <IconDotsVertical size={16} />
        </ActionIcon>
      </Menu.Target>
      <Menu.Dropdown>
        <Menu.Item color="red" leftSection={<IconTrash size={16} />} onClick={onDelete}>
          {translate("Delete")}
        </Menu.Item>
      </Menu.Dropdown>
    </Menu>
  );
}

interface ServiceJobDetailModalProps {
  /** Stands for the job until that has been read. */
  row: LightJob;
  /**
   * Called after the job has been read again and after a deletion. Its result is not awaited.
   */
  onChanged(): unknown;
  onEdit(job: ServiceJob): void;
  onClose(): void;
}

export function ServiceJobDetailModal({ row, onChanged, onEdit, onClose }: ServiceJobDetailModalProps) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const query = useQuery(shownJob, row.id);
  const job = query.data ?? row;

  const steps = useJobSteps(job, {
    async reload() {
      // Both reads end before the caller is told. If either promise rejects, `onChanged` is not
      // called.
      await Promise.all([query.refresh(), dispatch(serviceNotes.fetch(row.id))]);
      onChanged();
    },
    onDeleted() {
      // The job is gone, so nothing is read again: the dialog closes first, then the caller is
      // told.
      onClose();
      onChanged();
    },
  });
  // Edit and delete share this lock, which goes by the "edit" rule. `steps.remove` checks the
  // "delete" rule as well.
  const isLocked = steps.busy || Boolean(jobRefusal(job, "edit"));

  // Editing fetches the job at the click, because `job` may still be the light row or be out of
  // date. If the fetch fails, `unwrap` throws and `onEdit` is not called.
  const actions = (
    <>
      <InvoiceButton job={job} steps={steps} />
      <EditButton disabled={isLocked} onEdit={async () => onEdit(await dispatch(shownJob.fetch(row.id)).unwrap())} />
      {!isStaff && <MoreMenu disabled={isLocked} onDelete={steps.remove} />}
    </>
  );
  // The timeline needs a full `ServiceJob`, so it gets what was read and not `job`.
  const details = <Loaded query={query}>{(read) => <ServiceJobTimeline job={read} />}</Loaded>;
  return (
    <RecordDialog
      title={`${translate("Service Job Details")} - # ${job.reference_number}`}
      actions={actions}
      summary={
        <>
          <ReadFailure error={query.data && query.error} />
          <ServiceInvoiceSummary job={job} steps={steps} />
        </>
      }
      tabs={[
        { key: "details", title: "Details", component: details },
        { key: "notes", title: "Notes", component: <ServiceNotesPanel jobId={job.id} />, keepMounted: true },
        { key: "photos", title: "Photos", component: <ServicePhotosPanel jobId={job.id} />, keepMounted: true },
        {
          key: "consumables",
          title: "Consumables",
          component: <ServiceConsumablesPanel job={job} />,
          keepMounted: true,
        },
      ]}
      onClose={onClose}
    />
  );
}

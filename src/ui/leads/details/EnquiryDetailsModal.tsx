/*
 * Opens a lead in a dialog with its details, notes and actions. Callers give only an id, so a
 * light row from a list is enough; the whole lead is read through `shownLead`, and its notes
 * through a query of their own. A failed read shows a dialog with a retry instead of the details.
 * Adding, editing and deleting notes are dispatched as actions from the notes panel.
 */
import { Paper, SimpleGrid, Stack, Text, Title } from "@mantine/core";
import type { LeadGraph } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { HeadedDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Detail } from "#ui/core/kit/figures/Detail.tsx";
import { FailedState } from "#ui/core/kit/states.tsx";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { NotesPanel } from "#ui/parties/index.ts";
import { followUpDay } from "../followUps.ts";
import { LeadStatusTag } from "../LeadStatusTag.tsx";
import { addLeadNote, deleteLeadNote, leadNotes, shownLead, updateLeadNote } from "../store.ts";
import { LeadActions } from "./LeadActions.tsx";

function LeadDetails({ lead }: { lead: LeadGraph }) {
  const dispatch = useAppDispatch();
  const notes = useQuery(leadNotes, lead.id);
  // The text in the lead's own `notes` is shown above the panel and cannot be edited there. While
  // it exists, the panel gets no "No notes yet!" message, which would contradict it. Each note
  // action is unwrapped, so the panel receives a failure as a rejected promise.
  return (
    <Stack gap="sm" h="min(520px, 72dvh)">
      <Paper withBorder p="sm">
        <SimpleGrid cols={3}>
          <Detail label="Product">{lead.product?.name}</Detail>
          <Detail label="Phone Number">{lead.mobile}</Detail>
          <Detail label="Follow-up date">{formatDate(followUpDay(lead))}</Detail>
        </SimpleGrid>
      </Paper>
      <Title order={3} fz="md">
        {translate("Notes")}
      </Title>
      {lead.notes && (
        <Paper bg="yellow.0" p="sm" mah={120} flex="none" style={{ overflowY: "auto" }}>
          <Text style={{ whiteSpace: "pre-wrap", overflowWrap: "anywhere" }}>{lead.notes}</Text>
        </Paper>
      )}
      <NotesPanel
        query={notes}
        textOf={(note) => note.notes}
        dateOf={formatDate}
        empty={lead.notes ? undefined : "No notes yet!"}
        newestFirst
        takesFocus
        onAdd={(text) => dispatch(addLeadNote({ enquiry_id: lead.id, notes: text })).unwrap()}
        onEdit={(id, text) => dispatch(updateLeadNote({ id, notes: text })).unwrap()}
        onDelete={(id) => dispatch(deleteLeadNote(id)).unwrap()}
      />
    </Stack>
  );
}

function EnquiryDetailsModal({ id, onClose }: { id: number; onClose(): void }) {
  const { data: lead, error, refresh } = useQuery(shownLead, id);
  // Tested before the lead, so an error takes the place of the details even when a lead is at
  // hand.
  if (error) {
    return (
      <Dialog title="Leads" onClose={onClose}>
        <FailedState message={error} onRetry={refresh} />
      </Dialog>
    );
  }
  // Nothing is drawn until the lead is there, since the title, the badge and the actions all need
  // it.
  if (!lead) return null;
  // `onDone` is this dialog's own `onClose`, so an action that finishes with the lead closes its
  // details.
  const actions = <LeadActions lead={lead} onDone={onClose} />;
  return (
    <HeadedDialog
      title={lead.name}
      badge={<LeadStatusTag lead={lead} />}
      actions={actions}
      size={640}
      onClose={onClose}
    >
      <LeadDetails lead={lead} />
    </HeadedDialog>
  );
}

export const openLead = ({ id }: { id: number }) =>
  openDialog((close) => <EnquiryDetailsModal id={id} onClose={close} />);

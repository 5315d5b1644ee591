/*
 * Binds the notes panel to the notes of one party, read by a query and written by dispatched
 * actions. The writes are unwrapped because a dispatch alone resolves even when its action failed,
 * and the panel would then report a success.
 */
import { formatDate } from "#shared/time/dates.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { NotesPanel } from "./NotesPanel.tsx";
import { addPartyNote, deletePartyNote, partyNotes, updatePartyNote } from "./store.ts";

export function PartyNotes({ partyId }: { partyId: number }) {
  const dispatch = useAppDispatch();
  return (
    <NotesPanel
      query={useQuery(partyNotes, partyId)}
      textOf={({ notes }) => notes}
      dateOf={(day) => formatDate(day, "MMM D, YYYY")}
      empty="No Records Found."
      sendsOnEnter
      onAdd={(notes) => dispatch(addPartyNote({ party_id: partyId, notes })).unwrap()}
      onEdit={(noteId, notes) => dispatch(updatePartyNote({ noteId, notes })).unwrap()}
      onDelete={(id) => dispatch(deletePartyNote(id)).unwrap()}
    />
  );
}

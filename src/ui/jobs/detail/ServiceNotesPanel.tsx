/*
 * Joins the general notes panel to the notes of one job, reading them through `serviceNotes` and
 * sending the writes through the store, which reads the list again.
 */
import { formatDate } from "#shared/time/dates.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { NotesPanel } from "#ui/parties/index.ts";
import { addNote, deleteNote, editNote, serviceNotes } from "./store.ts";

export function ServiceNotesPanel({ jobId }: { jobId: number }) {
  const dispatch = useAppDispatch();
  const query = useQuery(serviceNotes, jobId);
  // `unwrap` makes a failed write reject, so the panel can tell it from a saved one.
  return (
    <NotesPanel
      query={query}
      textOf={({ note }) => note}
      dateOf={formatDate}
      empty="No notes yet!"
      newestFirst
      onAdd={(note) => dispatch(addNote({ jobId, note })).unwrap()}
      onEdit={(id, note) => dispatch(editNote({ jobId, id, note })).unwrap()}
      onDelete={(id) => dispatch(deleteNote({ jobId, id })).unwrap()}
    />
  );
}

import { useRef, useState } from "react";
import type { EntryType } from "#shared/records/staff.ts";
import { without } from "#ui/core/kit/fields/edits.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { updateNotes } from "./store.ts";

/** The notes of one entry of a session while they are being edited. */
interface NotesDraft {
  sessionId: number;
  type: EntryType;
  notes: string;
  isChanged?: boolean;
}

/** Holds the notes that are being edited. Without the server the log is hidden, and they come back with it. */
export function useEditedNotes(onSaved: () => Promise<unknown>) {
  const dispatch = useAppDispatch();
  const [draft, setDraft] = useState<NotesDraft>();
  const saving = useRef<NotesDraft>(undefined);
  const mayLeaveNotes = useNavigationGuard(() => Boolean(draft?.isChanged) && draft !== saving.current);

  return {
    draft,
    /** Takes what is typed, or ends the editing. */
    change: setDraft,
    /** Turns to other notes, another day or another person, unless the user goes on with these notes. */
    async leave(turn: () => void) {
      if (!(await mayLeaveNotes())) return;
      setDraft(undefined);
      turn();
    },
    async save() {
      if (!draft) return;
      const { sessionId: attendance_id, type, notes } = draft;
      saving.current = draft;
      try {
        await dispatch(updateNotes({ attendance_id, type, notes })).unwrap();
        await onSaved();
        setDraft(without(draft));
      } finally {
        saving.current = undefined;
      }
    },
  };
}

export type EditedNotes = ReturnType<typeof useEditedNotes>;

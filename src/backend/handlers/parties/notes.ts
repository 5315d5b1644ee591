/*
 * Serves the notes kept on a party: reading, adding, changing and deleting them. The operations
 * take their schema, failure text and log label from one shared frame and add only their own run.
 * Reading goes straight to the database, while the three that change something work inside a write
 * transaction and leave the row itself to the shared record and note helpers.
 */
import Joi from "joi";
import type { PartyNoteRow } from "#shared/records/index.ts";
import { deleteRecord } from "../../db/records.ts";
import { addNote, editNote, noteStamp } from "../frame/notes.ts";
import { valueOperation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";

/** Any failure is logged under the operation's name and fails the request with its own reason. */
function noteFrame(name: string, fields: Joi.PartialSchemaMap) {
  // Fields without a rule pass through, which run relies on: created_by, updated_by and
  // terminal_number reach it unchecked.
  return {
    schema: Joi.object(fields).unknown().required(),
    failure: (reason: string) => reason,
    logAs: `${name} error:`,
  };
}

/**
 * Joi refuses an empty string unless it is allowed, so a note may be blank but its key must be
 * there.
 */
const noteText = Joi.string().allow("").required();

const answer = <Data>(data: Data) => ({ success: true, data }) as const;

export const getPartyNotes = valueOperation({
  ...noteFrame("get-party-notes", { party_id: idSchema }),
  run: async ({ party_id }: { party_id: number }, { db }) =>
    answer(await db<PartyNoteRow>("party_notes").where({ party_id, queued_for_delete: 0 }).orderBy("id")),
});

interface NewNote {
  party_id: number;
  notes: string;
  created_by: number;
  terminal_number?: string | null;
}

export const addPartyNote = valueOperation({
  ...noteFrame("add-party-note", { party_id: idSchema, notes: noteText }),
  run: ({ party_id, notes, created_by, terminal_number }: NewNote, { write }) =>
    write(async (tx) => {
      // Looked up in the transaction that also inserts the note. A missing party is answered as a
      // result, not thrown.
      if (!(await tx.db("party").where("id", party_id).first("id"))) {
        return { success: false, message: "Party not found locally" } as const;
      }
      const note = { party_id, notes, terminal_number, created_by, updated_by: created_by };
      return answer(await addNote(tx, "party_notes", note));
    }),
});

export const updatePartyNote = valueOperation({
  ...noteFrame("update-party-note", { noteId: idSchema, notes: noteText }),
  // The syncstamp stands after the spread, so a fresh one wins over any that the request carries.
  run: ({ noteId, ...note }: { noteId: number; notes: string; updated_by: number }, { write }) =>
    write(async (tx) => answer(await editNote(tx, "party_notes", noteId, { ...note, syncstamp: noteStamp() }))),
});

export const deletePartyNote = valueOperation({
  ...noteFrame("delete-party-note", { noteId: idSchema }),
  async run({ noteId }: { noteId: number }, { write }) {
    const found = await write((tx) => deleteRecord(tx, "party_notes", noteId));
    return found ? ({ success: true } as const) : ({ success: false, message: "Note not found" } as const);
  },
});

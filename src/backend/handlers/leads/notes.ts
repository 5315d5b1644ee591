/*
 * Adds, changes, lists and deletes the notes of a lead. Arguments are validated before `run`,
 * changes go through `write`, and the shared note and record helpers receive the table name
 * "enquiry_notes". A note or lead marked `queued_for_delete` is treated as gone by the queries
 * here.
 */
import Joi from "joi";
import type { EnquiryNoteRow } from "#shared/records/index.ts";
import { deleteRecord } from "../../db/records.ts";
import { addNote, editNote } from "../frame/notes.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema, namingAnId } from "../frame/queries/arguments.ts";

/** An argument with these fields, and the words in which any other is refused. */
function needing(fields: Joi.PartialSchemaMap, refusal: string) {
  // Extra fields are let through, so each `run` must pick the ones it stores. A missing argument
  // is refused with the same words as a bad one.
  return { schema: Joi.object(fields).unknown().required(), invalid: () => new Refusal(refusal) };
}

interface NewNote {
  enquiry_id: number;
  notes: string;
  created_by?: number | null;
  terminal_number?: string | null;
}

export const addEnquiryNote = operation<NewNote, EnquiryNoteRow>({
  ...needing({ enquiry_id: idSchema, notes: Joi.string().required() }, "Invalid note data provided"),
  success: "Successfully added enquiry note",
  failure: "Error adding enquiry note",
  run: ({ enquiry_id, notes, created_by, terminal_number }, { write }) =>
    write(async (tx) => {
      // Looked up in the same `write` as the insert. A lead waiting to be deleted counts as not
      // found and gets no new notes.
      const lead = await tx.db("enquiry").where({ id: enquiry_id, queued_for_delete: 0 }).first("id");
      if (!lead) throw new Error("Enquiry not found");
      // `||` replaces a missing, null or zero `created_by` with 1.
      return addNote(tx, "enquiry_notes", { enquiry_id, notes, terminal_number, created_by: created_by || 1 });
    }),
});

type NoteChange = Partial<Pick<EnquiryNoteRow, "notes" | "updated_by">>;

export const updateEnquiryNote = operation<{ id: number; data: NoteChange }, EnquiryNoteRow>({
  ...needing(
    { id: idSchema, data: Joi.object({ notes: Joi.string() }).unknown().required() },
    "Note ID or data missing",
  ),
  success: "Successfully updated enquiry note",
  failure: "Error while updating enquiry note",
  // Only these two fields are handed on, although the schema accepts others inside `data`.
  run: ({ id, data: { notes, updated_by } }, { write }) =>
    write((tx) => editNote(tx, "enquiry_notes", id, { notes, updated_by })),
});

export const getEnquiryNotes = operation<{ enquiry_id: number }, EnquiryNoteRow[]>({
  ...needing({ enquiry_id: idSchema }, "No enquiry ID provided"),
  success: "Fetched enquiry notes",
  failure: "Error while fetching enquiry notes",
  // The id settles the order of notes with the same `created_at`, the higher one first.
  run: ({ enquiry_id }, { db }) =>
    db("enquiry_notes").where({ enquiry_id, queued_for_delete: 0 }).orderByRaw("created_at desc, id desc"),
});

export const deleteEnquiryNote = operation<{ id: number }>({
  schema: namingAnId,
  success: "Successfully saved to db",
  failure: "Error while deleting enquiry note!",
  async run({ id }, { write }) {
    // A falsy result means that nothing was deleted, which is reported as an error and not as
    // success.
    if (!(await write((tx) => deleteRecord(tx, "enquiry_notes", id)))) throw new Error("Note not found");
    return undefined;
  },
});

import Joi from "joi";
import type { Knex } from "knex";
import { nowTimestamp } from "#shared/dates.ts";
import type { PartyNoteRow } from "#shared/records/index.ts";
import { addRecord, deleteRecord, editRecord } from "../../db/records.ts";
import { valueOperation } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";

/** Any failure is logged under the operation's name and fails the request with its own reason. */
function noteFrame(name: string, fields: Joi.PartialSchemaMap) {
  return {
    schema: Joi.object(fields).unknown().required(),
    failure: (reason: string) => reason,
    logAs: `${name} error:`,
  };
}

const noteText = Joi.string().allow("").required();

const changeStamps = () => ({ updated_at: nowTimestamp(), syncstamp: Date.now() * 1000 });

async function storedNote(db: Knex, id: number) {
  const data: PartyNoteRow = await db("party_notes").where({ id }).first();
  return { success: true, data } as const;
}

export const getPartyNotes = valueOperation({
  ...noteFrame("get-party-notes", { party_id: idSchema }),
  async run({ party_id }: { party_id: number }, { db }) {
    const data = await db<PartyNoteRow>("party_notes").where({ party_id, queued_for_delete: 0 }).orderBy("id");
    return { success: true, data } as const;
  },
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
      if (!(await tx.db("party").where("id", party_id).first("id"))) {
        return { success: false, message: "Party not found locally" } as const;
      }
      const stamps = changeStamps();
      const id = await addRecord(tx, "party_notes", {
        party_id,
        notes,
        created_by,
        updated_by: created_by,
        created_at: stamps.updated_at,
        terminal_number: terminal_number || "101",
        ...stamps,
      });
      return storedNote(tx.db, id);
    }),
});

export const updatePartyNote = valueOperation({
  ...noteFrame("update-party-note", { noteId: idSchema, notes: noteText }),
  run: ({ noteId, ...note }: { noteId: number; notes: string; updated_by: number }, { write }) =>
    write(async (tx) => {
      const changes = { ...note, ...changeStamps() };
      const found = await editRecord(tx, "party_notes", noteId, changes, [
        "notes",
        "updated_by",
        "updated_at",
        "syncstamp",
      ]);
      if (!found) throw new Error("Note not found");
      return storedNote(tx.db, noteId);
    }),
});

export const deletePartyNote = valueOperation({
  ...noteFrame("delete-party-note", { noteId: idSchema }),
  async run({ noteId }: { noteId: number }, { write }) {
    const found = await write((tx) => deleteRecord(tx, "party_notes", noteId));
    return found ? ({ success: true } as const) : ({ success: false, message: "Note not found" } as const);
  },
});

/** How a party's and a lead's notes are stored. What their operations check and answer is each one's own. */

import type { EnquiryNoteRow, PartyNoteRow } from "#shared/records/index.ts";
import { nowTimestamp } from "#shared/time/dates.ts";
import { addRecord, editRecord } from "../../db/records.ts";
import type { Transaction } from "../../db/transaction.ts";

interface Notes {
  party_notes: PartyNoteRow;
  enquiry_notes: EnquiryNoteRow;
}

/** The `syncstamp` of a note until the server has given it one. It counts microseconds. */
export const noteStamp = () => Date.now() * 1000;

export async function addNote<Table extends keyof Notes>(
  tx: Transaction,
  table: Table,
  note: Partial<Notes[Table]>,
): Promise<Notes[Table]> {
  const now = nowTimestamp();
  const stamps = { created_at: now, updated_at: now, syncstamp: noteStamp() };
  const id = await addRecord(tx, table, { ...note, ...stamps, terminal_number: note.terminal_number || "101" });
  return tx.db(table).where({ id }).first();
}

export async function editNote<Table extends keyof Notes>(
  tx: Transaction,
  table: Table,
  id: number,
  change: Partial<Pick<Notes[Table], "notes" | "updated_by" | "syncstamp">>,
): Promise<Notes[Table]> {
  const fields = { ...change, updated_at: nowTimestamp() };
  const found = await editRecord(tx, table, id, fields, ["notes", "updated_by", "updated_at", "syncstamp"]);
  if (!found) throw new Error("Note not found");
  return tx.db(table).where({ id }).first();
}

/*
 * Defines the queries and writes behind the history views of a party. Queries unpack the answer,
 * so that components get plain lists, and the edit log is merged before it is stored. Note writes
 * go through one helper that adds the user's id and turns a failure into an error. They announce
 * `party_notes`, the same name that the notes query watches, which ties a write to the list on
 * screen.
 */
import { toNumber } from "#shared/values/money.ts";
import { api } from "#ui/core/bridge.ts";
import type { EditHistoryEntry } from "#ui/core/kit/history/changes.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { editsByMinute } from "./partyEdits.ts";

/**
 * An answer without data counts as no edits. The merge happens during the fetch, so what
 * components read is already one entry per person and minute.
 */
export const partyEditHistory = querySlice(
  "partyEditHistory",
  "editHistory/fetchitemReport",
  async (partyId: number, { server }) =>
    editsByMinute(
      (await server.get<{ data?: EditHistoryEntry[] }>(`parties/edit-party-history/${partyId}`)).data ?? [],
    ),
  { logAs: "Error while fetching Item Report", failure: "unable to get party history", watches: ["party"] },
);

export interface SharedMessage {
  id: number;
  message: string;
  file_url?: string | null;
  created_at: string;
}

/**
 * The phone becomes part of the path, so it is encoded: a slash or a question mark in it would
 * otherwise change the address. It watches no table, so no write announced in the store is tied to
 * it.
 */
export const messageHistory = querySlice(
  "messageHistory",
  "messageHistory/fetchMessage",
  async (phone: string, { server }) =>
    (await server.get<{ data?: SharedMessage[] }>(`party-whatsapp-share-logs/${encodeURIComponent(phone)}`)).data ?? [],
  { logAs: "Error while fetching Message History", failure: "unable to get party message history", watches: [] },
);

export const partyNotes = querySlice(
  "partyNotes",
  "partyNotes/fetch",
  async (party_id: number) => (await api.getPartyNotes({ party_id })).data,
  { failure: "Unable to fetch party notes.", watches: ["party_notes"] },
);

/** A write of a note in the name of the signed-in user. Any failure reads the same to them. */
function noteAction<Arg>(
  type: string,
  { failure }: { failure: string },
  send: (arg: Arg, userId: number) => Promise<{ success: boolean }>,
) {
  return asyncAction(
    type,
    async (arg: Arg, { getState }) => {
      // A rejected call becomes null, and so ends in the same error as an answer with `success:
      // false`. The cause is not passed on.
      const answer = await send(arg, toNumber(selectUserId(getState()))).catch(() => null);
      if (!answer?.success) throw new Error(failure);
    },
    { changes: ["party_notes"] },
  );
}

/**
 * Callers give the party and the text only. The helper hands over the user's id as the second
 * argument, so no component has to know it.
 */
export const addPartyNote = noteAction(
  "partyNotes/add",
  { failure: "Error adding party note." },
  (note: { party_id: number; notes: string }, created_by) => api.addPartyNote({ ...note, created_by }),
);

export const updatePartyNote = noteAction(
  "partyNotes/update",
  { failure: "Error updating party note." },
  (note: { noteId: number; notes: string }, updated_by) => api.updatePartyNote({ ...note, updated_by }),
);

/**
 * Whatever the call answers counts as a success; only a rejection fails. The user's id is not
 * needed here and is left out.
 */
export const deletePartyNote = noteAction(
  "partyNotes/delete",
  { failure: "Error deleting party note." },
  (noteId: number) =>
    // A note that is not found is gone all the same.
    api.deletePartyNote({ noteId }).then(() => ({ success: true })),
);

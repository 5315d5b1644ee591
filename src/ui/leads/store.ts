/*
 * Holds the reads and writes of leads and of their notes. Queries name the record kinds that they
 * watch and actions the kinds that they change, so the two sides have to agree for a screen to
 * follow a write. Creating and editing add the user's id from the session state. Converting a lead
 * goes another way: it posts to the server and then notifies the sync. Notes are sorted by day
 * alone, and as the sort is stable, those of one day keep the order in which the api gave them.
 */
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { errorMessage, serverAwayMessage } from "#shared/errors.ts";
import type { LeadFields, LeadGraph } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { api, bridge, dataOf, savedData } from "#ui/core/bridge.ts";
import { requireOnline } from "#ui/core/server/online.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const changes = ["enquiry"] as const;
/**
 * Wider than what a lead action changes: a light lead also carries a product_name, and no action
 * here writes products.
 */
const watches = ["enquiry", "catalog_product", "subscription_product"] as const;
const failure = "Unable to retrieve enquiry. Please try again later.";

/** Every lead as a light row, newest first. */
export const leadList = querySlice(
  "enquiry",
  "enquiry/fetch",
  async () => unpackRows(await dataOf(api.getEnquiryRows())),
  { logAs: "Error while fetching enquiry(s) (local)", failure, watches, cached: true },
);

/**
 * One lead in full, read by its id, where the list above has only light rows. It watches the same
 * kinds as the list.
 */
export const shownLead = querySlice(
  "shownEnquiry",
  "enquiry/fetchById",
  async (id: number) => (await dataOf(api.getEnquiry({ id }))) as LeadGraph,
  { logAs: "Error while fetching enquiry by ID (local)", watches },
);

/**
 * The type keeps callers from passing a status. Each new lead gets 1, and as it stands after the
 * spread, it would win over a stray one.
 */
export const createLead = asyncAction(
  "createEnquiry/create",
  (fields: Omit<LeadFields, "status">, { getState }) =>
    savedData(
      api.createEnquiry({ ...fields, status: 1, created_by: selectUserId(getState()) }),
      "Error while adding enquiry. Please try again later.",
    ),
  { logAs: "Error while creating Enquiry", changes },
);

/** A field that is left out keeps its value. */
export const editLead = asyncAction(
  "createEnquiry/edit",
  ({ id, fields }: { id: number; fields: Partial<LeadFields> }, { getState }) =>
    savedData(
      api.editEnquiry({ id, enquiry: { ...fields, updated_by: selectUserId(getState()) } }),
      "Unable to update enquiry. Please try again later.",
    ),
  { logAs: "Error while updating enquiry", changes },
);

export const deleteLead = asyncAction(
  "enquiry/delete",
  (id: number) => savedData(api.deleteEnquiry(id), "Unable to delete lead"),
  { logAs: "Error while deleting enquiry (local)", changes },
);

/** The server makes the party and marks the lead. Both arrive here with the next pull. */
export const convertLead = asyncAction(
  "convertToParty/convertToParty",
  async ({ id, name, mobile }: LeadGraph, { server, getState }) => {
    // The conversion is done by the server, so the connection is checked before the data are put
    // together and sent.
    await requireOnline();
    const { place_of_supply } = selectSettings(getState());
    const data = { id, name, mobile, created_by: selectUserId(getState()), place_of_supply };
    await server.post("enquiry/convert-party", data).catch((error) => {
      // A lost connection gets the message for a server that is away. Any other error goes on
      // unchanged.
      throw errorMessage(error) === "Network Error" ? new Error(serverAwayMessage) : error;
    });
    // Reached only after a successful post. The action declares no changes, since it writes no
    // local record itself.
    bridge.sync.notifyLifecycleActive("foreground");
  },
  { logAs: "Error while converting enquiry to party" },
);

/**
 * Serves as the watched kinds of the notes query and as the changed kinds of the three note
 * actions, so a note's write does not name the lead lists.
 */
const noteChanges = ["enquiry_notes"] as const;

/** The oldest day first, and within a day the newest note: the conversation read from its end. */
export const leadNotes = querySlice(
  "enquiryNotes",
  "enquiryNotes/getNotes",
  async (enquiry_id: number) =>
    (await dataOf(api.getEnquiryNotes({ enquiry_id }))).toSorted((a, b) =>
      localDay(a.created_at).localeCompare(localDay(b.created_at)),
    ),
  {
    logAs: "Error while getting enquiry notes (local)",
    failure: "Unable to fetch enquiry notes. Please try again later.",
    watches: noteChanges,
  },
);

export const addLeadNote = asyncAction(
  "enquiryNotes/addNote",
  (note: { enquiry_id: number; notes: string }, { getState }) =>
    savedData(
      api.addEnquiryNote({ ...note, created_by: selectUserId(getState()) }),
      "Unable to add enquiry note. Please try again later.",
    ),
  { logAs: "Error while adding enquiry note (local)", changes: noteChanges },
);

/**
 * Sends only the text and the editor's id, so a note cannot be moved to another lead from here.
 */
export const updateLeadNote = asyncAction(
  "enquiryNotes/updateNote",
  ({ id, notes }: { id: number; notes: string }, { getState }) =>
    savedData(
      api.updateEnquiryNote({ id, data: { notes, updated_by: selectUserId(getState()) } }),
      "Unable to update enquiry note. Please try again later.",
    ),
  { logAs: "Error while updating enquiry note (local)", changes: noteChanges },
);

export const deleteLeadNote = asyncAction(
  "enquiryNotes/deleteNote",
  (id: number) => savedData(api.deleteEnquiryNote({ id }), "Failed to delete note"),
  { logAs: "Error while deleting enquiry note (local)", changes: noteChanges },
);

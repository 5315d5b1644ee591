/*
 * Turns the party form into calls that save it, stamped with the current user. Both actions name
 * "party" as what they change.
 */
import { toNumber } from "#shared/values/money.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { type PartyForm, partyEditOf, partyRecordOf } from "./partyForm.ts";

export const createParty = asyncAction(
  "createParty/create",
  (form: PartyForm, { getState }) => {
    // `partyRecordOf` leaves out `created_by`, so it is added below.
    const record = partyRecordOf(form, toNumber(selectUserId(getState())));
    // Reuses the update stamps, so a new party has equal creation and update times.
    const created = { created_by: record.updated_by, created_at: record.updated_at };
    return savedData(
      api.saveParty({ ...record, ...created, credit_limit: 0, credit_period: 0, is_same_as_billing: false }),
    );
  },
  { logAs: "Error while creating Party", changes: ["party"] },
);

export const saveEditedParty = asyncAction(
  "party/fetch",
  async ({ id, opened, form }: { id: number; opened: PartyForm; form: PartyForm }, { getState }) => {
    // Read afresh before saving, so that `partyEditOf` merges addresses into the current list.
    const stored = await dataOf(api.getPartyById(id));
    return savedData(api.editParty({ ...partyEditOf(opened, form, stored, toNumber(selectUserId(getState()))), id }));
  },
  { logAs: "Error while updating Party", changes: ["party"] },
);

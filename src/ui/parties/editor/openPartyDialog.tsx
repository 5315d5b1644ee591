import type { PartyGraph } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { PartyDialog, type PartyDialogOptions } from "./PartyDialog.tsx";

/** Creates or edits a party. Resolves with the saved party and its addresses, or with nothing when cancelled. */
export const openPartyDialog = (options: PartyDialogOptions = {}) =>
  openDialog<PartyGraph>((close) => <PartyDialog {...options} onClose={close} />);

import type { PartyGraph } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { PartyDialog, type PartyDialogOptions } from "./PartyDialog.tsx";

/** Creates or edits a party. Resolves with the saved party and its addresses, or with nothing when cancelled. */
export const openPartyDialog = (options: PartyDialogOptions = {}) =>
  openDialog<PartyGraph>((close) => <PartyDialog {...options} onClose={close} />);

// The dialog itself says nothing: a counter that opened it just goes on with the party.
export const announceCreated = (saved?: PartyGraph) => saved && notify.success("Party created Successfully");
export const announceUpdated = (saved?: PartyGraph) => saved && notify.success("Party Updated Successfully");

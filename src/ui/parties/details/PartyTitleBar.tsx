/*
 * Supplies the type badge and the edit and delete buttons that the party dialog and the party page
 * share. Editing goes through editParty, which other screens can also call directly, while
 * deleting is offered to users who aren't staff.
 */
import { Badge } from "@mantine/core";
import { IconPencil } from "@tabler/icons-react";
import type { PartyGraph } from "#shared/records/index.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { DeleteButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { BalanceText } from "../directory/BalanceText.tsx";
import { deleteParty, partyTypes } from "../directory/store.ts";
import { announceUpdated, openPartyDialog } from "../editor/openPartyDialog.tsx";

export function PartyTypeBadge({ party }: { party: PartyGraph }) {
  return <Badge flex="none">{labelOf(partyTypes, party.type)}</Badge>;
}

/**
 * Returns at once. The announcement follows when the editor's promise resolves, and receives its
 * result. With tab set to "address" the editor is asked to open there.
 */
export function editParty(party: PartyGraph, tab?: "address"): void {
  void openPartyDialog({ party, tab }).then(announceUpdated);
}

/**
 * After a successful delete the caller decides where to go through onDeleted: the dialog closes
 * itself, and the page returns to the list.
 */
export function PartyActions({ party, onDeleted }: { party: PartyGraph; onDeleted(): unknown }) {
  const isStaff = useAppSelector(selectIsStaff);
  // The balance is fetched when the note is asked for, not when the button is drawn. A balance of
  // 0 gives no note, while any other amount is named as something that is lost with the party.
  async function note() {
    const balance = await dataOf(api.getPartyBalance(party.id));
    if (balance === 0) return undefined;
    return (
      <>
        {translate("This goes with it:")} <BalanceText balance={balance} />
      </>
    );
  }
  return (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={() => editParty(party)} />
      {!isStaff && (
        <DeleteButton
          named
          action={() => deleteParty(party.id)}
          message="Party deleted successfully"
          onDeleted={onDeleted}
          note={note}
        />
      )}
    </>
  );
}

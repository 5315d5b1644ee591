import { Badge } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import type { PartyGraph } from "#shared/records/index.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { deleteParty, partyTypes } from "../directory/store.ts";
import { announceUpdated, openPartyDialog } from "../editor/openPartyDialog.tsx";

export function PartyTypeBadge({ party }: { party: PartyGraph }) {
  return <Badge flex="none">{labelOf(partyTypes, party.type)}</Badge>;
}

export function editParty(party: PartyGraph, tab?: "address"): void {
  void openPartyDialog({ party, tab }).then(announceUpdated);
}

export function PartyActions({ party, onDeleted }: { party: PartyGraph; onDeleted(): unknown }) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);

  async function remove() {
    if (!(await confirmDelete())) return;
    await dispatch(deleteParty(party.id)).unwrap();
    notify.success("Party deleted successfully");
    await onDeleted();
  }

  return (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={() => editParty(party)} />
      {!isStaff && <ToolButton label="Delete" icon={IconTrash} color="red" onClick={remove} />}
    </>
  );
}

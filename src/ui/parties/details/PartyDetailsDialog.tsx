/*
 * Shows one party in a dialog, with its figures on top and its records in tabs. The party is read
 * through the store by id, and until it is there a substitute dialog shows the state of that
 * query. Two conditions shape the rest: staff don't see the summary, and a walk-in party gets no
 * actions.
 */
import { IconArrowDownLeft, IconArrowUpRight } from "@tabler/icons-react";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import { isWalkIn } from "#shared/records/parties.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { RecordDialog, UnreadRecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { shownParty } from "../directory/store.ts";
import { PartyEditHistory, PartyRewardHistory } from "../history/historyTabs.tsx";
import { PartyMessageHistory } from "../history/PartyMessageHistory.tsx";
import { PartyNotes } from "../history/PartyNotes.tsx";
import { PartyPaymentDialog } from "../payments/PartyPaymentDialog.tsx";
import { PartyHeaderStats } from "./PartyHeaderStats.tsx";
import { editParty, PartyActions, PartyTypeBadge } from "./PartyTitleBar.tsx";
import { bookTabs, profileTab } from "./partyTabs.tsx";
import { PartyAddressesTab } from "./profileTabs.tsx";
import { selectShowsRewards } from "./rewards.ts";

export function PartyDetailsDialog({ partyId, onClose }: { partyId: number; onClose(): void }) {
  // The hooks stand above the early return because React needs them to run in the same order on
  // each render, with or without a party.
  const query = useQuery(shownParty, partyId);
  const party = query.data;
  const isStaff = useAppSelector(selectIsStaff);
  const showsRewards = useAppSelector(selectShowsRewards);

  if (!party) return <UnreadRecordDialog title="Party Details" query={query} onClose={onClose} />;

  // A walk-in party can be viewed but not changed: the action buttons are left out, and so is the
  // handler for adding an address.
  const isEditable = !isWalkIn(party);
  // The payment dialog opens on top and closes by itself, leaving this one open underneath.
  const pay = (type: PaymentType) =>
    void openDialog((close) => <PartyPaymentDialog type={type} partyId={partyId} onClose={() => close()} />);
  // Deleting the party closes this dialog through onDeleted, since there is nothing left to show.
  const actions = (
    <>
      <ToolButton label="Pay In" icon={IconArrowDownLeft} onClick={() => pay("payment_in")} />
      <ToolButton label="Pay Out" icon={IconArrowUpRight} onClick={() => pay("payment_out")} />
      <PartyActions party={party} onDeleted={onClose} />
    </>
  );
  // Opens the party editor at its address part. For a walk-in the tab receives undefined instead
  // of a handler.
  const addAddress = isEditable ? () => editParty(party, "address") : undefined;
  // This tab is listed below only if selectShowsRewards says so.
  const rewards = {
    key: "reward-history",
    title: "Reward History",
    component: <PartyRewardHistory partyId={partyId} />,
  };
  // The array order is the order of the tabs. The book tabs depend on whether the user is staff,
  // and the messages are looked up by phone number where the other histories use the id. Notes is
  // the one tab here that asks to stay mounted, so what it holds can outlive a switch to another
  // tab.
  const tabs = [
    profileTab(party),
    { key: "Addresses", title: "Addresses", component: <PartyAddressesTab party={party} onAddAddress={addAddress} /> },
    ...bookTabs(party, isStaff),
    { key: "edit-history", title: "Edit History", component: <PartyEditHistory partyId={partyId} /> },
    ...(showsRewards ? [rewards] : []),
    { key: "message-history", title: "Message History", component: <PartyMessageHistory phone={party.phone_number} /> },
    { key: "notes", title: "Notes", component: <PartyNotes partyId={partyId} />, keepMounted: true },
  ];

  return (
    <RecordDialog
      title={party.name}
      badge={<PartyTypeBadge party={party} />}
      actions={isEditable && actions}
      summary={!isStaff && <PartyHeaderStats party={party} />}
      tabs={tabs}
      onClose={onClose}
    />
  );
}

/*
 * Shows the party list with a dialog over it, and lets the route decide which one: a `partyId` in
 * the path loads that party for editing, no id starts a new one. Both end in the same `close`,
 * which announces a saved party and goes back to the list's path.
 */
import { useNavigate, useParams } from "react-router";
import type { PartyGraph } from "#shared/records/index.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { FailedState } from "#ui/core/kit/states.tsx";
import { useRecordToEdit } from "#ui/core/kit/useRecordToEdit.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { useRouteList } from "../directory/PartiesTabs.tsx";
import PartyListPage from "../directory/PartyListPage.tsx";
import { shownParty } from "../directory/store.ts";
import { announceCreated, announceUpdated } from "./openPartyDialog.tsx";
import { PartyDialog } from "./PartyDialog.tsx";

function EditPartyDialog({ id, onClose }: { id: number; onClose(saved?: PartyGraph): void }) {
  const query = useQuery(shownParty, id);
  const party = useRecordToEdit(query);
  // The form mounts only once the record is there, because its initial values are taken from it.
  // Until then nothing is shown, unless the query failed.
  if (party) return <PartyDialog party={party} onClose={onClose} />;
  return (
    query.error && (
      <Dialog title="Edit Party" onClose={() => onClose()}>
        <FailedState message={query.error} />
      </Dialog>
    )
  );
}

/** The routes that create and edit a party: the dialog over its list. */
export default function PartyDialogPage() {
  const navigate = useNavigate();
  const { type, listPath } = useRouteList();
  const { partyId } = useParams();

  function close(saved?: PartyGraph) {
    // Called on a cancel too, where both functions do nothing without a saved party.
    (partyId ? announceUpdated : announceCreated)(saved);
    // Replaces the entry in the history, so Back doesn't reopen the dialog.
    void navigate(listPath, { replace: true });
  }

  return (
    <>
      <PartyListPage />
      {partyId ? (
        <EditPartyDialog key={partyId} id={Number(partyId)} onClose={close} />
      ) : (
        <PartyDialog type={type === "All" ? undefined : type} onClose={close} />
      )}
    </>
  );
}

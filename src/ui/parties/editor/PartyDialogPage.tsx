import { useNavigate, useParams } from "react-router";
import type { PartyGraph } from "#shared/records/index.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { FailedState } from "#ui/core/kit/states.tsx";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { useRouteList } from "../directory/PartiesTabs.tsx";
import PartyListPage from "../directory/PartyListPage.tsx";
import { shownParty } from "../directory/store.ts";
import { announceCreated, announceUpdated } from "./openPartyDialog.tsx";
import { PartyDialog } from "./PartyDialog.tsx";
import { partyFormOf } from "./partyForm.ts";

/** The routes that create and edit a party: the dialog over its list. */
export default function PartyDialogPage() {
  const navigate = useNavigate();
  const { type, listPath } = useRouteList();
  const { partyId } = useParams();
  const { data: party, error } = useQuery(shownParty, partyId ? Number(partyId) : skip);

  function close(saved?: PartyGraph) {
    (partyId ? announceUpdated : announceCreated)(saved);
    void navigate(listPath, { replace: true });
  }

  return (
    <>
      <PartyListPage />
      {!partyId && <PartyDialog type={type === "All" ? undefined : type} onClose={close} />}
      {party && <PartyDialog key={JSON.stringify(partyFormOf(party))} party={party} onClose={close} />}
      {!party && error && (
        <Dialog title="Edit Party" onClose={() => close()}>
          <FailedState message={error} />
        </Dialog>
      )}
    </>
  );
}

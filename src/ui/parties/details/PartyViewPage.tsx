/*
 * Shows one party as a full page with its heading, figures and tabs. It uses the same parts as the
 * party dialog but leaves out the payment buttons and the history and notes tabs. The content is
 * built once the query has delivered the party.
 */
import { useNavigate, useParams } from "react-router";
import { isWalkIn } from "#shared/records/parties.ts";
import { RecordHeading } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { useRouteList } from "../directory/PartiesTabs.tsx";
import { shownParty } from "../directory/store.ts";
import { PartyHeaderStats } from "./PartyHeaderStats.tsx";
import { PartyActions, PartyTypeBadge } from "./PartyTitleBar.tsx";
import { bookTabs, profileTab } from "./partyTabs.tsx";

export default function PartyViewPage() {
  const navigate = useNavigate();
  const { listPath } = useRouteList();
  const isStaff = useAppSelector(selectIsStaff);
  // The route gives the id as text, and the query is keyed by a number.
  const query = useQuery(shownParty, Number(useParams().partyId));
  // Used both for going back and after a deletion, when this page's party no longer exists. The
  // path comes from useRouteList, so it fits the list that the current route belongs to.
  const toList = () => navigate(listPath);
  // A walk-in party has no edit or delete buttons, and staff don't see the figures.
  return (
    <Page title="Party Details" onBack={toList}>
      <Loaded query={query}>
        {(party) => (
          <>
            <RecordHeading
              title={party.name}
              badge={<PartyTypeBadge party={party} />}
              actions={!isWalkIn(party) && <PartyActions party={party} onDeleted={toList} />}
            />
            {!isStaff && <PartyHeaderStats party={party} />}
            <DetailTabs tabs={[profileTab(party), ...bookTabs(party, isStaff)]} />
          </>
        )}
      </Loaded>
    </Page>
  );
}

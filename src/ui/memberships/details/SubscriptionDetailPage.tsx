/*
 * Shows one membership as a full page beside a list of all of them. The id in the route drives
 * both the query for the record and the marked row in the list, so moving to another membership is
 * a change of path. The actions run in their direct form here, without a confirmation.
 */
import { Group, Stack } from "@mantine/core";
import { useNavigate, useParams } from "react-router";
import type { LightMembership } from "#shared/records/index.ts";
import { RecordHeading } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { SideList, type SideListKind } from "#ui/core/kit/page/SideList.tsx";
import { DetailTabs } from "#ui/core/kit/page/tabs.tsx";
import { Loaded } from "#ui/core/kit/states.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { membershipList, shownMembership } from "../list/store.ts";
import { MembershipActions } from "./MembershipActions.tsx";
import { SubscriptionSummaryStrip } from "./SubscriptionSummaryStrip.tsx";
import { membershipTabs } from "./tabs.tsx";

/**
 * Rows are named by party and lead to this same page with another id.
 */
const listed: SideListKind<LightMembership> = {
  nameOf: (row) => row.party_name,
  keywordOf: (row) => row.party_type,
  pathOf: (row) => `/subscription/subscriptionDetail/${row.id}`,
};

/**
 * Rows are undefined until the list has been read. A plan "Gold" with code "G1" is described as
 * "Gold · G1", and a missing part drops its separator.
 */
function SubscriptionListSidebar({ currentId }: { currentId: number }) {
  const navigate = useNavigate();
  return (
    <SideList
      label="Memberships"
      kind={listed}
      rows={useQuery(membershipList).data}
      currentId={currentId}
      describe={(row) => [row.plan_name, row.plan_code].filter(Boolean).join(" · ")}
      onCreate={() => navigate("/subscription/createSubscription")}
    />
  );
}

export default function SubscriptionDetailPage() {
  const navigate = useNavigate();
  // Route parameters are text, while the query and the list work with numeric ids: "42" becomes
  // 42.
  const id = Number(useParams().id);
  const query = useQuery(shownMembership, id);
  // The list stands outside the loading wrapper, so it stays usable while a membership is being
  // read or could not be.
  return (
    <Page title="Manage Membership" onBack={() => navigate("/subscription/index")}>
      <Group gap="sm" align="stretch" wrap="nowrap" flex={1} mih={0}>
        <SubscriptionListSidebar currentId={id} />
        <Stack gap="sm" flex={1} miw={0}>
          <Loaded query={query}>
            {(membership) => (
              <>
                <RecordHeading
                  title={membership.party?.name}
                  actions={<MembershipActions membership={membership} isDirect />}
                />
                <SubscriptionSummaryStrip membership={membership} />
                <DetailTabs tabs={membershipTabs(membership)} />
              </>
            )}
          </Loaded>
        </Stack>
      </Group>
    </Page>
  );
}

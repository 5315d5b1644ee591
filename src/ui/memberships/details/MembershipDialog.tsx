/*
 * Shows one membership in a dialog, with its status badge, actions, summary and tabs. It reads the
 * membership by id and passes the same record to each part. The attendance tab is added here,
 * behind the shared tabs, and is barred with a reason unless the membership is active.
 */
import { Badge } from "@mantine/core";
import { isMembershipActive } from "#shared/memberships/status.ts";
import { RecordDialog, UnreadRecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { statusLooks } from "../list/statuses.ts";
import { shownMembership } from "../list/store.ts";
import { MembershipActions } from "./MembershipActions.tsx";
import { MembershipAttendanceTab } from "./MembershipAttendanceTab.tsx";
import { SubscriptionSummaryStrip } from "./SubscriptionSummaryStrip.tsx";
import { membershipTabs } from "./tabs.tsx";

const notActiveMessage = "Attendance details are available only for active memberships.";

export function MembershipDialog({ id, onClose }: { id: number; onClose(): void }) {
  const query = useQuery(shownMembership, id);
  const membership = query.data;
  // Covers both loading and failure, since the query is handed on; everything below can rely on a
  // record being there.
  if (!membership) return <UnreadRecordDialog title="Subscription" query={query} onClose={onClose} />;

  // A status without an entry in the table gives no look, and the badge is then left out.
  const look = statusLooks[membership.status];
  const attendanceTab = {
    key: "attendance",
    title: "Attendance",
    component: <MembershipAttendanceTab membership={membership} />,
    disabledReason: isMembershipActive(membership) ? undefined : notActiveMessage,
  };
  return (
    <RecordDialog
      title={`# ${membership.subscription_number || "-"}`}
      badge={
        look && (
          <Badge flex="none" color={look.color}>
            {translate(look.label)}
          </Badge>
        )
      }
      actions={<MembershipActions membership={membership} />}
      summary={<SubscriptionSummaryStrip membership={membership} />}
      tabs={[...membershipTabs(membership), attendanceTab]}
      onClose={onClose}
    />
  );
}

/*
 * Shows one member in a dialog with tabs, and offers to edit or delete it. The member is read by
 * id, and until it is there a dialog for an unread record takes the place of the tabs. The details
 * tab gets the loaded member, while the others get the id and read their own data. Deleting goes
 * through a check for memberships and a question before anything is removed.
 */
import { Badge } from "@mantine/core";
import { IconPencil, IconTrash } from "@tabler/icons-react";
import type { ReactNode } from "react";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirmDelete } from "#ui/core/kit/dialogs/confirm.tsx";
import { RecordDialog, UnreadRecordDialog } from "#ui/core/kit/dialogs/RecordDialog.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { memberMemberships } from "../../list/store.ts";
import { openMemberDialog } from "../openMemberDialog.tsx";
import { MemberProgressPage } from "../progress/MemberProgressPage.tsx";
import { deleteMember, shownMember } from "../store.ts";
import { MemberAttendanceList } from "./MemberAttendanceList.tsx";
import { MemberDetailsPanel } from "./MemberDetailsPanel.tsx";
import { MemberSubscriptionsTable, MemberTrainingPlans } from "./tables.tsx";

interface MemberDetailDialogProps {
  memberId: number;
  /**
   * Passed through to the dialog as it is, and not shown before the member has been read.
   */
  summary?: ReactNode;
  onClose(): void;
}

export function MemberDetailDialog({ memberId, summary, onClose }: MemberDetailDialogProps) {
  const dispatch = useAppDispatch();
  const isStaff = useAppSelector(selectIsStaff);
  const query = useQuery(shownMember, memberId);
  const member = query.data;
  // This return has to stay below the hooks, so that they run in the same order whether or not
  // there is a member.
  if (!member) return <UnreadRecordDialog title="Member" query={query} onClose={onClose} />;

  async function remove() {
    // The memberships are asked for here because the tab that lists them may not have been opened.
    // A failed fetch throws at unwrap, so a member whose memberships could not be read is not
    // deleted.
    const memberships = await dispatch(memberMemberships.fetch(memberId)).unwrap();
    // Thrown ahead of the question, so that nobody confirms a deletion that is then refused.
    if (memberships.length > 0) throw new Error("This member is linked to a subscription and cannot be deleted.");
    if (!(await confirmDelete())) return;
    // A failed deletion throws here, which skips the message and onClose and leaves the dialog
    // open.
    await dispatch(deleteMember(memberId)).unwrap();
    notify.success("Member deleted successfully");
    onClose();
  }

  // Staff get no Delete button, while Edit is there for everyone who sees the dialog.
  const actions = (
    <>
      <ToolButton label="Edit" icon={IconPencil} onClick={() => void openMemberDialog({ memberId })} />
      {!isStaff && <ToolButton label="Delete" icon={IconTrash} color="red" onClick={remove} />}
    </>
  );
  return (
    <RecordDialog
      title={member.member_name}
      badge={
        <Badge flex="none" color="green">
          {translate("Member")}
        </Badge>
      }
      actions={actions}
      summary={summary}
      tabs={[
        { key: "profile", title: "Details", component: <MemberDetailsPanel member={member} /> },
        { key: "subscription", title: "Subscription", component: <MemberSubscriptionsTable memberId={memberId} /> },
        { key: "attendance", title: "Attendance", component: <MemberAttendanceList memberId={memberId} /> },
        { key: "training", title: "Training Plans", component: <MemberTrainingPlans memberId={memberId} /> },
        { key: "progress", title: "Member Progress", component: <MemberProgressPage memberId={memberId} /> },
      ]}
      onClose={onClose}
    />
  );
}

import { IconBan, IconPencil, IconPlayerPlay } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import type { SubscriptionRow } from "#shared/records/index.ts";
import { RefreshButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { requireOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { cancelMembership, reactivateMembership } from "../list/store.ts";

const cancellation = {
  action: cancelMembership,
  question: {
    title: "Cancel Subscription",
    message: "Are you sure you want to cancel this subscription?",
    confirmLabel: "Cancel",
    danger: true,
  },
  message: "Subscription cancelled successfully",
};

const reactivation = {
  action: reactivateMembership,
  question: {
    title: "Reactivate Subscription",
    message: "Are you sure you want to reactivate this subscription?",
    confirmLabel: "Reactive",
  },
  message: "Subscription reactivated successfully",
};

interface MembershipActionsProps {
  membership: Pick<SubscriptionRow, "id" | "status">;
  /** As on the full page: nothing is asked, and any membership that is not active can be made so. */
  isDirect?: boolean;
}

export function MembershipActions({ membership: { id, status }, isDirect }: MembershipActionsProps) {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const offersServer = useOnlineStatus() || isDirect;

  async function change({ action, question, message }: typeof cancellation | typeof reactivation) {
    if (!isDirect) {
      await requireOnline("Internet connection required");
      if (!(await confirm({ ...question, cancelLabel: "Close" }))) return;
    }
    if (action.fulfilled.match(await dispatch(action(id)))) notify.success(message);
    else notify.error("Error submitting subscription");
  }

  return (
    <>
      {(isDirect ? status !== "active" : status === "cancelled") && (
        <ToolButton label="Reactive" primary icon={IconPlayerPlay} onClick={() => change(reactivation)} />
      )}
      {offersServer && <RefreshButton onClick={() => dispatch(recordsChanged(["subscription"]))} />}
      <ToolButton label="Edit" icon={IconPencil} onClick={() => navigate(`/subscription/editSubscription/${id}`)} />
      {offersServer && status === "active" && (
        <ToolButton label="Cancel Subscription" icon={IconBan} color="red" onClick={() => change(cancellation)} />
      )}
    </>
  );
}

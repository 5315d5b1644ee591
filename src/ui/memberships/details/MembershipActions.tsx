/*
 * Offers the actions on one membership: reactivate, refresh, edit and cancel. Cancelling and
 * reactivating each work out a note on the consequences, then go through one shared step that
 * asks, dispatches and reports the outcome. In the dialog that step first requires a connection
 * and a confirmation; on the full page it dispatches at once. The same flag decides which buttons
 * appear.
 */
import { IconBan, IconPencil, IconPlayerPlay } from "@tabler/icons-react";
import { useNavigate } from "react-router";
import { owedAfterLeaving } from "#shared/memberships/leaving.ts";
import { reactivatedCycle } from "#shared/memberships/reactivation.ts";
import { isTakenBack } from "#shared/memberships/status.ts";
import type { SubscriptionWithBills } from "#shared/records/index.ts";
import { RefreshButton, ToolButton } from "#ui/core/kit/buttons.tsx";
import { confirm } from "#ui/core/kit/dialogs/confirm.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { requireOnline, useOnlineStatus } from "#ui/core/server/online.ts";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppDispatch, useAppSelector } from "#ui/core/store/hooks.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { dayText } from "../columns.tsx";
import { cancelMembership, reactivateMembership } from "../list/store.ts";

/**
 * Has the same shape as the reactivation below, so that the shared step can run either without
 * knowing which.
 */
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
  membership: SubscriptionWithBills;
  /** As on the full page: nothing is asked, and any membership that is not active can be made so. */
  isDirect?: boolean;
}

export function MembershipActions({ membership, isDirect }: MembershipActionsProps) {
  const { id, status } = membership;
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const dueDays = useSettings().due_days;
  const isStaff = useAppSelector(selectIsStaff);
  const formatPrice = useFormatPrice();
  // In the dialog, refresh and cancel disappear while offline; the full page keeps them in either
  // case.
  const offersServer = useOnlineStatus() || isDirect;

  /** Many mean the end of what was paid for. */
  function cancel() {
    // The amount depends on whether the user is staff. If nothing is owed, the sentence becomes
    // false and is filtered out, leaving just the note that the membership ends now.
    const owed = owedAfterLeaving(membership, !isStaff);
    const stillOwed = owed > 0 && `${translate("Still to pay:")} ${formatPrice(owed, { fixed: true })}.`;
    return change(cancellation, [translate("The membership ends now."), stillOwed].filter(Boolean).join(" "));
  }

  /** The cycle that a reactivation opens is free. */
  function reactivate() {
    // Works out the dates for the note alone; the dispatch sends no more than the id. Where no
    // next bill is planned, the end of the cycle is named instead.
    const { next_bill_date, cycle_end_date } = reactivatedCycle(membership, dueDays);
    return change(reactivation, `${translate("No bill comes until")} ${dayText(next_bill_date ?? cycle_end_date)}.`);
  }

  async function change({ action, question, message }: typeof cancellation | typeof reactivation, note: string) {
    if (!isDirect) {
      // Comes before the question: if the connection check fails, nothing is asked and nothing is
      // sent.
      await requireOnline();
      const asked = `${translate(question.message)} ${note}`;
      // Declining ends here without a message, as nothing has changed.
      if (!(await confirm({ ...question, message: <>{asked}</>, cancelLabel: "keepMembership" }))) return;
    }
    // A failed action is recognised by its outcome and not by a thrown error, so each dispatch
    // ends in one of these two notices.
    if (action.fulfilled.match(await dispatch(action(id)))) notify.success(message);
    else notify.error("Error submitting subscription");
  }

  // In the dialog, only a cancelled membership can be reactivated; on the full page, an inactive
  // or pending one can be too. One that was taken back gets no such button in either place.
  // Cancelling is offered for every status but "cancelled".
  return (
    <>
      {(isDirect ? status !== "active" : status === "cancelled") && !isTakenBack(membership) && (
        <ToolButton label="Reactive" primary icon={IconPlayerPlay} onClick={reactivate} />
      )}
      {offersServer && <RefreshButton onClick={() => dispatch(recordsChanged(["subscription"]))} />}
      <ToolButton label="Edit" icon={IconPencil} onClick={() => navigate(`/subscription/editSubscription/${id}`)} />
      {offersServer && status !== "cancelled" && (
        <ToolButton label="Cancel Subscription" icon={IconBan} color="red" onClick={cancel} />
      )}
    </>
  );
}

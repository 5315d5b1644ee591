/*
 * Offers the approve and decline buttons for a leave request and carries the decision through. A
 * click first asks the caller through onChoose, then sends the decision, then reports how it went.
 */
import { Button, Group } from "@mantine/core";
import type { LeaveDecision, LeaveRequest } from "#shared/records/staff.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { decideLeave } from "./store.ts";

interface DecisionButtonsProps {
  request: LeaveRequest;
  declineLabel: string;
  /** Runs before a decision is sent, and stops it by answering false. */
  onChoose(decision: LeaveDecision): boolean | Promise<boolean>;
}

/**
 * Keyed by the decision, so a new kind of decision needs its own pair of messages here.
 */
const outcomes = {
  approve: { success: "Leave request approved successfully", failure: "Unable to approve leave request" },
  decline: { success: "Leave request rejected successfully", failure: "Unable to reject leave request" },
};

export function DecisionButtons({ request, declineLabel, onChoose }: DecisionButtonsProps) {
  const dispatch = useAppDispatch();
  const { run } = useBusy();

  // A false answer from onChoose ends it here, with no request and no message.
  async function decide(is_approval: LeaveDecision) {
    if (!(await onChoose(is_approval))) return;
    const { success, failure } = outcomes[is_approval];
    // The result is not unwrapped, so a failure does not throw but comes back as a rejected
    // action. Its own message is shown if it has one, else the general text.
    const decided = await dispatch(decideLeave({ id: request.id, is_approval }));
    if (decideLeave.rejected.match(decided)) notify.error(decided.error.message || failure);
    else notify.success(success);
  }

  return (
    <Group gap="xs" wrap="nowrap" justify="flex-end">
      <Button size="compact-sm" variant="outline" color="green" onClick={() => run(() => decide("approve"))}>
        {translate("Approve")}
      </Button>
      <Button size="compact-sm" variant="outline" color="red" onClick={() => run(() => decide("decline"))}>
        {translate(declineLabel)}
      </Button>
    </Group>
  );
}

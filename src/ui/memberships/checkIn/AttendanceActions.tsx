/*
 * Records a visit for the chosen member against the chosen membership, with optional notes. The
 * member's presence is asked for once the membership admits them, and the answer decides which
 * buttons can be pressed. A press goes through the busy wrapper to one recording step, which sends
 * the entry, reports success and tells the parent who was recorded. A refusal by status shows its
 * reason instead, and a failed presence query offers a retry.
 */
import { Alert, Button, Group, Text, Textarea } from "@mantine/core";
import { useRef, useState } from "react";
import { admitsOn } from "#shared/memberships/status.ts";
import type { LightMember, LightMembership } from "#shared/records/index.ts";
import { requireTakenTexts } from "#ui/core/kit/fields/refusal.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useNavigationGuard } from "#ui/core/routing/useNavigationGuard.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { memberPresence, recordVisit } from "./store.ts";
import { refusalOf } from "./visit.ts";

const refusalLabels: Record<string, string> = {
  pending: "Payment is pending for this membership. Please complete the payment to proceed with check-in or check-out.",
  cancelled: "This membership has been cancelled. Check-in and check-out are not allowed.",
  inactive: "This membership is inactive. Please renew your membership to proceed.",
};

const unavailableMessage = "This membership is not available for attendance.";

interface AttendanceActionsProps {
  member: LightMember | null;
  /** All that the member holds, and the one chosen. */
  memberships: readonly LightMembership[];
  membership: LightMembership | undefined;
  hasAutoCheckout: boolean;
  onRecorded(member: LightMember): void;
}

export function AttendanceActions(props: AttendanceActionsProps) {
  const { member, memberships, membership, hasAutoCheckout, onRecorded } = props;
  const dispatch = useAppDispatch();
  const { busy, run } = useBusy();
  const buttons = useRef<HTMLDivElement>(null);
  const [notes, setNotes] = useState("");
  // Holds for typed notes that are not being sent; during a recording they are already on their
  // way.
  useNavigationGuard(() => !busy && notes !== "");
  const isAdmitted = member !== null && admitsOn(membership);
  // Asks about all held memberships, not just the chosen one, since the last visit may stand under
  // another. Without an admitting membership nothing is asked, and both buttons stay disabled.
  const presence = useQuery(
    memberPresence,
    isAdmitted ? { memberId: member.id, membershipIds: memberships.map(({ id }) => id) } : skip,
  );
  // Data kept from an earlier answer is not used during a reload or after an error, so no
  // direction is offered on an old answer.
  const whereabouts = presence.loading || presence.error ? undefined : presence.data;
  // With "forgotten" both buttons work: the member may be leaving late, or arriving again after a
  // visit left open.
  const mayLeave = whereabouts === "in" || whereabouts === "forgotten";

  async function record(direction: "in" | "out") {
    if (!member || !membership) return;
    // Starts at the button row and climbs to the dialog around it, because the member picker is
    // outside this component.
    requireTakenTexts(buttons.current?.closest("[role=dialog]"));
    const name = member.member_name || translate("Member");
    const outcome = await dispatch(recordVisit({ member, membershipId: membership.id, direction, notes }));
    if (recordVisit.rejected.match(outcome)) {
      // An overlap means the presence shown here is out of date, so it is read again and the
      // member is named in the message. Other errors pass on unchanged.
      if (outcome.error.code !== "attendance.overlap") throw outcome.error;
      void presence.refresh();
      throw new Error(`${name} ${translate("already has an attendance record for this time period.")}`);
    }
    notify.success(`${name} ${translate(direction === "in" ? "checked in successfully" : "checked out successfully")}`);
    // Here notes is the text as it was at the press. If "late" was sent and the field now says
    // "late, with guest", the newer text stays.
    setNotes((typed) => (typed === notes ? "" : typed));
    // Passes the member captured at the press, who may no longer be the one chosen in the dialog.
    onRecorded(member);
  }

  return (
    <>
      <Textarea
        label={translate("Notes (Optional)")}
        rows={2}
        value={notes}
        onChange={(event) => setNotes(event.currentTarget.value)}
      />
      {membership && !isAdmitted && (
        <Text role="alert" c="red.8">
          {translate(refusalLabels[refusalOf(membership)] ?? unavailableMessage)}
        </Text>
      )}
      {presence.error && (
        <Alert color="red">
          <Group justify="space-between" wrap="nowrap">
            {translate(presence.error)}
            <Button variant="default" size="compact-sm" flex="none" onClick={presence.refresh}>
              {translate("Retry")}
            </Button>
          </Group>
        </Alert>
      )}
      <Group ref={buttons} grow gap="sm">
        <Button
          color="green.8"
          disabled={busy || !whereabouts || whereabouts === "in"}
          onClick={() => run(() => record("in"))}
        >
          {translate("Check In")}
        </Button>
        {(!hasAutoCheckout || mayLeave) && (
          <Button color="red.8" disabled={busy || !mayLeave} onClick={() => run(() => record("out"))}>
            {translate("Check Out")}
          </Button>
        )}
      </Group>
    </>
  );
}

/*
 * Lets the desk pick a member, then one of that member's memberships, and hands both to the
 * attendance buttons. Choosing a member starts the query for their memberships; the usual one is
 * preselected where there is a single candidate, and the chips can override it. The details and
 * the amount owed follow from that same query. Once a visit is recorded, the dialog closes unless
 * another member has been picked in the meantime.
 */
import { Alert, Chip, Group, Input, Stack } from "@mantine/core";
import { useRef, useState } from "react";
import type { LightMember } from "#shared/records/index.ts";
import { searchedText } from "#shared/values/identifiers.ts";
import { sumMoney } from "#shared/values/money.ts";
import { Dialog } from "#ui/core/kit/dialogs/Dialog.tsx";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { memberMemberships } from "../list/store.ts";
import { useMembers } from "../members/store.ts";
import { AttendanceActions } from "./AttendanceActions.tsx";
import { type AutoCheckout, autoCheckoutOf, usualMembership } from "./visit.ts";

/**
 * A member can be found by name, member number or mobile, though the label shows just the first
 * two, as in "Anna (M12)".
 */
const memberKind: PickerKind<LightMember> = {
  labelOf: (member) => `${member.member_name} (${member.member_id})`,
  keywordsOf: (member) => [member.member_name, member.member_id, member.mobile],
  readTyped: searchedText,
  isPerson: true,
};

function AutoCheckoutNotice({ hours, minutes }: AutoCheckout) {
  return (
    <Alert color="blue" role="note">
      {translate("Auto checkout is enabled. Members will be automatically checked out after")} <b>{hours}h</b>{" "}
      <b>{minutes}m</b>.
    </Alert>
  );
}

/** The front desk records that a member has come or gone, against one of their memberships. */
export default function ManualAttendanceDialog({ onClose }: { onClose(): void }) {
  const autoCheckout = autoCheckoutOf(useSettings());
  const members = useMembers();
  // Member and membership share one state, so that a new member can never be paired with the
  // membership chosen for the one before.
  const [{ member, membershipId }, setChoice] = useState<{ member: LightMember | null; membershipId?: number }>({
    member: null,
  });
  // A recording calls back through the render in which it was started, where the member in state
  // is still the old one. The ref gives that callback the present choice.
  const newest = useRef<LightMember>(null);
  const held = useQuery(memberMemberships, member ? member.id : skip);
  // Empty while nobody is chosen or the query has no data, which hides the chips and the details.
  const memberships = held.data ?? [];
  // An explicit choice wins if it is still in the list. With two memberships that admit, the
  // fallback is undefined, so no chip is checked and no visit can be recorded until the desk
  // chooses.
  const membership = memberships.find(({ id }) => id === membershipId) ?? usualMembership(memberships);
  // Also what is owed on one that has ended.
  const balance = sumMoney(memberships.map((each) => each.balance));
  // Both queries report under the member field; a failure to read the members comes first, as
  // nothing can be chosen without them.
  const error = members.error ?? held.error;

  return (
    <Dialog title="Manual Attendance" size={480} onClose={onClose}>
      <Stack gap="sm">
        {autoCheckout && <AutoCheckoutNotice {...autoCheckout} />}
        <Picker
          id="member-typeahead"
          kind={memberKind}
          label={translate("Member")}
          placeholder={translate("Search Member...")}
          options={members.data ?? (members.error ? [] : undefined)}
          value={member}
          error={error && translate(error)}
          clearable
          data-autofocus
          onChange={(chosen) => {
            // Set together with the state. Clearing the field puts null here, so a recording that
            // finishes afterwards leaves the dialog open.
            newest.current = chosen;
            // Leaves out the membership id, which brings back the preselection for the new member.
            setChoice({ member: chosen });
          }}
        />
        {memberships.length > 0 && (
          <Input.Wrapper label={translate("Membership")}>
            <Group gap="xs" role="radiogroup" aria-label={translate("Membership")}>
              {memberships.map(({ id, subscription_number }) => (
                <Chip
                  key={id}
                  type="radio"
                  name="membership"
                  checked={id === membership?.id}
                  onChange={() => setChoice({ member, membershipId: id })}
                >
                  {subscription_number || "-"}
                </Chip>
              ))}
            </Group>
          </Input.Wrapper>
        )}
        {membership && (
          <DetailPanel title="Membership Details">
            <Detail label="Plan">
              {[membership.plan_name, membership.plan_code && `(${membership.plan_code})`].filter(Boolean).join(" ")}
            </Detail>
            <Detail label="Mobile">{member?.mobile}</Detail>
            {balance > 0 && (
              <Detail label="amountOwed">
                <PriceText fixed price={balance} c="red.8" />
              </Detail>
            )}
          </DetailPanel>
        )}
        <AttendanceActions
          member={member}
          memberships={memberships}
          membership={membership}
          hasAutoCheckout={autoCheckout !== undefined}
          // It stays for the next member, if that one has been chosen meanwhile.
          onRecorded={(recorded) => recorded === newest.current && onClose()}
        />
      </Stack>
    </Dialog>
  );
}

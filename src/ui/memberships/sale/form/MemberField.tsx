/*
 * Lets the user say whom a sale is for. The sale itself decides which input stands here: fixed
 * text once it is sold, else a group, the party's own name or a single picker. Choices go back
 * through the editor's change, and a member made or edited in the dialog takes the same path as
 * one picked from the list.
 */
import { Checkbox, Pill, Switch, TextInput } from "@mantine/core";
import { useState } from "react";
import { onceIfQuick } from "#ui/core/kit/buttons.tsx";
import { useBusy } from "#ui/core/kit/useBusy.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { translate } from "#ui/i18n/index.ts";
import { LinkButton } from "#ui/vouchers/index.ts";
import { openMemberDialog } from "../../members/openMemberDialog.tsx";
import { MemberPicker } from "../MemberPicker.tsx";
import { joined, largestGroup, setGroup, setMember, setSameAsParty } from "../people.ts";
import type { SaleMember } from "../sale.ts";
import { Field, FixedField } from "./Field.tsx";
import type { SaleEditor } from "./useSaleEditor.ts";

/** Opens the member dialog, and hands on the member that it saves. */
function useMemberDialog(take: (member: SaleMember) => void) {
  const { run } = useBusy();
  const open = (options: Parameters<typeof openMemberDialog>[0]) =>
    run(async () => {
      // A dialog that is closed without saving answers nothing, and the sale then keeps whom it
      // had.
      const saved = await openMemberDialog(options);
      if (saved) take(saved);
    });
  // Typing Ana offers to add "Ana", and the dialog opens with that text filled in. With nothing
  // typed the label stays empty.
  const label = (typed: string) => typed && `${translate("Add")} "${typed}"`;
  return { open, action: { label, run: (autoFill: string) => open({ autoFill }) } };
}

function GroupPicker({ editor: { change }, group }: { editor: SaleEditor; group: SaleMember[] }) {
  const settings = useSettings();
  const [wasFull, setFull] = useState(false);

  // Null stands for a group that has no room for one more: the sale stays as it is, and the
  // maximum is shown until the next change that works.
  function take(members: SaleMember[] | null) {
    setFull(members === null);
    if (members) change((held, rules) => setGroup(held, members, rules));
  }
  const add = (member: SaleMember) => take(joined(group, member, settings));
  const remove = (member: SaleMember) => take(group.filter(({ id }) => id !== member.id));
  const { action } = useMemberDialog(add);

  return (
    <>
      <MemberPicker
        aria-label={translate("Member")}
        ticked={group}
        value={null}
        onChange={(member, isTab) => {
          // Picking somebody who is in the group already takes them out again, but not when the
          // pick came by Tab: moving on through the form can add a member, never remove one.
          if (member && !group.some(({ id }) => id === member.id)) add(member);
          else if (member && !isTab) remove(member);
        }}
        action={action}
        error={
          wasFull ? `${translate("Maximum")} ${largestGroup(settings)} ${translate("members allowed")}` : undefined
        }
      />
      <Pill.Group mt={4} gap={4}>
        {group.map((member) => (
          <Pill
            key={member.id}
            withRemoveButton
            removeButtonProps={{
              "aria-label": `${translate("Remove")} ${member.member_name}`,
              "aria-hidden": false,
              onClick: onceIfQuick(() => remove(member)),
            }}
          >
            {member.member_name}
          </Pill>
        ))}
      </Pill.Group>
    </>
  );
}

/** The party itself, another member, or the members of a group. */
export function MemberField({ editor }: { editor: SaleEditor }) {
  const { sale, change } = editor;
  const { member, group, isSameAsParty, stored } = sale;
  const take = (chosen: SaleMember | null) => change((held) => setMember(held, chosen));
  // Edit and Add share this dialog, so a member who was edited is set on the sale again and it
  // holds the details just saved.
  const { open, action } = useMemberDialog(take);

  // A single member is wrapped in a list of one, so both cases are joined alike: a group reads
  // "Ana, Ben", and no member at all gives an empty text.
  if (stored) return <FixedField title="Member" text={(group ?? [member]).map((one) => one?.member_name).join(", ")} />;

  // The switch starts a group as an empty list and ends it with null. An empty group is still a
  // group, which is why the checks here compare with null or go by the list itself, not by its
  // length.
  const controls = (
    <>
      {member && <LinkButton label="Edit" onClick={() => open({ memberId: member.id })} />}
      <Checkbox
        size="xs"
        label={translate("sameAsParty")}
        disabled={group !== null}
        checked={isSameAsParty}
        onChange={() => change((held) => setSameAsParty(held, !isSameAsParty))}
      />
      <Switch
        size="xs"
        label={translate("Group Discount")}
        checked={group !== null}
        onChange={() => change((held, rules) => setGroup(held, group ? null : [], rules))}
      />
    </>
  );

  return (
    <Field title="Member" isRequired controls={controls}>
      {group ? (
        <GroupPicker editor={editor} group={group} />
      ) : isSameAsParty ? (
        <TextInput aria-label={translate("Member")} variant="filled" readOnly value={sale.party?.name ?? ""} />
      ) : (
        <MemberPicker aria-label={translate("Member")} clearable value={member} onChange={take} action={action} />
      )}
    </Field>
  );
}

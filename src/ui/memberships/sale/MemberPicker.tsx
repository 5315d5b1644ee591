/*
 * Offers the loaded members in a searchable picker. The ticked members reach the options through a
 * context, since the option renderer belongs to a constant kind and is handed nothing but its
 * member.
 */
import { Checkbox, Group, Text } from "@mantine/core";
import { type ComponentProps, createContext, use } from "react";
import { searchedText } from "#shared/values/identifiers.ts";
import { Picker, type PickerKind } from "#ui/core/kit/fields/Picker.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useMembers } from "../members/store.ts";
import type { SaleMember } from "./sale.ts";

/**
 * Undefined means no boxes at all. An empty list still gives each option a box, unticked, as for a
 * group that nobody has joined yet.
 */
const Ticked = createContext<readonly SaleMember[] | undefined>(undefined);

function MemberOption({ member }: { member: SaleMember }) {
  const ticked = use(Ticked);
  return (
    <Group gap="sm" wrap="nowrap">
      {ticked && <Checkbox.Indicator size="xs" checked={ticked.some(({ id }) => id === member.id)} />}
      <div style={{ minWidth: 0 }}>
        <Text inherit truncate fw={500}>
          {`${member.member_name} (${member.member_id})`}
        </Text>
        <Text size="xs" opacity={0.7}>
          {translate("Mobile")}: {member.mobile}
        </Text>
      </div>
    </Group>
  );
}

const memberKind: PickerKind<SaleMember> = {
  labelOf: (member) => member.member_name,
  // With the mobile and the member number among the keywords, two members of the same name can be
  // told apart by typing.
  keywordsOf: (member) => [member.member_name, member.mobile, member.member_id],
  readTyped: searchedText,
  isPerson: true,
  renderOption: (member) => <MemberOption member={member} />,
};

interface MemberPickerProps extends Omit<ComponentProps<typeof Picker<SaleMember>>, "kind" | "options"> {
  /** Gives each option a box, ticked for these members. */
  ticked?: readonly SaleMember[];
}

/** Picks one of all members by name, mobile number or member number. */
export function MemberPicker({ ticked, ...picker }: MemberPickerProps) {
  // A failure to load the members is passed on as the field's error only if the caller has none of
  // its own.
  const { data, error } = useMembers();
  return (
    <Ticked value={ticked}>
      <Picker
        placeholder={translate("Search by Name / Mobile number")}
        {...picker}
        kind={memberKind}
        options={data}
        error={picker.error ?? (error && translate(error))}
      />
    </Ticked>
  );
}

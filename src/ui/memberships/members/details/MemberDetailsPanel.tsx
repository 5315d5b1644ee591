/*
 * Lays out a loaded member's photo, personal data, trainer and custom attributes side by side. The
 * member comes from the caller, and only the trainer is looked up here, from the staff list.
 */
import { Avatar, Group, SimpleGrid } from "@mantine/core";
import type { MemberRow } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { AttributesPanel } from "#ui/core/kit/figures/AttributesPanel.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { translate } from "#ui/i18n/index.ts";
import { useKeptUsers } from "#ui/staff/index.ts";
import { genders, measured } from "../form/memberForm.ts";

/**
 * Shared by the member's and the trainer's dates, so both read alike.
 */
const DAY = "DD/MM/YYYY";

/**
 * The photo's place is left out altogether when there is none. An age of 0 is passed on as null,
 * so that it does not show as a real age.
 */
export function MemberDetailsPanel({ member }: { member: MemberRow }) {
  // The member refers to its trainer by zentrova_id, so that is the field to compare, not the
  // user's id. When nobody matches, trainer is undefined, and the optional chaining leaves the
  // trainer's values empty instead of failing.
  const trainer = useKeptUsers().find((user) => user.zentrova_id === member.trainer_id);
  return (
    <Group gap="sm" align="flex-start" wrap="nowrap">
      {member.photo && <Avatar src={member.photo} alt={translate("Member Photo")} size={140} radius="md" />}
      <SimpleGrid cols={2} spacing="sm" flex={1}>
        <DetailPanel title="Member Info">
          <Detail label="Member Name">{member.member_name}</Detail>
          <Detail label="Mobile Number">{member.mobile}</Detail>
          <Detail label="Age">{member.age || null}</Detail>
          <Detail label="MEM Number">{member.member_id}</Detail>
          <Detail label="Weight">{measured(member, "weight")}</Detail>
          <Detail label="Height">{measured(member, "height")}</Detail>
          <Detail label="Member Since">{formatDate(member.created_at, DAY)}</Detail>
          <Detail label="Gender">{labelOf(genders, member.gender)}</Detail>
        </DetailPanel>
        <DetailPanel title="Trainer Info">
          <Detail label="Trainer Name">{trainer?.name}</Detail>
          <Detail label="Mobile Number">{trainer?.phone}</Detail>
          <Detail label="Trainer Since">{formatDate(trainer?.created_at, DAY)}</Detail>
        </DetailPanel>
        <AttributesPanel stored={member.custom_attributes} />
      </SimpleGrid>
    </Group>
  );
}

/*
 * Draws one membership in two columns: on the left its party and members above its billing cycle,
 * on the right a table of its lines. The whole record comes in as a prop and each card picks its
 * own part, so the cards share no state. Names in the first card open dialogs, and what a user can
 * reach from there depends on rights read from the session.
 */
import { Grid, Paper, Stack, Table, Text, Title } from "@mantine/core";
import { lastDayOf } from "#shared/memberships/cycles.ts";
import type { MembershipGraph, MembershipLine } from "#shared/records/index.ts";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { Detail, DetailPanel } from "#ui/core/kit/figures/Detail.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { selectIsStaff, selectMayAccess } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { PartyDetailsDialog, PartyHeaderStats } from "#ui/parties/index.ts";
import { dayText } from "../columns.tsx";
import { MemberDetailDialog } from "../members/details/MemberDetailDialog.tsx";
import { LinkedName, PackageLink } from "./LinkedName.tsx";
import { linesOf, membersOf } from "./membersAndLines.ts";

interface CardProps {
  membership: MembershipGraph;
}

/**
 * The dialogs get ids instead of records. The party's name opens its dialog only with the
 * "parties" right, as LinkedName otherwise gets no onOpen. Member names get one regardless.
 */
function MemberPartyDetailTabs({ membership }: CardProps) {
  const { party } = membership;
  const members = membersOf(membership);
  const seesParties = useAppSelector(selectMayAccess)({ right: "parties" });
  const isStaff = useAppSelector(selectIsStaff);
  // The party's figures go into the member dialog only for users who have the "parties" right and
  // are not staff. The selectors run above, during render, since hooks cannot be called inside the
  // click handlers.
  const summary = party && seesParties && !isStaff && <PartyHeaderStats party={party} />;
  const openParty = (partyId: number) =>
    openDialog((close) => <PartyDetailsDialog partyId={partyId} onClose={() => close()} />);
  const openMember = (memberId: number) =>
    openDialog((close) => <MemberDetailDialog memberId={memberId} summary={summary} onClose={() => close()} />);
  return (
    <DetailPanel title="Party & Member">
      <Detail label="Party">
        <LinkedName
          name={party?.name}
          label="Open party details"
          onOpen={party && seesParties ? () => openParty(party.id) : undefined}
        />
        <Text c="dimmed">{party?.phone_number || "-"}</Text>
      </Detail>
      <Detail label="Member">
        {members.length > 0 && (
          <Stack gap={4}>
            {members.map(({ id, member_name }) => (
              <LinkedName key={id} name={member_name} label="Open member details" onOpen={() => openMember(id)} />
            ))}
          </Stack>
        )}
      </Detail>
    </DetailPanel>
  );
}

/**
 * bill_queue may be missing, so its dates can reach dayText as undefined. The cycle's end goes
 * through lastDayOf, as the list's Expiry Date does, so both screens name the same day.
 */
function BillingCycleCard({ membership: { status, start_date, bill_queue: cycle } }: CardProps) {
  return (
    <DetailPanel title="Billing Cycle" note={status === "pending" ? translate("(estimated)") : undefined}>
      <Detail label="Subscription Started From">
        {start_date && (
          <>
            {translate("Since")}{" "}
            <Text span inherit textWrap="nowrap">
              {dayText(start_date)}
            </Text>
          </>
        )}
      </Detail>
      <Detail label="Next Bill Date">{dayText(cycle?.next_bill_date)}</Detail>
      <Detail label="Cycle Start Date">{dayText(cycle?.cycle_start_date)}</Detail>
      <Detail label="Cycle End Date">{dayText(lastDayOf(cycle?.cycle_end_date))}</Detail>
    </DetailPanel>
  );
}

/**
 * Sets the order of the rows: plans, then addons, then setup fees. A line whose type is missing
 * here would get no row in the table.
 */
const lineKinds: { type: MembershipLine["type"]; label: string }[] = [
  { type: "plan", label: "Plan" },
  { type: "addon", label: "Addon" },
  { type: "setup_fee", label: "Setup Fee" },
];

function LineRow({ line, name }: { line: MembershipLine; name: string }) {
  return (
    <Table.Tr>
      <Table.Th scope="row">{name}</Table.Th>
      <Table.Td>
        <Detail label="Name">
          <PackageLink line={line} />
        </Detail>
      </Table.Td>
      <Table.Td>
        <Detail label="Code">{line.product?.code}</Detail>
      </Table.Td>
      <Table.Td>
        <Detail label="Amount">
          <PriceText roundOff price={line.price} />
        </Detail>
      </Table.Td>
    </Table.Tr>
  );
}

/**
 * A label is numbered only when its kind has several lines: two addons become "Addon 1" and "Addon
 * 2", while a lone plan stays "Plan". Kinds without lines add no rows.
 */
function LinkedItemsCard({ membership }: CardProps) {
  // The first plan alone supplies the Package row, which names the parent product. Every plan,
  // this one included, still gets its own row below; without a plan the Package row is left out.
  const [plan] = linesOf(membership, "plan");
  return (
    <Paper withBorder component="section" aria-label={translate("Details")} p="md">
      <Title order={3} fz="md" mb="xs">
        {translate("Details")}
      </Title>
      <Table horizontalSpacing={4}>
        <Table.Tbody>
          {plan && (
            <Table.Tr>
              <Table.Th scope="row">{translate("Package")}</Table.Th>
              <Table.Td colSpan={3} fw={500}>
                <PackageLink line={plan} name={plan.product?.parent_product?.name ?? null} />
              </Table.Td>
            </Table.Tr>
          )}
          {lineKinds.flatMap(({ type, label }) =>
            linesOf(membership, type).map((line, index, lines) => (
              <LineRow
                key={line.id}
                line={line}
                name={lines.length > 1 ? `${translate(label)} ${index + 1}` : translate(label)}
              />
            )),
          )}
        </Table.Tbody>
      </Table>
    </Paper>
  );
}

export function SubscriptionOverview({ membership }: CardProps) {
  // The two spans fill the grid's twelve columns.
  return (
    <Grid gap="sm">
      <Grid.Col span={5}>
        <Stack gap="sm">
          <MemberPartyDetailTabs membership={membership} />
          <BillingCycleCard membership={membership} />
        </Stack>
      </Grid.Col>
      <Grid.Col span={7}>
        <LinkedItemsCard membership={membership} />
      </Grid.Col>
    </Grid>
  );
}

/*
 * Builds the club dashboard by role: staff get an attendance prompt, others get figures, charts
 * and today's cards, and both get the slot overview. `ClubDashboard` reads one summary for the
 * period and shares it between metric cards and the memberships card, while the renewals tile runs
 * a query of its own. The check-in button opens the same dialog from either view.
 */
import { Group, Paper, Text, Title } from "@mantine/core";
import { IconCalendar, IconCoins, IconRefreshAlert, IconUserCheck, IconUserPlus, IconUsers } from "@tabler/icons-react";
import { formatAmount } from "#shared/values/money.ts";
import { ToolButton } from "#ui/core/kit/buttons.tsx";
import { openDialog } from "#ui/core/kit/dialogs/openDialog.tsx";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { useFormatPrice } from "#ui/core/kit/figures/PriceText.tsx";
import type { Period } from "#ui/core/kit/period/usePeriod.ts";
import { EmptyState, ReadFailure } from "#ui/core/kit/states.tsx";
import { selectIsStaff } from "#ui/core/session/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { ManualAttendanceDialog, membershipMetrics } from "#ui/memberships/index.ts";
import { DashboardFrame } from "../DashboardFrame.tsx";
import { boundsOf, PeriodBar, SalesRevenueChartCard, useTileFigures } from "../periodBlocks.tsx";
import { ClubTodayCards } from "./ClubTodayCards.tsx";
import { MembershipsThisMonth } from "./MembershipsThisMonth.tsx";
import { clubSummary } from "./store.ts";
import { TodaySlotOverview } from "./TodaySlotOverview.tsx";

/**
 * Least height of the two cards in the chart row. For the memberships card it replaces the 300
 * that `ChartCard` sets by default.
 */
const CHART_HEIGHT = 240;

function CheckInButton() {
  const open = () => void openDialog((close) => <ManualAttendanceDialog onClose={close} />);
  return <ToolButton primary label="Manual Attendance" icon={IconUserCheck} onClick={open} />;
}

/**
 * The query takes no period, so the tile keeps its figures when the period changes. A failure
 * shows as the card's own note, so it leaves the figures of the summary alone.
 */
function RenewalsDueTile() {
  const formatPrice = useFormatPrice();
  const { data: metrics, error } = useQuery(membershipMetrics);
  const data = metrics?.current;
  // This also runs before the data is there; the result is then not shown, because `trend` needs
  // `data`.
  const worth = formatPrice(data?.renewalsDueAmount);
  return (
    <MetricCard
      label="Renewals Due"
      icon={IconRefreshAlert}
      color="red"
      value={data ? formatAmount(data.renewalsDueCount) : "-"}
      note={error && translate(error)}
      trend={data && { text: worth, color: "#6B7280", tooltip: `${translate("Renewals Worth:")} ${worth}` }}
    />
  );
}

function ClubDashboard({ period }: { period: Period }) {
  // Kept as a whole object because `MembershipsThisMonth` takes the query, not just its data. The
  // metric cards read `data` with `?.`, since they are drawn before it has arrived.
  const summary = useQuery(clubSummary, boundsOf(period));
  const { count, money } = useTileFigures(period);
  const { data } = summary;
  // While the period is incomplete, only the two chart cards give way to the prompt for dates; the
  // other cards stay.
  return (
    <>
      <PeriodBar period={period} />
      <ReadFailure error={summary.error} />
      <SummaryStrip>
        <MetricCard
          label="Membership revenue"
          icon={IconCoins}
          {...money(data?.revenueOfSubscription, data?.previousRevenue)}
        />
        <MetricCard
          label="Active Members"
          icon={IconUsers}
          color="green"
          {...count(data?.activeMembers, data?.activeMembersLastMonth)}
        />
        <RenewalsDueTile />
        <MetricCard
          label="New Members"
          icon={IconUserPlus}
          color="orange"
          {...count(data?.newMembers, data?.totalActivationForPreviousPeriod)}
        />
      </SummaryStrip>
      <Group flex={1} mah={440} gap="sm" align="stretch" wrap="nowrap">
        {period.isComplete ? (
          <>
            <SalesRevenueChartCard period={period} mih={CHART_HEIGHT} />
            <MembershipsThisMonth query={summary} mih={CHART_HEIGHT} />
          </>
        ) : (
          <EmptyState icon={IconCalendar} message="Select dates" />
        )}
      </Group>
      <ClubTodayCards action={<CheckInButton />} />
    </>
  );
}

/** Staff see no figures. */
function FrontDesk() {
  return (
    <Paper withBorder p="lg">
      <Group justify="space-between">
        <div>
          <Title order={2} size="h3">
            {translate("Membership Attendance")}
          </Title>
          <Text c="dimmed">{translate("Quickly record a member's check-in for today.")}</Text>
        </div>
        <CheckInButton />
      </Group>
    </Paper>
  );
}

/**
 * Staff get no transactions panel either, whatever the screen width. `ClubDashboard` is not
 * mounted for them, so the reads it starts do not run.
 */
export default function ClubDashboardPage() {
  const isStaff = useAppSelector(selectIsStaff);
  return (
    <DashboardFrame withoutTransactions={isStaff}>
      {(period) => (
        <>
          {isStaff ? <FrontDesk /> : <ClubDashboard period={period} />}
          <TodaySlotOverview />
        </>
      )}
    </DashboardFrame>
  );
}

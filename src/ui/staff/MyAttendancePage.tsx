/*
 * Shows signed-in users their own leave figures above one of two sections, attendance or leave
 * requests. The address decides which section is open, and choosing a tab only navigates. The
 * leave section gets the refresh of the balances, so that a change made there can update the
 * figures above it.
 */
import { Tabs } from "@mantine/core";
import { IconCalendarCheck, IconCalendarMinus, IconScale } from "@tabler/icons-react";
import { useLocation, useNavigate, useParams } from "react-router";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ReadFailure } from "#ui/core/kit/states.tsx";
import { selectUserId } from "#ui/core/session/selectors.ts";
import { useSettings } from "#ui/core/settings/selectors.ts";
import { useAppSelector } from "#ui/core/store/hooks.ts";
import { translate } from "#ui/i18n/index.ts";
import { SessionHistory } from "./attendance/SessionHistory.tsx";
import { MyLeaveRequests } from "./leave/MyLeaveRequests.tsx";
import { useYearBalances } from "./leave/queries.ts";

export default function MyAttendancePage() {
  const navigate = useNavigate();
  // Each navigation brings a new key, even one to the same path. As the key of SessionHistory it
  // makes that section start afresh.
  const { key } = useLocation();
  // A missing or unknown tab falls back to attendance.
  const tab = useParams().tab === "leaverequests" ? "leaverequests" : "attendance";
  // Hooks can't be skipped, so 0 stands in while there is no user id.
  const staffId = useAppSelector(selectUserId) ?? 0;
  // Used when the balance has no allowance of its own, for instance before it has loaded.
  const { allowed_leaves } = useSettings();
  const balances = useYearBalances(staffId);
  const balance = balances.data?.[0];
  // An empty string, null and undefined become a dash, while 0 stays 0.
  const days = (value: string | number | null | undefined) => ({
    value: value === "" ? "—" : (value ?? "—"),
    note: translate("days"),
  });

  return (
    <Page title="My Attendance">
      <SummaryStrip>
        <MetricCard
          label="Allowed Leaves"
          icon={IconCalendarCheck}
          {...days(balance?.allowed_leave ?? allowed_leaves)}
        />
        <MetricCard label="Leave Balance" icon={IconScale} color="green" {...days(balance?.leave_balance)} />
        <MetricCard label="Loss of Pay (LOP)" icon={IconCalendarMinus} color="red" {...days(balance?.lop)} />
      </SummaryStrip>
      <ReadFailure error={balances.error} />
      <Tabs value={tab} onChange={(key) => navigate(`/shared/Myattendance/${key}`)}>
        <Tabs.List aria-label={translate("My Attendance sections")}>
          <Tabs.Tab value="attendance">{translate("Attendance")}</Tabs.Tab>
          <Tabs.Tab value="leaverequests">{translate("Leave Requests")}</Tabs.Tab>
        </Tabs.List>
      </Tabs>
      {tab === "attendance" ? (
        <SessionHistory key={key} staffId={staffId} />
      ) : (
        <MyLeaveRequests staffId={staffId} onChange={balances.refresh} />
      )}
    </Page>
  );
}

import { useEffect, useEffectEvent, useMemo, useRef } from "react";
import { useLocation } from "react-router";
import type { NotificationState } from "#shared/notifications/destinations.ts";
import type { LeaveRequest } from "#shared/records/staff.ts";
import { reportPeriodRange } from "#shared/time/periods.ts";
import { bridge } from "#ui/core/bridge.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { useKeptUsers } from "../users/store.ts";
import { type LeaveRow, leaveRows } from "./rows.ts";
import { leaveBalances, leaveRequests } from "./store.ts";

/** Reads again when a notification arrives, whether as a toast or on the desktop, and when one is opened. */
function useRefreshOnNotice(refresh: () => unknown): void {
  const reload = useEffectEvent(refresh);
  const { key } = useLocation();
  const seenKey = useRef(key);
  useEffect(() => bridge.notificationHistory.onChanged(() => reload()), []);
  useEffect(() => {
    if (seenKey.current !== key) reload();
    seenKey.current = key;
  }, [key]);
}

/** The leave requests as the lists show them: one user's or everybody's, led by the one that a notice named. */
export function useLeaveRows(staffId?: number) {
  const query = useQuery(leaveRequests);
  const users = useKeptUsers();
  const noticedId = (useLocation().state as NotificationState | null)?.leaveRequestId;
  useRefreshOnNotice(query.refresh);
  const rows = useMemo<LeaveRow[] | undefined>(
    () => query.data && leaveRows(query.data, users, { staffId, noticedId }),
    [query.data, users, staffId, noticedId],
  );
  return { query, rows, isNoticed: ({ id }: LeaveRequest) => String(id) === String(noticedId) };
}

/** This calendar year's leave figures of one user, or of everybody. */
export function useYearBalances(staffId?: number) {
  const query = useQuery(leaveBalances, { ...reportPeriodRange({ reportPeriod: "current-year" }), staffId });
  useRefreshOnNotice(query.refresh);
  return query;
}

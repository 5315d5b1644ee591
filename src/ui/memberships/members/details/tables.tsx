/*
 * Holds the tables for a member's subscriptions and training plans. Each component reads its rows
 * by the member's id, hands them with a fixed set of columns to the table hook, and gives the
 * query to the drawn table too. The plans are numbered on the way.
 */
import { useMemo } from "react";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { LightMembership, TrainingPlanGraph } from "#shared/records/index.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { LoadingState } from "#ui/core/kit/states.tsx";
import { dateColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { PlanTypeBadge } from "#ui/training/index.ts";
import { billedColumn, dayColumn } from "../../columns.tsx";
import { getUpcomingDueDate } from "../../list/dueState.ts";
import { memberMemberships } from "../../list/store.ts";
import { memberPlans } from "../store.ts";

/**
 * Used for both the column's value and its badge, so the two can't disagree.
 */
const statusOf = (row: LightMembership) => paymentStatus(row.bill_total, row.bill_paid);

/**
 * The columns depend on no props, so they are built once here and the table hook gets the same
 * array on each render.
 */
const membershipColumns = [
  nameColumn<LightMembership>("Package", (row) => row.package_name),
  nameColumn<LightMembership>("Plan", (row) => row.plan_name),
  textColumn<LightMembership>("Subscription Number", (row) => row.subscription_number),
  dayColumn<LightMembership>("Upcoming Due", getUpcomingDueDate),
  billedColumn("Total Amount"),
  textColumn<LightMembership>("Status", statusOf, { cell: (row) => <PaymentStatusBadge status={statusOf(row)} /> }),
  dayColumn<LightMembership>("Created At", (row) => row.created_at),
];

export function MemberSubscriptionsTable({ memberId }: { memberId: number }) {
  // This is the same query, with the same argument, that the detail dialog fetches before it
  // deletes a member.
  const query = useQuery(memberMemberships, memberId);
  const table = useTable(query.data, membershipColumns);
  return <DataTable label="Subscription" table={table} query={query} empty="No subscriptions found." fill />;
}

/**
 * The serial is no part of the stored plan. It is added for display.
 */
type NumberedPlan = TrainingPlanGraph & { serial: number };

const planColumns = [
  textColumn<NumberedPlan>("#", (plan) => plan.serial, { width: 50 }),
  nameColumn<NumberedPlan>("Plan Title", (plan) => plan.title),
  textColumn<NumberedPlan>("Type", (plan) => plan.type, { cell: (plan) => <PlanTypeBadge type={plan.type} /> }),
  dateColumn<NumberedPlan>("Created At", (plan) => plan.created_at),
];

export function MemberTrainingPlans({ memberId }: { memberId: number }) {
  const query = useQuery(memberPlans, memberId);
  // Numbers follow the order in which the plans were read, starting at 1: the plan at index 2
  // becomes 3. They are set before the table gets the rows, so a row keeps its number wherever the
  // table puts it.
  const plans = useMemo(() => query.data?.map((plan, index) => ({ ...plan, serial: index + 1 })), [query.data]);
  const table = useTable(plans, planColumns);
  // Testing the plans first keeps the table on screen while plans that were read before are loaded
  // again. After a failed first read, loading is over and the table is drawn with the query.
  if (!plans && query.loading) return <LoadingState message="Loading training plans..." />;
  return <DataTable label="Training Plans" table={table} query={query} empty="No training plans found" fill />;
}

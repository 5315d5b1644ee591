/*
 * Shows the memberships in a table with filters, under a strip of key figures, and opens a dialog
 * for the row clicked. The page holds the id of the opened membership and reads the location's
 * state, which can ask for a dialog or name a membership to put first. The inner list reads the
 * rows and sorts them, and its cells take their payment tags from dueState.
 */
import { Badge, Group, Text } from "@mantine/core";
import { useEffect, useMemo, useState } from "react";
import { useLocation, useNavigate } from "react-router";
import { lastDayOf } from "#shared/memberships/cycles.ts";
import type { LightMembership } from "#shared/records/index.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, byText, dateColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useAppDispatch } from "#ui/core/store/hooks.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { recordsChanged } from "#ui/core/store/sharedSlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { billedColumn, createdAtColumn, dayText, membersColumn, planOf } from "../columns.tsx";
import { MembershipDialog } from "../details/MembershipDialog.tsx";
import { getPaymentTag, isHeldUp, paymentTags } from "./dueState.ts";
import { MembershipSummaryStrip } from "./MembershipSummaryStrip.tsx";
import { statusLooks } from "./statuses.ts";
import { membershipList } from "./store.ts";

function NumberCell({ row }: { row: LightMembership }) {
  const look = statusLooks[row.status];
  return (
    <>
      {row.subscription_number || "-"}
      {look && (
        <Text size="xs" c={`${look.color}.8`}>
          {translate(look.label)}
        </Text>
      )}
    </>
  );
}

/**
 * A payment date shows under Paid alone. The red line can stand under Partial or Overdue, since
 * isHeldUp asks for a part payment and not for the day it was due.
 */
function PaymentCell({ row }: { row: LightMembership }) {
  const { value, label, color } = getPaymentTag(row);
  return (
    <>
      <Badge color={color}>{translate(label)}</Badge>
      {value === "Paid" && row.last_paid_date && (
        <Text size="xs" c="dimmed" textWrap="nowrap">{`${translate("Paid on:")} ${dayText(row.last_paid_date)}`}</Text>
      )}
      {isHeldUp(row) && (
        <Text size="xs" c="red.8" textWrap="nowrap">
          {translate("Gets no bills")}
        </Text>
      )}
    </>
  );
}

/**
 * The Status column reads the tag's value and its filter offers paymentTags, the very list that
 * getPaymentTag returns from, so options and values match.
 */
const columns = [
  membersColumn<LightMembership>(),
  textColumn<LightMembership>("TXN NO", (row) => row.subscription_number, {
    ...byText,
    width: 130,
    cell: (row) => <NumberCell row={row} />,
  }),
  nameColumn<LightMembership>("Plan", planOf, byText),
  dateColumn<LightMembership>("Expiry Date", (row) => lastDayOf(row.cycle_end_date), {
    ...byDay,
    cell: (row) => dayText(lastDayOf(row.cycle_end_date), "DD/MM/YY"),
  }),
  billedColumn("grand total", { ...byText, width: 140 }),
  textColumn<LightMembership>("Status", (row) => getPaymentTag(row).value, {
    width: 140,
    sortable: false,
    filter: { kind: "select", placeholder: "All", options: paymentTags },
    cell: (row) => <PaymentCell row={row} />,
  }),
  createdAtColumn<LightMembership>(),
];

/** What a link to the list may put in the location's state. */
interface ListState {
  openSubscriptionId?: number;
  notificationResourceId?: number | string;
}

/** The membership that a notification names stands first. */
function MembershipList({ notifiedId, onOpen }: { notifiedId?: number; onOpen(id: number): void }) {
  const dispatch = useAppDispatch();
  const navigate = useNavigate();
  const query = useQuery(membershipList);
  // Puts the named membership first and leaves the rest in their order, as the sort is stable:
  // with notifiedId 9, ids 7, 5, 9 become 9, 7, 5. Without one each comparison gives 0. toSorted
  // copies, so the query's own array stays untouched.
  const rows = useMemo(
    () => query.data?.toSorted((a, b) => Number(b.id === notifiedId) - Number(a.id === notifiedId)),
    [query.data, notifiedId],
  );
  const table = useTable(rows, columns);
  const create = (
    <CreateButton label="Create Membership" onClick={() => navigate("/subscription/createSubscription")} />
  );
  // Refreshing reports "subscription" as changed, a name that both the list and the figures above
  // it watch.
  return (
    <Page
      title="Memberships"
      beside={<RefreshButton disabled={query.loading} onClick={() => dispatch(recordsChanged(["subscription"]))} />}
      actions={create}
    >
      <MembershipSummaryStrip isListRead={query.data !== undefined} />
      <Group justify="flex-end">
        <ResetButton onClick={table.resetFilters} />
      </Group>
      <DataTable
        label="Memberships"
        table={table}
        query={query}
        empty="No memberships found. Please create a new membership."
        isHighlighted={({ id }) => id === notifiedId}
        onRowClick={({ id }) => onOpen(id)}
        fill
      />
    </Page>
  );
}

export default function MembershipListPage() {
  const navigate = useNavigate();
  // The key differs for each navigation, so a second notification about the same membership still
  // remounts the list. Without a notification the list gets no key and keeps its state.
  const { key, state } = useLocation();
  const { openSubscriptionId, notificationResourceId }: ListState = state ?? {};
  // Missing, zero or unreadable ids all end as undefined: Number(undefined) is NaN, which || turns
  // away, while "12" becomes 12.
  const notifiedId = Number(notificationResourceId) || undefined;
  const [openedId, setOpenedId] = useState<number>();

  // The id moves into component state before the location is replaced, so the dialog stays open.
  // The new location carries no state, so the next run finds no id and returns.
  useEffect(() => {
    if (!openSubscriptionId) return;
    setOpenedId(openSubscriptionId);
    // The location forgets the membership, or coming back to this page would open it again.
    void navigate(".", { replace: true });
  }, [openSubscriptionId, navigate]);

  return (
    <>
      {/* Each notification starts the list without filters. */}
      <MembershipList key={notifiedId && key} notifiedId={notifiedId} onOpen={setOpenedId} />
      {openedId && <MembershipDialog id={openedId} onClose={() => setOpenedId(undefined)} />}
    </>
  );
}

/*
 * Shows one voucher list, of a single family or of a whole side, for a chosen period. The period
 * drives the query, its rows go through the notified-first ordering into the table, and the rows
 * that the table's filters leave go on to the figures above it, so these hooks build on each other
 * in that order. A notification id in the navigation state widens the starting period and
 * highlights its record.
 */
import { Group, Loader, Text } from "@mantine/core";
import { useMemo } from "react";
import { useLocation, useNavigate } from "react-router";
import type { NotificationState } from "#shared/notifications/destinations.ts";
import type { LightVoucher } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { CreateButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import { usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { moveRecordToFront } from "#ui/core/kit/table/arrange.ts";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import {
  combinedLists,
  createPath,
  familyOf,
  isCombined,
  type ListType,
  listPath,
  typesOf,
  viewPath,
} from "../families.ts";
import type { ViewState } from "../view/viewedVoucher.ts";
import { offerColumns, voucherColumns } from "./columns.tsx";
import { sideListVouchers } from "./store.ts";
import { useListFigures } from "./useListFigures.ts";
import { useVoucherList } from "./useVoucherList.ts";
import { VoucherSummaryStrip } from "./VoucherSummaryStrip.tsx";
import { VoucherTypeTabs } from "./VoucherTypeTabs.tsx";

const combinedHeadings = { all_sales: { title: "All Sales" }, all_purchase: { title: "All Purchase" } };

function VoucherList({ list, notifiedId }: { list: ListType; notifiedId?: number }) {
  const navigate = useNavigate();
  // For a combined list one voucher type stands in: its family supplies the columns, the side of
  // the tabs and the type that the figures count.
  const family = familyOf(isCombined(list) ? combinedLists[list] : list);
  // A notified voucher can be older than this month, so the list then opens on all time. `reset`
  // goes to the current month in either case.
  const period = usePeriod(notifiedId ? "all-time" : "current-month");
  const { rows, summary, isPartial, ...query } = useVoucherList(list, family.type, period);
  const ordered = useMemo(() => rows && moveRecordToFront(rows, notifiedId), [rows, notifiedId]);
  const table = useTable(ordered, family.takesPayment ? voucherColumns : offerColumns);
  // After a failed or unfinished read the rows cannot be counted as the period, and
  // `useListFigures` then gives no figures for a filtered table.
  const isWhole = !isPartial && !query.error;
  const anyOfList = { types: typesOf(list), page: { offset: 0, limit: 1 } };
  // Asked only when the period turns out empty, and then for a single row of any time. One row
  // back means that just this period is empty; none means that the list has no voucher at all, and
  // the table invites the user to create one. While the answer is pending, `undefined === 0` is
  // false and no invitation shows.
  const isNew = useQuery(sideListVouchers, rows?.length === 0 ? anyOfList : skip).data?.length === 0;
  const listed = { type: family.type, bounds: period.bounds, rows, isWhole, summary };
  const figures = useListFigures(listed, table.rows);

  function reset() {
    period.choose("current-month");
    table.resetFilters();
  }

  function open(row: LightVoucher) {
    // The path is made from the row's own type, since a combined list mixes types, while
    // `returnTo` keeps the list that was left.
    const state: ViewState = { returnTo: listPath(list), isServiceInvoice: isFlagOn(row.is_service) };
    void navigate(viewPath(row.type, row.id), { state });
  }

  const create = <CreateButton label={family.button} onClick={() => navigate(createPath(list))} />;
  return (
    <Page
      title={isCombined(list) ? combinedHeadings[list].title : family.titles.list}
      beside={<RefreshButton onClick={query.refresh} />}
    >
      <VoucherTypeTabs side={family.side} action={!isCombined(list) && create} />
      <Group gap="sm" wrap="nowrap">
        <PeriodFilter period={period} />
        <Group gap="sm" ml="auto" wrap="nowrap">
          {isPartial && (
            <Group role="status" gap="xs" wrap="nowrap">
              <Loader size={14} />
              <Text c="dimmed">{translate("Loading older transactions")}</Text>
            </Group>
          )}
          <ResetButton label="Reset" onClick={reset} />
        </Group>
      </Group>
      <VoucherSummaryStrip figures={figures} period={period.key} />
      <DataTable
        label="Transactions"
        table={table}
        query={query}
        empty={isNew ? "Create your First Transaction to Start Seeing your Data." : undefined}
        onRowClick={open}
        isHighlighted={(row) => row.id === notifiedId}
        fill
      />
    </Page>
  );
}

/** The list of every family and of both sides. Each visit starts afresh, also one made from the list itself. */
export function VoucherListPage({ list }: { list: ListType }) {
  // React Router gives each navigation its own location key. Used as the React key it remounts
  // `VoucherList`, so period and filters are set up anew and a new notification id takes effect.
  const { key, state } = useLocation();
  // A missing id becomes NaN, and `||` turns NaN and 0 into undefined; "42" becomes 42.
  const notifiedId = Number((state as NotificationState | null)?.notificationResourceId) || undefined;
  return <VoucherList key={key} list={list} notifiedId={notifiedId} />;
}

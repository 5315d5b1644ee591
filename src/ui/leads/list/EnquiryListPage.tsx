/*
 * Shows the leads in a table that a follow-up period narrows, and exports them. The page component
 * takes the id of a notified lead from the route's state and mounts the list under the location's
 * key. The list passes the query's rows through the period filter, moves the notified lead to the
 * front and hands the result to the table, which highlights that row. The export does not follow
 * this path: it takes the query's data as it came, whatever the period.
 */
import { Group, Text } from "@mantine/core";
import { useMemo } from "react";
import { useLocation } from "react-router";
import type { NotificationState } from "#shared/notifications/destinations.ts";
import type { LightLead } from "#shared/records/index.ts";
import { formatDate, formatDateTime } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { CreateButton, ExportButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { exportRowsAsCsv, withExportStamp } from "#ui/core/kit/download.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { ReportDateRangePicker, ReportPeriodSelect } from "#ui/core/kit/period/PeriodFilter.tsx";
import { usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { moveRecordToFront } from "#ui/core/kit/table/arrange.ts";
import { byDay, byText, dateColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { openLead } from "../details/EnquiryDetailsModal.tsx";
import { followUpDay, followUpsWithin } from "../followUps.ts";
import { openLeadForm } from "../LeadDialog.tsx";
import { LeadStatusTag, leadStatusText } from "../LeadStatusTag.tsx";
import { leadList } from "../store.ts";

/**
 * The follow-up column reads its value through followUpDay, as the period filter does, so a row
 * shows the same day that let it in.
 */
const columns = [
  nameColumn<LightLead>("Name", (lead) => lead.name, byText),
  textColumn<LightLead>("Mobile", (lead) => lead.mobile, { ...byText, width: 140 }),
  dateColumn<LightLead>("Follow-up Date", followUpDay, { ...byDay, width: 160 }),
  textColumn<LightLead>("Lead Status", leadStatusText, {
    ...byText,
    width: 150,
    cell: (lead) => <LeadStatusTag lead={lead} />,
  }),
  nameColumn<LightLead>("Product", (lead) => lead.product_name, byText),
  dateColumn<LightLead>("Created On", (lead) => lead.created_at, {
    ...byDay,
    width: 210,
    cell: (lead) => <SyncStatusCell row={lead}>{formatDateTime(lead.created_at) || "-"}</SyncStatusCell>,
  }),
];

/**
 * The default covers a click before the first rows have arrived, when the query's data is still
 * undefined.
 */
function exportLeads(leads: readonly LightLead[] = []) {
  const records = leads.map(({ id, name, mobile, product_id, followup_date, lead_status, product_name, status }) => {
    const cells = { id, name, mobile, product_id, followup_date, lead_status, product: product_name, status };
    // Null, an empty string and 0 are all written as "-".
    return Object.fromEntries(Object.entries(cells).map(([column, value]) => [column, value || "-"]));
  });
  exportRowsAsCsv(records, withExportStamp("enquiries"));
}

/**
 * Only the first ten characters of a bound count, so "2026-03-06 00:00:00" is shown as its day. A
 * missing bound becomes "…", which keeps the open side of a range visible.
 */
const rangeText = ({ startDate, endDate }: PeriodBounds) =>
  [startDate, endDate].map((bound) => formatDate(bound?.slice(0, 10)) || "…").join(" – ");

function LeadList({ notifiedId }: { notifiedId?: number }) {
  const query = useQuery(leadList);
  const period = usePeriod("all-time");
  const bounds = period.key === "custom" ? period.custom : period.bounds;
  // The period filter runs first, so the notified lead can come to the front only when the period
  // lets it in. Rows stay undefined until the query has data.
  const rows = useMemo(
    () => query.data && moveRecordToFront(followUpsWithin(query.data, bounds), notifiedId),
    [query.data, bounds, notifiedId],
  );
  const table = useTable(rows, columns);

  // The period and the column filters are held apart, one by usePeriod and the other by the table,
  // so both have to be reset.
  function reset() {
    period.reset();
    table.resetFilters();
  }

  return (
    <Page
      title="Leads"
      beside={<RefreshButton onClick={query.refresh} />}
      actions={
        <>
          <ExportButton onClick={() => exportLeads(query.data)} />
          <CreateButton label="Create Lead" onClick={() => openLeadForm()} />
        </>
      }
    >
      <Group gap="sm" wrap="nowrap">
        <ReportPeriodSelect value={period.key} onChange={period.choose} />
        {period.key === "custom" && <ReportDateRangePicker allowsFuture value={bounds} onChange={period.setCustom} />}
        <Text mr="auto">
          <Text span inherit c="dimmed" mr="xs">
            {translate("Follow-up Date Range")}
          </Text>
          {period.key === "all-time" ? translate("All Time") : rangeText(bounds)}
        </Text>
        <ResetButton label="Reset" onClick={reset} />
      </Group>
      <DataTable
        label="Leads"
        table={table}
        query={query}
        onRowClick={openLead}
        isHighlighted={(lead) => lead.id === notifiedId}
        fill
      />
    </Page>
  );
}

/** Every arrival starts afresh, so that no filter hides the lead of a notification. */
export default function EnquiryListPage() {
  // The router gives each navigation its own key. A new key mounts LeadList anew and with it drops
  // the period and the filters, even when the address is the same.
  const { key, state } = useLocation();
  // A missing id turns into NaN and then, like 0, into undefined, which equals no lead's id, so no
  // row is highlighted.
  const notifiedId = Number((state as NotificationState | null)?.notificationResourceId) || undefined;
  return <LeadList key={key} notifiedId={notifiedId} />;
}

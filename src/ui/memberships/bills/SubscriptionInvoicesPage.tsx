/*
 * Lists the membership bills, exports them as CSV and opens one on a click. The query's rows go
 * through useTable, and both the drawn table and the export work from its result. The export
 * therefore holds the table's current rows, not the whole query.
 */
import { Group } from "@mantine/core";
import { useNavigate } from "react-router";
import type { LightMembershipBill as Bill } from "#shared/records/index.ts";
import { ExportButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { exportRowsAsCsv } from "#ui/core/kit/download.ts";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, byText, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { billStatusColumn, billStatusOf, createdAtColumn, dayText, membersColumn, namesOf } from "../columns.tsx";
import { billList } from "./store.ts";

const columns = [
  dateColumn<Bill>("TXN DATE", (bill) => bill.voucher_date, byDay),
  membersColumn<Bill>(),
  textColumn<Bill>("TXN NO", (bill) => bill.voucher_number, { ...byText, width: 140 }),
  moneyColumn<Bill>("grand total", (bill) => bill.grand_total, { ...byText, width: 115 }),
  moneyColumn<Bill>("Paid Amount", (bill) => bill.paid_amount, { ...byText, width: 115 }),
  billStatusColumn<Bill>(),
  createdAtColumn<Bill>(),
];

/**
 * One bill as an export record. The status comes from billStatusOf, as on the bill's own page,
 * while the amounts and the creation time go out as they are stored.
 */
const exported = (bill: Bill) => ({
  ID: bill.id,
  Date: dayText(bill.voucher_date),
  Member: namesOf(bill),
  TxnNo: bill.voucher_number,
  GrandTotal: bill.grand_total,
  PaidAmount: bill.paid_amount,
  Status: billStatusOf(bill),
  CreatedAt: bill.created_at,
});

export default function SubscriptionInvoicesPage() {
  const navigate = useNavigate();
  const query = useQuery(billList);
  // The starting order names its column by header text, so "Created At" has to stay equal to the
  // header that createdAtColumn sets. Descending puts the newest bill first.
  const table = useTable(query.data, columns, { header: "Created At", descending: true });
  // The button is off while the table has no rows, so no empty file is written.
  const exports = (
    <ExportButton
      disabled={table.rows.length === 0}
      onClick={() => exportRowsAsCsv(table.rows.map(exported), "Manage Invoices")}
    />
  );
  return (
    <Page title="Manage Invoices" beside={<RefreshButton onClick={query.refresh} />} actions={exports}>
      <Group justify="flex-end">
        <ResetButton onClick={table.resetFilters} />
      </Group>
      <DataTable
        label="Invoices"
        table={table}
        query={query}
        empty="No Invoice found. Please create a new Invoice."
        onRowClick={({ id }) => navigate(`/subscription/allInvoices/${id}`)}
        fill
      />
    </Page>
  );
}

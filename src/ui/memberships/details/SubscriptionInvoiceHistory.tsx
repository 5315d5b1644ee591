/*
 * Lists the bills of one membership in a table, thirty to a page, and takes a click on a row to
 * that bill's own page. The component fetches nothing: it joins the bills handed to it with the
 * fixed columns.
 */
import { useNavigate } from "react-router";
import type { BillWithLines as Bill } from "#shared/records/index.ts";
import { byDay, byText, dateTimeColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { billStatusColumn, dayColumn } from "../columns.tsx";

/**
 * Stands outside the component, so useTable gets the same array on each render.
 */
const columns = [
  { ...dayColumn<Bill>("Date", (bill) => bill.voucher_date), ...byDay, width: 150 },
  textColumn<Bill>("Voucher Number", (bill) => bill.voucher_number, byText),
  moneyColumn<Bill>("grand total", (bill) => bill.grand_total),
  dateTimeColumn<Bill>("Created At", (bill) => bill.created_at),
  moneyColumn<Bill>("Paid Amount", (bill) => bill.paid_amount),
  billStatusColumn<Bill>(),
];

export function SubscriptionInvoiceHistory({ bills }: { bills: readonly Bill[] }) {
  const navigate = useNavigate();
  return (
    <DataTable
      label="Invoice History"
      table={useTable(bills, columns)}
      empty="No invoices found"
      pageSize={30}
      onRowClick={({ id }) => navigate(`/subscription/allInvoices/${id}`)}
      fill
    />
  );
}

/*
 * Shows invoices with a checkbox for settling each from a given amount. A tick and a click on the
 * row both run the same toggle, which works out new allocations and hands them to the parent.
 * Nothing is stored here: a tick changes once the parent passes down new rows.
 */
import { Checkbox } from "@mantine/core";
import { voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import type { PaymentAllocation } from "#shared/records/index.ts";
import type { Amount } from "#shared/values/money.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { type Column, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import type { Query } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { type SettlementRow, toggleSettlement } from "#ui/parties/index.ts";

const invoiceColumns = [
  dateColumn<SettlementRow>("Date", (row) => row.voucher_date),
  textColumn<SettlementRow>("TYPE", (row) => translate(voucherTypeLabel(row.type))),
  textColumn<SettlementRow>("INVOICE NUMBER", (row) => row.voucher_number),
  moneyColumn<SettlementRow>("INVOICE AMOUNT", (row) => row.grand_total),
  moneyColumn<SettlementRow>("PAID AMOUNT", (row) => row.paid_amount),
  moneyColumn<SettlementRow>("BALANCE AMOUNT", (row) => row.balance_amount),
];

interface SettleInvoicesTableProps {
  amount: Amount;
  rows: SettlementRow[];
  query: Query<unknown>;
  onChange(allocations: PaymentAllocation[]): void;
}

export function SettleInvoicesTable({ amount, rows, query, onChange }: SettleInvoicesTableProps) {
  // Where toggleSettlement answers with nothing, onChange is not called, so the ticks stay as they
  // were. An empty list of allocations is truthy and still reaches the parent.
  function toggle(row: SettlementRow) {
    const allocations = toggleSettlement(amount, rows, row);
    if (allocations) onChange(allocations);
    else notify.warning("No sufficient balance amount available for another voucher settlement.");
  }

  // Built inside the component because its cells call toggle, unlike the fixed columns above.
  const tick: Column<SettlementRow> = {
    header: "SETTLE INVOICE",
    width: 140,
    // The row has a click handler of its own, so a click that bubbled up from the checkbox would
    // toggle twice and undo itself. Any amount above 0 counts as ticked, even if it covers only
    // part of the balance.
    cell: (row) => (
      <Checkbox
        aria-label={`${translate("SETTLE INVOICE")} ${row.voucher_number}`}
        checked={row.amount > 0}
        onClick={(event) => event.stopPropagation()}
        onChange={() => toggle(row)}
      />
    ),
  };
  const table = useTable(query.data ? rows : undefined, [tick, ...invoiceColumns]);
  return <DataTable label="Invoices" table={table} query={query} onRowClick={toggle} pageSize={100} fill />;
}

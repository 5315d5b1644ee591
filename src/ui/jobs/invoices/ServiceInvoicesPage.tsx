/*
 * Lists the service invoices in a table with filters and opens the one whose row is clicked. One
 * query feeds the table, the refresh button and the choice of the message for an empty list. The
 * payment status is worked out from the total and the paid amount, by one function for both the
 * column's value and its badge.
 */
import { Group } from "@mantine/core";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { errorMessage } from "#shared/errors.ts";
import type { LightServiceInvoice as Invoice } from "#shared/records/index.ts";
import { RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { PaymentStatusBadge, paymentStatusOptions } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { notify } from "#ui/core/kit/notify.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { byDay, byText, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { serviceInvoices } from "#ui/vouchers/index.ts";
import { useOpenInvoice } from "./useOpenInvoice.ts";

const statusOf = (row: Invoice) => paymentStatus(row.grand_total, row.paid_amount);

/**
 * Kept outside the component, so `useTable` gets the same array on each render.
 */
const columns = [
  dateColumn<Invoice>("INV Date", (row) => row.voucher_date, { ...byDay, width: 160 }),
  textColumn<Invoice>("TXN No", (row) => row.voucher_number, byText),
  moneyColumn<Invoice>("Grand Total", (row) => row.grand_total, byText),
  moneyColumn<Invoice>("Paid Amount", (row) => row.paid_amount, byText),
  textColumn("Payment Status", statusOf, {
    width: 190,
    filter: { kind: "select", options: paymentStatusOptions },
    // The badge changes only what is drawn. The column's value is still the plain status from
    // `statusOf`.
    cell: (row) => (
      <SyncStatusCell row={row}>
        <PaymentStatusBadge status={statusOf(row)} />
      </SyncStatusCell>
    ),
  }),
];

export default function ServiceInvoicesPage() {
  const query = useQuery(serviceInvoices);
  const table = useTable(query.data, columns);
  const openInvoice = useOpenInvoice();
  // The invitation to create a first transaction is passed while the query holds no rows. When
  // there are rows and the filters hide them, `empty` is undefined instead. A failed opening is
  // caught at the row click and shown as a notice.
  return (
    <Page title="Service Invoice" beside={<RefreshButton onClick={query.refresh} />}>
      <Group gap="sm">
        <ResetButton onClick={table.resetFilters} />
      </Group>
      <DataTable
        label="Service Invoices"
        table={table}
        query={query}
        empty={query.data?.length ? undefined : "Create your First Transaction to Start Seeing your Data."}
        pageSize={10}
        onRowClick={({ id }) => openInvoice(id).catch((error) => notify.error(errorMessage(error)))}
        fill
      />
    </Page>
  );
}

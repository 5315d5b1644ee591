/*
 * Lists the payments of one type for a chosen period, with summary figures above the table and a
 * CSV export beside the period filter. The route gives the type, and type and period together make
 * the query. What it reads goes through the table's column filters, and the rows they leave feed
 * both the figures and the export, so the two agree with what is listed. A click on a row keeps
 * that payment in state, which mounts the details modal until it is closed.
 */
import { Badge, Group } from "@mantine/core";
import { IconArrowsExchange, IconCash, IconHourglass, IconReceipt } from "@tabler/icons-react";
import { useMemo, useState } from "react";
import { useNavigate } from "react-router";
import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { LightPayment } from "#shared/records/index.ts";
import { formatDate, formatDateTime } from "#shared/time/dates.ts";
import { formatAmount, subtractMoney, sumMoney } from "#shared/values/money.ts";
import { CreateButton, ExportButton, RefreshButton, ResetButton } from "#ui/core/kit/buttons.tsx";
import { exportRowsAsCsv, withExportStamp } from "#ui/core/kit/download.ts";
import { labelOf } from "#ui/core/kit/fields/options.ts";
import { MetricCard, SummaryStrip } from "#ui/core/kit/figures/MetricCard.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { Page } from "#ui/core/kit/page/Page.tsx";
import { PeriodFilter } from "#ui/core/kit/period/PeriodFilter.tsx";
import { usePeriod } from "#ui/core/kit/period/usePeriod.ts";
import { byDay, byText, dateColumn, moneyColumn, nameColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { skip, useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { paymentKinds, paymentListPath, paymentModes, useRoutePaymentType } from "#ui/parties/index.ts";
import { VoucherTypeTabs } from "#ui/vouchers/index.ts";
import { PaymentDetailsModal } from "./PaymentDetailsModal.tsx";
import { paymentList } from "./store.ts";

/** What is not yet set against bills. */
const balanceOf = (payment: LightPayment) => subtractMoney(payment.amount, payment.allocated);

/**
 * Kept outside the component, so that useTable gets the same array on every render. The badge
 * texts are translated within cell functions, thus when a cell is drawn and not when the module
 * loads.
 */
const columns = [
  dateColumn<LightPayment>("Date", (row) => row.payment_date, { width: 110 }),
  textColumn<LightPayment>("TXN No", (row) => row.payment_number, { ...byText, width: 140 }),
  textColumn<LightPayment>("Mode", (row) => row.mode?.toLowerCase(), {
    width: 100,
    // The label is looked up by the mode as stored, while the column's own text is lower-cased.
    // With || an empty label becomes "-" as well as a missing one.
    cell: (row) => labelOf(paymentModes, row.mode) || "-",
    filter: { kind: "select", options: paymentModes },
  }),
  nameColumn<LightPayment>("Name", (row) => row.party, byText),
  moneyColumn<LightPayment>("Amount", (row) => row.amount, { ...byText, width: 115 }),
  moneyColumn<LightPayment>("Balance", balanceOf, { width: 100 }),
  textColumn<LightPayment>("Status", (row) => row.status, {
    width: 90,
    // Any status other than "open" counts as closed, whatever its text. A row with no status gets
    // no badge at all.
    cell: ({ status }) =>
      status === "open" ? (
        <Badge color="orange">{translate("Open")}</Badge>
      ) : (
        status && <Badge color="green">{translate("Closed")}</Badge>
      ),
  }),
  dateColumn<LightPayment>("Created At", (row) => row.created_at, {
    width: 200,
    cell: (row) => <SyncStatusCell row={row}>{formatDateTime(row.created_at)}</SyncStatusCell>,
    ...byDay,
  }),
];

/**
 * The type is passed in because the page lists one type at a time. Amounts go out as they are
 * stored, while the date becomes text, with "-" where there is none to format.
 */
function paymentExportRows(type: PaymentType, payments: readonly LightPayment[]) {
  return payments.map((payment) => ({
    Id: payment.id,
    Date: formatDate(payment.payment_date, "DD-MM-YYYY") || "-",
    Payment_Number: payment.payment_number,
    Type: type,
    Party_name: payment.party,
    Amount: payment.amount,
  }));
}

/** Adds up the payments that the column filters leave. */
function PaymentFigures({ type, payments }: { type: PaymentType; payments?: readonly LightPayment[] }) {
  // Without payments there are no sums, which the cards show as "-". Payments of 500 with 200
  // allocated and 300 with 300 allocated give paid 800 and left 300 + 0 = 300.
  const sums = useMemo(
    () => payments && { paid: sumMoney(payments.map(({ amount }) => amount)), left: sumMoney(payments.map(balanceOf)) },
    [payments],
  );
  // This is 0 for missing payments and for an empty list alike, so the Transactions card tests the
  // payments themselves to tell the two apart.
  const count = payments?.length ?? 0;
  // Tests for undefined and not for a falsy value, so that a sum of 0 is drawn as a price.
  const price = (amount: number | undefined) => (amount === undefined ? "-" : <PriceText price={amount} />);
  // The average divides by at least 1, since 0 / 0 for an empty list would give NaN. Two payments
  // that add up to 800 give 400.
  return (
    <SummaryStrip>
      <MetricCard
        label={type === "payment_in" ? "Received" : "paidOut"}
        icon={IconCash}
        color="green"
        value={price(sums?.paid)}
      />
      <MetricCard label="Transactions" icon={IconArrowsExchange} value={payments ? formatAmount(count) : "-"} />
      <MetricCard label="Balance" icon={IconHourglass} color="orange" value={price(sums?.left)} />
      <MetricCard
        label="Average Receipt"
        icon={IconReceipt}
        color="grape"
        value={price(sums && sums.paid / Math.max(count, 1))}
      />
    </SummaryStrip>
  );
}

function PaymentList({ type }: { type: PaymentType }) {
  const { title, side, button } = paymentKinds[type];
  const navigate = useNavigate();
  const period = usePeriod();
  // While the period lacks one of its ends, the query is skipped, so a half-chosen range is not
  // asked for.
  const query = useQuery(paymentList, period.isComplete ? { type, ...period.bounds } : skip);
  const table = useTable(query.data, columns);
  // Holds the row as it was when clicked. The modal takes just its id and number from here, and
  // setting undefined unmounts it.
  const [opened, setOpened] = useState<LightPayment>();

  // Both have to be reset, as they act in different places: the period is part of the query, while
  // the column filters narrow rows that have already been read.
  function reset() {
    period.reset();
    table.resetFilters();
  }

  // The figures get undefined until the query has data. With table.rows alone they could show
  // zeros for a list that is not yet read.
  return (
    <Page title={title} beside={<RefreshButton onClick={query.refresh} />}>
      <VoucherTypeTabs
        side={side}
        action={<CreateButton label={button.label} onClick={() => navigate(`${paymentListPath(type)}/create`)} />}
      />
      <Group gap="sm" justify="space-between">
        <PeriodFilter period={period} />
        <Group gap="sm">
          <ResetButton label="Reset" onClick={reset} />
          <ExportButton onClick={() => exportRowsAsCsv(paymentExportRows(type, table.rows), withExportStamp(type))} />
        </Group>
      </Group>
      <PaymentFigures type={type} payments={query.data && table.rows} />
      <DataTable
        label={title}
        table={table}
        query={query}
        empty="No payments found. Please create a new payment."
        onRowClick={setOpened}
        fill
      />
      {opened && (
        <PaymentDetailsModal id={opened.id} number={opened.payment_number} onClose={() => setOpened(undefined)} />
      )}
    </Page>
  );
}

/**
 * The key makes React mount a new PaymentList when the type changes. Otherwise state such as the
 * opened payment could stay on when switching from payments received to those paid out.
 */
export default function PaymentListPage() {
  const type = useRoutePaymentType();
  return <PaymentList key={type} type={type} />;
}

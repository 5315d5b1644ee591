/*
 * Defines the columns of the voucher lists in two sets, one with the payment columns and one
 * without. Both begin with the same leading columns and end with the time. `VoucherListPage` picks
 * a set by the family of the list, so a single row can still be of a type that takes no payment.
 */
import { Badge, Group, Text } from "@mantine/core";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { LightVoucher } from "#shared/records/index.ts";
import { formatDateTime } from "#shared/time/dates.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { PaymentStatusBadge, paymentStatusOptions } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { byDay, byText, dateColumn, dateTimeColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { translate } from "#ui/i18n/index.ts";
import { familyOf } from "../families.ts";

/**
 * `flag` is the field of the row to test. `as const` keeps these names literal, so `row[flag]` is
 * checked against `LightVoucher`.
 */
const marks = [
  { flag: "is_sample_data", label: "Sample", color: "gray" },
  { flag: "is_subscription", label: "Membership", color: "violet" },
  { flag: "is_service", label: "Service", color: "green" },
  { flag: "is_slot", label: "Reservation", color: "orange" },
] as const;

function VoucherNumberCell({ row }: { row: LightVoucher }) {
  // Other types show no marks, even with a flag on. A sales invoice shows one badge for each flag
  // that is on, so several can stand together.
  const shown = row.type === "sales_invoice" ? marks.filter(({ flag }) => isFlagOn(row[flag])) : [];
  return (
    <Group gap="0 6px">
      <span style={{ whiteSpace: "nowrap" }}>{row.voucher_number || "-"}</span>
      {shown.map(({ label, color }) => (
        <Badge key={label} size="xs" color={color}>
          {translate(label)}
        </Badge>
      ))}
    </Group>
  );
}

/** An offer or order among the rows of a combined list is neither paid nor unpaid. */
const statusOf = (row: LightVoucher) =>
  familyOf(row.type).takesPayment ? paymentStatus(row.grand_total, row.paid_amount) : null;

const leading = [
  dateColumn<LightVoucher>("INV Date", (row) => row.voucher_date, { ...byDay, width: 125 }),
  textColumn<LightVoucher>("TXN No", (row) => row.voucher_number, {
    ...byText,
    width: 185,
    cell: (row) => <VoucherNumberCell row={row} />,
  }),
  textColumn<LightVoucher>("Party", (row) => row.party, {
    ...byText,
    // A long name is cut to one line, so the whole of it goes into the tooltip. A null party gets
    // no tooltip and a dash.
    cell: ({ party }) => (
      <Text inherit lineClamp={1} title={party ?? undefined}>
        {party || "-"}
      </Text>
    ),
  }),
  moneyColumn<LightVoucher>("Grand Total", (row) => row.grand_total, { ...byText, width: 120 }),
];

const payment = [
  moneyColumn<LightVoucher>("Paid Amount", (row) => row.paid_amount, { ...byText, width: 120 }),
  textColumn("Status", statusOf, {
    width: 120,
    filter: { kind: "select", options: paymentStatusOptions },
    // `statusOf` gives null for a quotation in a combined sales list, for example, and the cell
    // then draws a dash.
    cell(row) {
      const status = statusOf(row);
      return status ? <PaymentStatusBadge status={status} /> : "-";
    },
  }),
];

/**
 * This is the time the record was created, while the first column holds the voucher's own date;
 * the two can differ.
 */
const time = dateTimeColumn<LightVoucher>("Txn Time", (row) => row.created_at, {
  ...byDay,
  width: 195,
  cell: (row) => (
    <SyncStatusCell row={row}>
      <span style={{ whiteSpace: "nowrap" }}>{formatDateTime(row.created_at) || "-"}</span>
    </SyncStatusCell>
  ),
});

/**
 * The order of the spreads is the order of the columns.
 */
export const voucherColumns = [...leading, ...payment, time];
export const offerColumns = [...leading, time];

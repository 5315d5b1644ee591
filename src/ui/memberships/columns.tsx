/*
 * Builds the columns and short texts that the membership tables share. Each builder pairs a plain
 * value for the table with a cell that may show more, such as a sync state, a phone number or an
 * open balance. The row types ask for no more fields than a column reads, so different kinds of
 * row can use the same builder.
 */
import { Text } from "@mantine/core";
import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { LightMember, LightMembership, MemberNames, VoucherRow } from "#shared/records/index.ts";
import { formatDate, formatDateTime, type StoredDate } from "#shared/time/dates.ts";
import { PaymentStatusBadge, paymentStatusOptions } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { byDay, byText, type Column, dateColumn, moneyColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { SyncStatusCell } from "#ui/core/kit/table/SyncStatusCell.tsx";
import { translate } from "#ui/i18n/index.ts";

type SyncedRow = Pick<LightMember, "created_at" | "sync_status" | "syncstamp" | "sync_message">;

/**
 * The column's value stays the stored date, while the cell writes date and time inside the sync
 * status.
 */
export const createdAtColumn = <Row extends SyncedRow>() =>
  dateColumn<Row>("Created At", (row) => row.created_at, {
    ...byDay,
    width: 200,
    cell: (row) => <SyncStatusCell row={row}>{formatDateTime(row.created_at)}</SyncStatusCell>,
  });

/**
 * "Anna" with "Ben, Carl" gives "Anna, Ben, Carl". A missing part leaves no stray comma, and with
 * neither the text is empty.
 */
export const namesOf = ({ first_member, more_names }: MemberNames) =>
  [first_member, more_names].filter(Boolean).join(", ");

/**
 * "Gym" and "Monthly" give "Gym - Monthly"; if one is missing, the other stands without the dash.
 */
export const planOf = ({ package_name, plan_name }: LightMembership) =>
  [package_name, plan_name].filter(Boolean).join(" - ");

/** Shows the first of a group with the phone number, which tells namesakes apart, and finds the row by all of these. */
export const membersColumn = <Row extends MemberNames>() =>
  textColumn<Row>("Member", (row) => `${namesOf(row)} ${row.first_mobile ?? ""}`, {
    ...byText,
    // A lone member's name may take two lines. In a group it is cut to one, and the full list of
    // names is in the tooltip.
    cell: (row) => (
      <div title={namesOf(row)}>
        <Text inherit lineClamp={row.more_count > 0 ? 1 : 2} style={{ overflowWrap: "anywhere" }}>
          {row.first_member || "-"}{" "}
        </Text>
        <Text size="xs" c="dimmed">
          {row.first_mobile}{" "}
          {row.more_count > 0 && (
            <Text span inherit c="blue.7" textWrap="nowrap">{`+${row.more_count} ${translate("more")}`}</Text>
          )}
        </Text>
      </div>
    ),
  });

/** The bill that speaks for a membership, and below it what is still to pay on all of them. */
export const billedColumn = (header: string, extras?: Partial<Column<LightMembership>>) =>
  moneyColumn<LightMembership>(header, (row) => row.bill_total, {
    // The column's value is the bill total; the balance is added in the cell alone. A balance of
    // zero or below adds no second line.
    cell: ({ bill_total, balance }) => (
      <>
        <PriceText fixed price={bill_total} />
        {balance > 0 && (
          <Text size="xs" c="dimmed" textWrap="nowrap">
            {translate("Balance:")} <PriceText fixed price={balance} />
          </Text>
        )}
      </>
    ),
    ...extras,
  });

/** A date as the membership screens write it. */
export const dayText = (date: StoredDate, pattern = "DD-MM-YYYY") => formatDate(date, pattern) || "-";

/**
 * The date itself is the column's value and the day text is just its display, so a missing date
 * shows as "-".
 */
export const dayColumn = <Row,>(header: string, date: (row: Row) => StoredDate) =>
  dateColumn<Row>(header, date, { cell: (row) => dayText(date(row)) });

type BillFigures = Pick<VoucherRow, "grand_total" | "paid_amount">;

/**
 * One rule for the column's value and its badge, so what the filter matches is what the row shows.
 */
export const billStatusOf = (bill: BillFigures) => paymentStatus(bill.grand_total, bill.paid_amount);

export const billStatusColumn = <Row extends BillFigures>() =>
  textColumn<Row>("Status", billStatusOf, {
    width: 140,
    filter: { kind: "select", options: paymentStatusOptions },
    cell: (bill) => <PaymentStatusBadge status={billStatusOf(bill)} />,
  });

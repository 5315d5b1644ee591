/*
 * Provides the tables of a party's transactions, ledger and items. Each tab runs its own query by
 * party id and passes the rows and a column list to the shared table. The ledger differs from the
 * others: its rows are first built by ledgerLines from the opening balance and the vouchers, and
 * its footer shows the closing balance.
 */
import { Badge } from "@mantine/core";
import { useMemo } from "react";
import { listedItemName } from "#shared/bookings/slotNames.ts";
import { isVoucherType, paymentStatus, voucherRules, voucherTypeLabel } from "#shared/documents/voucherTypes.ts";
import type { PartyRow, PartyTransactionRow } from "#shared/records/index.ts";
import { formatDate } from "#shared/time/dates.ts";
import { type Amount, formatQuantity, toNumber } from "#shared/values/money.ts";
import type { ApiData } from "#ui/core/bridge.ts";
import { PaymentStatusBadge } from "#ui/core/kit/figures/PaymentStatusBadge.tsx";
import { PriceText } from "#ui/core/kit/figures/PriceText.tsx";
import { type Column, dateColumn, moneyColumn, numberColumn, textColumn } from "#ui/core/kit/table/columns.tsx";
import { DataTable } from "#ui/core/kit/table/DataTable.tsx";
import { useTable } from "#ui/core/kit/table/useTable.ts";
import { useQuery } from "#ui/core/store/querySlice.ts";
import { translate } from "#ui/i18n/index.ts";
import { partyItems, partyLedger, partyTransaction } from "./figures.ts";
import { type LedgerLine, ledgerLines } from "./ledgerLines.ts";

/**
 * Vouchers that affect the balance show how far they are paid, and other vouchers a dash. Rows
 * that aren't vouchers show Open or Closed, where each status but "open" counts as closed.
 */
function TransactionStatus({ row }: { row: PartyTransactionRow }) {
  if (isVoucherType(row.voucherType)) {
    // An offer or order is neither paid nor unpaid.
    const isOwed = voucherRules[row.voucherType].balance !== 0;
    return isOwed ? <PaymentStatusBadge status={paymentStatus(row.total, row.paid_amount)} /> : "-";
  }
  return row.status === "open" ? (
    <Badge color="green">{translate("Open")}</Badge>
  ) : (
    <Badge color="red">{translate("Closed")}</Badge>
  );
}

/**
 * Defined outside the component, like the other column lists here, so the array stays the same
 * between renders.
 */
const transactionColumns: Column<PartyTransactionRow>[] = [
  dateColumn("Date", (row) => row.invoiceDate),
  textColumn("Txn", (row) => translate(voucherTypeLabel(row.voucherType))),
  textColumn("Txn No", (row) => row.invoiceNumber),
  moneyColumn("Grand Total", (row) => row.total),
  moneyColumn("Paid Amount", (row) => row.paid_amount),
  { header: "Status", width: 150, cell: (row) => <TransactionStatus row={row} /> },
];

export function PartyTransactionsTab({ partyId }: { partyId: number }) {
  const query = useQuery(partyTransaction, partyId);
  return <DataTable label="Transactions" table={useTable(query.data, transactionColumns)} query={query} fill />;
}

/**
 * An amount of 0 or a missing one becomes a dash, which keeps the unused side of a ledger line
 * quiet.
 */
const figure = (amount: Amount) => (amount ? <PriceText fixed price={amount} /> : "-");
/**
 * The balance runs on from line to line, so the last line holds the closing one. An empty ledger
 * has no last line, and toNumber then receives undefined.
 */
const closing = (lines: readonly LedgerLine[]) => toNumber(lines.at(-1)?.balance);

// A running balance means something in one order only, so no column sorts.
const ledgerColumns: Column<LedgerLine>[] = [
  { header: "Date", width: 130, cell: (line) => formatDate(line.voucher_date) || "-" },
  {
    header: "Voucher Type",
    // A line without a voucher type is the one that carries the opening balance.
    cell: ({ voucherType }) => (voucherType ? translate(voucherTypeLabel(voucherType)) : translate("Opening Balance")),
    footer: () => translate("Closing Balance"),
  },
  { header: "Voucher Number", cell: (line) => line.voucher_number || "-" },
  {
    header: "Credit",
    align: "right",
    cell: (line) => figure(line.credit),
    // A closing balance of -200 is shown here as -200, and the debit footer then gets 0 and shows
    // a dash.
    footer: (lines) => figure(Math.min(closing(lines), 0)),
  },
  {
    header: "Debit",
    align: "right",
    cell: (line) => figure(line.debit),
    // The counterpart for positive balances: 350 appears here, and the credit footer shows a dash.
    footer: (lines) => figure(Math.max(closing(lines), 0)),
  },
  {
    header: "partyBalance",
    align: "right",
    // Drawn without figure, so a balance of 0 is printed as an amount and not as a dash.
    cell: (line) => <PriceText fixed price={line.balance} />,
    footer: (lines) => <PriceText fixed price={closing(lines)} />,
  },
];

/**
 * Takes the whole party and not just its id, because the opening balance is stored on the party
 * and not in the queried ledger.
 */
export function PartyLedgerTab({ party }: { party: PartyRow }) {
  const query = useQuery(partyLedger, party.id);
  const opening = toNumber(party.opening_balance);
  // Rebuilt only when the opening balance or the query's data changes, so the table keeps getting
  // the same array otherwise. While nothing has loaded, lines is undefined.
  const lines = useMemo(() => query.data && ledgerLines(opening, query.data), [opening, query.data]);
  return (
    <DataTable label="Ledger(Statement)" table={useTable(lines, ledgerColumns)} query={query} pageSize={100} fill />
  );
}

/**
 * A quantity of 3 with the unit "box" reads "3 box". Without a unit the number stands alone.
 */
const quantityText = (quantity: Amount, unit: string | null) => `${formatQuantity(toNumber(quantity))} ${unit ?? ""}`;

/**
 * The row type is taken from the result of getItemReport, so a change there shows up here as a
 * type error.
 */
const itemColumns: Column<ApiData<"getItemReport">[number]>[] = [
  textColumn("Item Name", (row) => listedItemName(row.itemProduct)),
  textColumn("Item Code", (row) => row.itemCode),
  numberColumn("Sales Quantity", (row) => row.saleQuantity, {
    // The cell adds the unit for display, while the column's own value remains the bare quantity.
    cell: (row) => quantityText(row.saleQuantity, row.saleUnit),
  }),
  moneyColumn("Sales Amount", (row) => row.saleAmount),
  numberColumn("Purchase Quantity", (row) => row.purchaseQuantity, {
    // Purchases have a unit of their own, which can differ from the one used for sales.
    cell: (row) => quantityText(row.purchaseQuantity, row.purchaseUnit),
  }),
  moneyColumn("Purchase Amount", (row) => row.purchaseAmount),
];

/**
 * One row stands for one item of the report, with its sales and purchases side by side.
 */
export function PartyItemwiseTab({ partyId }: { partyId: number }) {
  const query = useQuery(partyItems, partyId);
  return <DataTable label="Itemwise Report" table={useTable(query.data, itemColumns)} query={query} fill />;
}

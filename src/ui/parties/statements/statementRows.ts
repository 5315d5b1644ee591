import { isFlagOn } from "#shared/flags.ts";
import { toNumber } from "#shared/money.ts";
import { boundedDays, isWithinDays, type PeriodBounds } from "#shared/periods.ts";
import type { PartyRow, StatementEntry } from "#shared/records/index.ts";
import { type PaymentStatus, paymentStatus } from "#shared/voucherTypes.ts";

export interface StatementChoice {
  paidFilter: "All" | "Unpaid";
  voucherType: "sales_invoice" | "all";
}

export interface StatementVoucherRow {
  id: number;
  voucherId: number;
  paymentId: number | null;
  no: string;
  type: StatementEntry["type"] | "opening_balance";
  voucher_date: string | null;
  amount: number;
  paid_amount: number;
  unallocated?: number;
  status: PaymentStatus;
}

function rowOf(entry: StatementEntry): StatementVoucherRow {
  return {
    id: entry.id,
    voucherId: entry.id,
    paymentId: "payment_id" in entry ? entry.payment_id : null,
    no: entry.voucher_number,
    type: entry.type,
    voucher_date: entry.voucher_date || entry.created_at,
    amount: toNumber(entry.grand_total),
    paid_amount: toNumber(entry.paid_amount),
    unallocated: "unallocated" in entry ? entry.unallocated : undefined,
    status: paymentStatus(entry.grand_total, entry.paid_amount),
  };
}

/** An opening balance is paid off by payments that settle no voucher, so it is on offer wherever those are. */
export function openingRows({ id, opening_balance, created_at }: PartyRow, choice: StatementChoice & PeriodBounds) {
  const amount = toNumber(opening_balance);
  if (amount === 0 || choice.voucherType !== "all" || !isWithinDays(created_at, boundedDays(choice))) return [];
  const row: StatementVoucherRow = {
    id,
    voucherId: id,
    paymentId: null,
    no: "Opening Balance",
    type: "opening_balance",
    voucher_date: created_at,
    amount,
    paid_amount: 0,
    status: "Unpaid",
  };
  return [row];
}

/** The entries on offer. Membership bills are no sales invoices here, and payments pass any status. */
export function statementRows(entries: StatementEntry[], { paidFilter, voucherType }: StatementChoice) {
  const isPlainInvoice = (entry: StatementEntry) => entry.type === "sales_invoice" && !isFlagOn(entry.is_subscription);
  return entries
    .filter((entry) => voucherType === "all" || isPlainInvoice(entry))
    .map(rowOf)
    .filter((row) => paidFilter === "All" || row.paymentId !== null || row.status === paidFilter);
}

/** Ticked rows by key. They stay ticked when a filter hides them. */
export type Selection = ReadonlyMap<string, StatementVoucherRow>;

// A voucher and a payment may have the same id.
export const keyOf = (row: StatementVoucherRow) => `${row.type}:${row.id}`;

/** Unticks the rows when all of them are ticked, else ticks them. */
export function toggleRows(selection: Selection, rows: readonly StatementVoucherRow[]): Selection {
  const next = new Map(selection);
  const areTicked = rows.every((row) => selection.has(keyOf(row)));
  for (const row of rows) {
    if (areTicked) next.delete(keyOf(row));
    else next.set(keyOf(row), row);
  }
  return next;
}

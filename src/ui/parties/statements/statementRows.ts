import { dueOn } from "#shared/documents/statementDues.ts";
import { type PaymentStatus, paymentStatus } from "#shared/documents/voucherTypes.ts";
import type { PartyRow, StatementEntry } from "#shared/records/index.ts";
import { localDay } from "#shared/time/dates.ts";
import { boundedDays, type DayRange, isWithinDays, type PeriodBounds } from "#shared/time/periods.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { sumMoney, toNumber } from "#shared/values/money.ts";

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

/** What a row still owes, as `dueOn` has it. */
export const dueOf = (row: StatementVoucherRow) => dueOn({ ...row, total: row.amount });

/** All that is still open from before the period, the party's opening balance included, as one row. */
function broughtForward(
  { id, opening_balance, created_at }: PartyRow,
  entries: StatementEntry[],
  days: DayRange | null,
) {
  const earlier = entries.map(rowOf).filter((row) => days && localDay(row.voucher_date) < days.firstDay);
  const amount = sumMoney([opening_balance, ...earlier.map(dueOf)]);
  const row: StatementVoucherRow = {
    id,
    voucherId: id,
    paymentId: null,
    no: "Brought forward",
    type: "opening_balance",
    voucher_date: days?.firstDay ?? created_at,
    amount,
    paid_amount: 0,
    status: "Unpaid",
  };
  return amount === 0 ? [] : [row];
}

/**
 * The rows on offer. Membership bills are no sales invoices here. A payment that settles no voucher may be meant for an
 * older debt, so what is brought forward is on offer wherever payments are.
 */
export function statementRows(party: PartyRow, entries: StatementEntry[], choice: StatementChoice & PeriodBounds) {
  const { paidFilter, voucherType } = choice;
  const days = boundedDays(choice);
  const isPlainInvoice = (entry: StatementEntry) => entry.type === "sales_invoice" && !isFlagOn(entry.is_subscription);
  const rows = entries
    .filter((entry) => voucherType === "all" || isPlainInvoice(entry))
    .map(rowOf)
    .filter((row) => isWithinDays(row.voucher_date, days))
    .filter((row) => paidFilter === "All" || dueOf(row));
  return voucherType === "all" ? [...rows, ...broughtForward(party, entries, days)] : rows;
}

/** Bills stand as they do today, but money on account that has come since the period is only in a later one. */
export function lacksLaterMoney(entries: StatementEntry[], choice: StatementChoice & PeriodBounds): boolean {
  const days = boundedDays(choice);
  const isLater = (row: StatementVoucherRow) => days !== null && localDay(row.voucher_date) > days.lastDay;
  return choice.voucherType === "all" && entries.map(rowOf).some((row) => row.unallocated && isLater(row));
}

/** Ticked rows by key. They stay ticked when a filter hides them. */
export type Selection = ReadonlyMap<string, StatementVoucherRow>;

/** A voucher and a payment may have the same id. What is brought forward is another row in each period. */
export const keyOf = ({ type, id, voucher_date }: StatementVoucherRow) =>
  `${type}:${id}${type === "opening_balance" ? `:${voucher_date}` : ""}`;

/**
 * What a statement takes of the ticked rows, given those on offer now. What is brought forward counts for its own period
 * alone, and holds all that is open from before it.
 */
export function chosenRows(selection: Selection, offered: readonly StatementVoucherRow[], period: PeriodBounds) {
  const current = new Map(offered.map((row) => [keyOf(row), row]));
  const firstDay = boundedDays(period)?.firstDay ?? "";
  const rows = [...selection].map(([key, ticked]) => current.get(key) ?? ticked);
  const isForward = (row: StatementVoucherRow) => row.type === "opening_balance";
  const hasForward = rows.some((row) => isForward(row) && localDay(row.voucher_date) === firstDay);
  return rows.filter((row) => {
    const day = localDay(row.voucher_date);
    return isForward(row) ? day === firstDay : !hasForward || day >= firstDay;
  });
}

/** Every row that a statement of the period can have, as it stands now. */
export function currentRows(party: PartyRow, entries: StatementEntry[], period: PeriodBounds): StatementVoucherRow[] {
  return [...entries.map(rowOf), ...broughtForward(party, entries, boundedDays(period))];
}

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

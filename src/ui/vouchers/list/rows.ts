/*
 * Joins voucher rows from separate reads into one list in which the id tells whether a row is held
 * already. The functions return a list and leave the arrays they are given unchanged.
 */
import type { LightServiceInvoice, LightVoucher } from "#shared/records/index.ts";
import { toLocalTime } from "#shared/time/dates.ts";
import { type DayRange, isWithinDays } from "#shared/time/periods.ts";
import { toNumber } from "#shared/values/money.ts";

function serviceInvoiceToVoucherRow(invoice: LightServiceInvoice): LightVoucher {
  return {
    id: invoice.id,
    type: "sales_invoice",
    voucher_number: invoice.voucher_number,
    voucher_date: invoice.voucher_date,
    party: invoice.party?.name ?? null,
    grand_total: invoice.grand_total,
    paid_amount: toNumber(invoice.paid_amount),
    created_at: invoice.created_at,
    sync_status: "synced",
    syncstamp: invoice.syncstamp ?? null,
    sync_message: null,
    is_subscription: 0,
    is_service: 1,
    is_slot: 0,
    is_sample_data: invoice.is_sample_data ?? 0,
  };
}

/** Adds the server's service invoices of the period that have not arrived here as vouchers. Newest first. */
export function mergeServiceInvoices(
  rows: LightVoucher[],
  invoices: LightServiceInvoice[],
  days: DayRange | null,
): LightVoucher[] {
  // Handing back the same array keeps its identity, so a memo that depends on it is not
  // recomputed.
  if (invoices.length === 0) return rows;
  const held = new Set(rows.map(({ id }) => id));
  // The day that counts for the period is `voucher_date`, or `created_at` where that is empty; the
  // sort below goes by `created_at` alone.
  const missing = invoices.filter(
    ({ id, voucher_date, created_at }) => !held.has(id) && isWithinDays(voucher_date || created_at, days),
  );
  if (missing.length === 0) return rows;
  // A time that cannot be read counts as 0 and puts its row last.
  return [...rows, ...missing.map(serviceInvoiceToVoucherRow)]
    .map((row) => ({ row, time: toLocalTime(row.created_at)?.valueOf() ?? 0 }))
    .sort((a, b) => b.time - a.time)
    .map(({ row }) => row);
}

/** Replaces the start of a list by a later reading of it. */
export function withNewest(rows: LightVoucher[], newest: LightVoucher[]): LightVoucher[] {
  // With rows 5 4 3 2 1 and newest 6 5 3, the overlap is at 3, so 2 and 1 follow the newest.
  // Without an overlap, `newest` replaces the whole list.
  const overlap = rows.findIndex(({ id }) => id === newest.at(-1)?.id);
  return overlap < 0 ? newest : [...newest, ...rows.slice(overlap + 1)];
}

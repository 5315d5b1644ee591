import { type PaymentType, voucherRules } from "#shared/documents/voucherTypes.ts";
import type { PaymentAllocation, VoucherRow } from "#shared/records/index.ts";
import { type Amount, subtractMoney, sumMoney, toFixed2, toNumber } from "#shared/values/money.ts";

type Invoice = Pick<VoucherRow, "id" | "type" | "voucher_number" | "voucher_date" | "grand_total" | "paid_amount">;

/** An invoice as it stands with the payment being entered. */
export interface SettlementRow extends Invoice {
  /** This payment's share; 0 when the row is not settled. */
  amount: number;
  balance_amount: number;
}

/** Returns and notes are settled like invoices; offers and orders are owed by nobody. */
const settles = (type: PaymentType, voucher: Invoice) =>
  voucherRules[voucher.type].settledBy === type && voucherRules[voucher.type].balance !== 0;

const shareOf = (allocations: readonly PaymentAllocation[], id: number) =>
  sumMoney(allocations.filter((allocation) => allocation.id === id).map(({ amount }) => amount));

/**
 * The invoices that a payment may settle, with `chosen` in place of what it had `stored` on them. A share never
 * exceeds what is open, even when another terminal has taken a payment since the row was ticked.
 */
export function settlementRows(
  type: PaymentType,
  vouchers: readonly Invoice[],
  stored: readonly PaymentAllocation[],
  chosen: readonly PaymentAllocation[],
): SettlementRow[] {
  return vouchers
    .filter((voucher) => settles(type, voucher) || shareOf(stored, voucher.id) > 0)
    .map((voucher) => {
      const paidByOthers = subtractMoney(voucher.paid_amount, shareOf(stored, voucher.id));
      const open = Math.max(0, subtractMoney(voucher.grand_total, paidByOthers));
      const amount = Math.min(open, shareOf(chosen, voucher.id));
      return {
        ...voucher,
        amount,
        paid_amount: sumMoney([paidByOthers, amount]),
        balance_amount: subtractMoney(open, amount),
      };
    });
}

function allocationsOf(rows: readonly SettlementRow[]): PaymentAllocation[] {
  return rows.filter(({ amount }) => amount > 0).map(({ id, amount }) => ({ id, amount, queued_for_delete: 0 }));
}

/** The part of a payment that settles nothing yet. */
export function remainderOf(amount: Amount, rows: readonly SettlementRow[]): number {
  return subtractMoney(amount, sumMoney(rows.map((row) => row.amount)));
}

/** The allocations after a row is ticked or unticked; null when nothing is left to tick it with. */
export function toggleSettlement(amount: Amount, rows: readonly SettlementRow[], row: SettlementRow) {
  const allocations = allocationsOf(rows);
  if (row.amount > 0) return allocations.filter(({ id }) => id !== row.id);
  const remainder = remainderOf(amount, rows);
  return remainder > 0 ? [...allocations, { id: row.id, amount: Math.min(remainder, row.balance_amount) }] : null;
}

/**
 * An edited payment of another amount goes on settling its invoices, as far as it reaches. Those that it paid off
 * come first: only the one that was ticked last can have got a part. The `rows` are those without the payment.
 */
export function resettle(
  amount: Amount,
  rows: readonly SettlementRow[],
  settled: readonly PaymentAllocation[],
): PaymentAllocation[] {
  const openOn = (id: number) => rows.find((row) => row.id === id)?.balance_amount ?? 0;
  const isPart = (id: number) => Number(shareOf(settled, id) < openOn(id));
  const ids = [...new Set(settled.map(({ id }) => id))].sort((a, b) => isPart(a) - isPart(b));
  let left = toNumber(amount);
  return ids.map((id) => {
    const share = Math.min(left, openOn(id));
    left = subtractMoney(left, share);
    return { id, amount: share };
  });
}

/** The fields of a payment that follow from its amount and its settlement. */
export function settlementPayload(amount: Amount, rows: readonly SettlementRow[]) {
  return {
    amount: toFixed2(amount).toFixed(2),
    status: remainderOf(amount, rows) === 0 ? ("close" as const) : ("open" as const),
    balance: Math.max(0, subtractMoney(sumMoney(rows.map((row) => row.grand_total)), amount)),
    selectedVoucher: allocationsOf(rows),
  };
}

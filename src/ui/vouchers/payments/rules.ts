import type { VoucherGraph, VoucherPaymentRow } from "#shared/records/index.ts";
import type { BusinessSettings } from "#shared/records/settings.ts";
import { pointsEarned } from "#shared/rewards.ts";
import { subtractMoney, sumMoney, toPaise } from "#shared/values/money.ts";

type Allocation = Pick<VoucherPaymentRow, "id" | "amount">;
type Payable = Pick<VoucherGraph, "type" | "grand_total" | "paid_amount"> & { payments: Allocation[] };

export const balanceOf = (voucher: Payable) => subtractMoney(voucher.grand_total, voucher.paid_amount);

const exceedsTotal = (voucher: Payable, amounts: number[]) => toPaise(sumMoney(amounts)) > toPaise(voucher.grand_total);

/** Throws why the voucher cannot take a further payment of this amount. */
export function checkNewPayment(voucher: Payable, amount: number): void {
  if (toPaise(amount) <= 0) throw new Error("Please enter a valid amount");
  if (toPaise(amount) > toPaise(balanceOf(voucher))) throw new Error("Amount exceeds the remaining balance.");
  if (exceedsTotal(voucher, [amount, ...voucher.payments.map((payment) => payment.amount)]))
    throw new Error("Amount exceeds the total for this invoice!");
}

/** Whether the voucher's payments stay within its total when one of them is corrected. */
export function correctionFits(voucher: Payable, corrected: Allocation): boolean {
  const amounts = voucher.payments.map(({ id, amount }) => (id === corrected.id ? corrected.amount : amount));
  return !exceedsTotal(voucher, amounts);
}

/** An invoice earns its points once, with the payment that settles it. */
export function pointsWithPayment(voucher: Payable, amount: number, settings: BusinessSettings): number {
  const settles = toPaise(amount) === toPaise(balanceOf(voucher));
  return settles ? pointsEarned(voucher.type, voucher.grand_total, settings) : 0;
}

/** A correction as it is stored. It earns what a further payment of the difference would. */
export function correctionOf(voucher: Payable, { id, amount }: Allocation, settings: BusinessSettings) {
  const before = voucher.payments.find((payment) => payment.id === id)?.amount;
  return { id, amount, rewardPoints: pointsWithPayment(voucher, subtractMoney(amount, before), settings) };
}

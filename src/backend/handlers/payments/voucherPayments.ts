/*
 * Takes money on a single voucher, corrects the part that a payment gave to a voucher, and deletes
 * a payment from a voucher's screen. Each operation does its reads, checks and writes inside one
 * write callback, queues the changed records for sync, and reads the voucher again for its answer.
 * The editor and the view share the same correction and differ only in their texts and in how a
 * failure reaches them.
 */
import type { LoyaltyPoints, VoucherGraph, VoucherPaymentRequest, VoucherPaymentRow } from "#shared/records/index.ts";
import { toNumber } from "#shared/values/money.ts";
import { changeAllocation } from "../../db/allocations.ts";
import { storedUserId } from "../../session/sessionState.ts";
import { type OperationContext, operation, rejectingOperation } from "../frame/operation.ts";
import { namingAnId } from "../frame/queries/arguments.ts";
import { paymentFromVoucher } from "../vouchers/paymentFromVoucher.ts";
import { saveTexts } from "../vouchers/saving.ts";
import { readVoucherGraph, requireVoucher } from "../vouchers/voucherGraph.ts";
import { dateOpenInvoices, positiveAmount, removePayment, requirePayment, requireWithinBalance } from "./payments.ts";

/** Only points that there are: a zero would wipe out those of a sale that still waits in the queue. */
function pointsToSend({ rewardPoints, redeemedPoints }: LoyaltyPoints) {
  // With 7 reward points and no redeemed points this gives only reward_points: 7. With neither it
  // gives undefined.
  const points = Object.entries({ reward_points: toNumber(rewardPoints), redeem_points: toNumber(redeemedPoints) });
  const given = points.filter(([, count]) => count > 0);
  return given.length > 0 ? Object.fromEntries(given) : undefined;
}

export const createPayment = operation<VoucherPaymentRequest, VoucherGraph>({
  ...saveTexts,
  schema: namingAnId,
  logAs: "Error while creating payment ",
  run: (request, { write }) =>
    write(async (tx) => {
      const { id, mode, reference_number } = request;
      const amount = positiveAmount(request.paid_amount);
      const voucher = await requireVoucher(tx.db, id);
      // Has to come before the payment is booked, because afterwards the paid amount would already
      // include it.
      requireWithinBalance(voucher, amount);
      const config = await tx.db("app_config").first("user");
      // The stored user is preferred. Without a usable id the payment is booked under whoever last
      // updated the voucher.
      const userId = toNumber(storedUserId(config?.user)) || voucher.updated_by;

      await tx.queue("voucher", id, "add", [], pointsToSend(request));
      await paymentFromVoucher(tx, voucher, { amount, mode, reference_number, userId });
      return readVoucherGraph(tx.db, id);
    }),
});

type AllocationChange = Pick<VoucherPaymentRow, "id" | "amount"> & LoyaltyPoints;

/**
 * Changes one allocation and its payment together: 600 corrected to 500 turns a payment of 1000
 * into 900. Zero is refused by positiveAmount.
 */
function correctAllocation(change: AllocationChange, { write }: OperationContext): Promise<VoucherGraph> {
  return write(async (tx) => {
    const allocation = await tx.db<VoucherPaymentRow>("voucher_payment").where("id", change.id).first();
    if (!allocation) throw new Error(`Voucher payment ${change.id} was not found`);
    const voucher = await requireVoucher(tx.db, allocation.voucher_id);
    // Also refuses a set-off between a credit note and its invoice, so it must run before the
    // allocation is changed.
    const payment = await requirePayment(tx.db, allocation.payment_id);
    await changeAllocation(tx.db, allocation, positiveAmount(change.amount));
    await tx.queue("voucher", voucher.id, "add", [], pointsToSend(change));
    await tx.queue("payment", payment.id, "add", ["amount"]);
    // A smaller part can leave an invoice unpaid that had no due date. It must run after the
    // change, as it looks at the paid flag.
    await dateOpenInvoices(tx, [voucher.id]);
    return readVoucherGraph(tx.db, voucher.id);
  });
}

const rejectingTexts = {
  success: "voucherPaymentUpdate",
  // Passes the reason on as the message, where the view's variant below has a fixed text.
  failure: (reason: string) => reason,
  logAs: "Error while updating voucher Payment",
};

/** From the voucher editor. */
export const updatePartialPayment = rejectingOperation({
  ...rejectingTexts,
  schema: namingAnId,
  run: correctAllocation,
});

/** From the voucher view. */
export const updateVoucherPartialPayment = operation({
  schema: namingAnId,
  success: saveTexts.success,
  failure: "Error while saving to db!",
  logAs: "Error while updating payment",
  run: correctAllocation,
});

/** An allocation as it is listed, or its payment under `data`. */
interface PaymentRemoval {
  payment_id?: number;
  voucher_id?: number;
  data?: { id?: number; voucher_id?: number } | null;
}

/** Deletes the whole payment, also off the other vouchers that it settled. The editor and the view both call it. */
export const deleteVoucherPayment = rejectingOperation<PaymentRemoval, VoucherGraph | null>({
  ...rejectingTexts,
  run: ({ data, payment_id, voucher_id }, { write }) =>
    write(async (tx) => {
      // An id of 0 becomes undefined, so removePayment does not try to read a voucher 0.
      const voucherId = toNumber(voucher_id ?? data?.voucher_id) || undefined;
      const voucher = await removePayment(tx, toNumber(data?.id ?? payment_id), voucherId);
      // Without a named voucher removePayment answers the first one settled. The caller showed
      // none, so it gets null.
      return voucherId ? voucher : null;
    }),
});

/**
 * One operation under two names, since both are called on the api.
 */
export { deleteVoucherPayment as deleteVoucherPartialPayment };

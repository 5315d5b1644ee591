/*
 * Carries the payments of a voucher from the dialog to the back end. A new payment or a correction
 * is first held against the rules, on the voucher that was passed in, and is sent only once it
 * passes. `unwrap` turns a failed request into a throw, so the success notice, which comes last,
 * is skipped. Payments on service vouchers take a path of their own, without reward points.
 */
import type { PaymentMode, VoucherGraph, VoucherPaymentRequest, VoucherPaymentRow } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { toPaise } from "#shared/values/money.ts";
import { api, savedData } from "#ui/core/bridge.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { selectSettings } from "#ui/core/settings/selectors.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import type { AppThunk } from "#ui/core/store/store.ts";
import { addServicePayment } from "../view/serviceInvoices.ts";
import { balanceOf, checkNewPayment, correctionFits, correctionOf, pointsWithPayment } from "./rules.ts";

/**
 * Shared by the three writes below, so each declares the voucher as changed along with the
 * payment.
 */
const changes = ["voucher", "payment"] as const;

const createPayment = asyncAction(
  "payment/createPayment",
  (payment: VoucherPaymentRequest) =>
    savedData(api.createPayment(payment), "An error occurred while processing the payment."),
  { logAs: "Error while creating payment", changes },
);

const updateVoucherPartialPayment = asyncAction(
  "payment/updateVoucherPartialPayment",
  (correction: ReturnType<typeof correctionOf>) =>
    savedData(api.updateVoucherPartialPayment(correction), "Failed to update voucher payment"),
  { logAs: "Error while update payment", changes },
);

/**
 * One payment can be spread over several vouchers, so the request names the payment and the
 * voucher, not the `id` of the row between them.
 */
const deleteVoucherPartialPayment = asyncAction(
  "payment/deleteVoucherPartialPayment",
  ({ payment_id, voucher_id }: VoucherPaymentRow) =>
    savedData(
      api.deleteVoucherPartialPayment({ payment_id, voucher_id }),
      "An error occurred while deleting the payment.",
    ),
  { logAs: "Error while updating payment", changes },
);

export interface NewPayment {
  amount: number;
  mode: PaymentMode;
  reference_number: string;
}

/** Checks and records a further payment. Whatever stops it is thrown as the text to show. */
const addPayment =
  (voucher: VoucherGraph, { amount, ...terms }: NewPayment): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    checkNewPayment(voucher, amount);
    // The `id` here is the voucher's; the payment has none yet.
    const payment = { ...terms, id: voucher.id, paid_amount: amount };
    if (isFlagOn(voucher.is_service)) {
      await dispatch(addServicePayment({ invoice: voucher, payment })).unwrap();
    } else {
      // Worked out on the balance before this payment: an amount short of all of it sends 0
      // points.
      const rewardPoints = pointsWithPayment(voucher, amount, selectSettings(getState()));
      await dispatch(createPayment({ ...payment, rewardPoints })).unwrap();
    }
  };

const correctPayment =
  (voucher: VoucherGraph, corrected: VoucherPaymentRow): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    // Compared in paise, so 0.004 is refused although it is above 0.
    if (toPaise(corrected.amount) <= 0) throw new Error("Please enter a valid amount greater than zero");
    // The new amount stands in for the old one in the sum: with payments of 400 and 300 on a total
    // of 1000, the 300 may become 600 but not 601.
    if (!correctionFits(voucher, corrected)) throw new Error("Total amount cannot exceed grand total");
    // Needs the voucher with its old amounts, since points depend on the difference: raising 400
    // to 600 settles a balance of 200.
    const correction = correctionOf(voucher, corrected, selectSettings(getState()));
    await dispatch(updateVoucherPartialPayment(correction)).unwrap();
  };

/** What the payments dialog does. Each action tells of its success, and throws the text of its failure. */
export interface PaymentActions {
  add(voucher: VoucherGraph, payment: NewPayment): AppThunk<Promise<void>>;
  correct(voucher: VoucherGraph, corrected: VoucherPaymentRow): AppThunk<Promise<void>>;
  remove(payment: VoucherPaymentRow): AppThunk<Promise<void>>;
  /** Its payments can no longer be corrected or deleted. */
  isLocked(voucher: VoucherGraph): boolean;
  /** The figure under "Balance Amount", for a balance that is below 0 on an overpaid voucher. */
  shownBalance(balance: number): number;
}

export const voucherPayments: PaymentActions = {
  add: (voucher, payment) => async (dispatch) => {
    await dispatch(addPayment(voucher, payment));
    notify.success("Payment added successfully");
  },
  correct: (voucher, corrected) => async (dispatch) => {
    await dispatch(correctPayment(voucher, corrected));
    notify.success("Payment updated successfully");
  },
  remove: (payment) => async (dispatch) => {
    // Unwrapped here because the request is dispatched directly; the other two actions unwrap
    // theirs further in.
    await dispatch(deleteVoucherPartialPayment(payment)).unwrap();
    notify.success("Payment deleted successfully!");
  },
  // Only a balance of exactly 0 locks, so an overpaid voucher at -50 can still be corrected. A
  // service voucher is locked at any balance.
  isLocked: (voucher) => balanceOf(voucher) === 0 || isFlagOn(voucher.is_service),
  shownBalance: Math.abs,
};

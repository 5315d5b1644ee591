import { toPaise } from "#shared/values/money.ts";
import { notify } from "#ui/core/kit/notify.tsx";
import { checkNewPayment, correctionFits, type PaymentActions } from "#ui/vouchers/index.ts";
import { createBillPayment, deleteBillPayment, editBillPayment, reservePaymentNumber } from "./store.ts";

/** The payments of a membership's bill, which also keep its membership in step. */
export const billPayments: PaymentActions = {
  add: (bill, payment) => async (dispatch) => {
    checkNewPayment(bill, payment.amount);
    const payment_number = await dispatch(reservePaymentNumber()).unwrap();
    await dispatch(
      createBillPayment({ ...payment, payment_number, voucher_id: bill.id, party_id: bill.party_id }),
    ).unwrap();
    notify.success("Paid amount updated successfully");
  },

  correct: (bill, corrected) => async (dispatch) => {
    if (toPaise(corrected.amount) <= 0) throw new Error("please enter the  valid amount");
    // Two terminals can overpay a bill between them, and lowering one of the payments is the cure.
    const isLowered = bill.payments.some(({ id, amount }) => id === corrected.id && corrected.amount < amount);
    if (!isLowered && !correctionFits(bill, corrected)) throw new Error("Please enter a valid balance amount");
    await dispatch(editBillPayment(corrected)).unwrap();
    notify.success("Payment updated successfully!");
  },

  remove: (payment) => async (dispatch) => {
    await dispatch(deleteBillPayment(payment.payment_id)).unwrap();
    notify.success("Payment deleted successfully!");
  },

  isLocked: () => false,
  shownBalance: (balance) => Math.max(0, balance),
};

/*
 * Takes a payment against an existing bill, corrects the amount of an earlier one, and tells the
 * payment number. Both writing handlers hold the amount against the bill's balance with the same
 * helper before they store anything, and both queue the bill, since a payment changes it as well.
 * What they return is read from the database after the change.
 */
import Joi from "joi";
import type { PaymentRow, SubscriptionPaymentPayload, VoucherPaymentRow, VoucherRow } from "#shared/records/index.ts";
import { type Amount, subtractMoney, sumMoney, toNumber } from "#shared/values/money.ts";
import { changeAllocation } from "../../db/allocations.ts";
import { lastDocNumber } from "../../db/documentNumbers.ts";
import { operation, Refusal } from "../frame/operation.ts";
import { idSchema } from "../frame/queries/arguments.ts";
import { positiveAmount, requirePayment } from "../payments/payments.ts";
import { paymentFromVoucher } from "../vouchers/paymentFromVoucher.ts";
import { liveVouchers, requireVoucher } from "../vouchers/voucherGraph.ts";

/** An amount that a bill can take, in place of an earlier one if there was one. */
function amountWithin(bill: VoucherRow, sent: Amount, replaced = 0): number {
  const amount = positiveAmount(sent);
  // The bill's paid amount already contains the payment being corrected, so that is given back
  // first. With 1000 charged and 400 paid, a new payment may take 600, but a correction of that
  // same 400 may go up to 1000. If two payments of 600 were made on the 1000, the balance for
  // correcting one is 400; lowering it to 500 still passes, because 500 is not above the 600 it
  // replaces.
  const balance = sumMoney([subtractMoney(bill.grand_total, bill.paid_amount), replaced]);
  // Two terminals can overpay a bill between them, and lowering one of the payments is the cure.
  if (amount > balance && amount > replaced) throw new Refusal("Paid amount cannot exceed total.", null);
  return amount;
}

interface BillPayment {
  payment: PaymentRow;
  voucher_payment: VoucherPaymentRow;
  subscription_id: number | null;
}

export const createPaymentSubscription = operation<SubscriptionPaymentPayload, BillPayment>({
  schema: Joi.object({ voucher_id: idSchema, payment_number: Joi.string().allow("", null) })
    .unknown()
    .required(),
  success: ({ subscription_id }) =>
    subscription_id
      ? "Payment and Voucher Payment created successfully"
      : "Payment recorded; no subscription link found.",
  failure: "Error creating payment",
  run: ({ voucher_id, ...taken }, { write }) =>
    write(async (tx) => {
      // Only a sales invoice that is not marked for deletion can be paid here; the id of any other
      // kind of voucher is answered as not found.
      const bill = await liveVouchers(tx.db).where({ id: voucher_id, type: "sales_invoice" }).first();
      if (!bill) throw new Refusal("Voucher not found.", null);
      const amount = amountWithin(bill, taken.amount);
      await tx.queue("voucher", voucher_id, "add", []);
      const { mode, reference_number, payment_number: reservedNumber } = taken;
      // Without a usable created_by, the payment is put down to whoever last updated the bill.
      const userId = toNumber(taken.created_by) || bill.updated_by;
      const money = { amount, mode, reference_number, reservedNumber, userId };
      const payment_id = await paymentFromVoucher(tx, bill, money);

      // Relies on paymentFromVoucher having written the allocation row for this payment; the lines
      // below read from it without a check.
      const voucher_payment = await tx.db("voucher_payment").where({ payment_id }).first();
      const link = await tx.db("subscription_voucher").where({ voucher_id }).first("subscription_id");
      const payment = await requirePayment(tx.db, voucher_payment.payment_id);
      // A bill without a membership is still paid. The null then selects the other success message
      // above.
      return { payment, voucher_payment, subscription_id: link?.subscription_id ?? null };
    }),
});

/** `id` is the allocation's. Its bill and its payment are the stored ones, whatever is sent. */
interface Correction {
  id: number;
  amount: Amount;
  voucher_id?: number;
  payment_id?: number;
  updated_by?: number | null;
}

export const editPaymentSubscription = operation<Correction, { total_paid: number }>({
  schema: Joi.object({ id: idSchema, updated_by: Joi.number().allow(null) })
    .unknown()
    .required(),
  success: "Paid amount updated successfully.",
  failure: "Error editing payment",
  run: ({ id, amount, updated_by }, { write }) =>
    write(async (tx) => {
      const allocation = await tx.db<VoucherPaymentRow>("voucher_payment").where({ id }).first();
      if (!allocation) throw new Refusal("Voucher Payment not found.", null);
      const bill = await requireVoucher(tx.db, allocation.voucher_id);
      const payment = await requirePayment(tx.db, allocation.payment_id);
      // The earlier amount is passed along, so the correction is measured against the balance
      // without this payment.
      await changeAllocation(tx.db, allocation, amountWithin(bill, amount, allocation.amount));
      // When no user is sent, both rows keep the name they had.
      if (updated_by) {
        await tx.db("voucher_payment").where({ id }).update({ updated_by });
        await tx.db("payment").where("id", payment.id).update({ updated_by });
      }
      await tx.queue("voucher", bill.id, "add", []);
      await tx.queue("payment", payment.id, "add", ["amount"]);
      // The bill is read again because the copy fetched above still has the paid amount from
      // before the correction.
      return { total_paid: toNumber((await requireVoucher(tx.db, bill.id)).paid_amount) };
    }),
});

export const getSubscriptionPaymentNumber = operation<void, string>({
  success: "",
  failure: "Error while fetching subscription payment number",
  run: (_, { db }) => lastDocNumber(db, "payment_in"),
});

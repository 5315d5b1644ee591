/*
 * Saves a quick bill in one write: the party, the voucher, its lines and charges, and then the
 * payment. Each step needs the result of an earlier one, as the voucher needs the party's id and
 * the rows below it need the voucher.
 */
import Joi from "joi";
import type { PosOrder } from "#shared/records/index.ts";
import { operation } from "../frame/operation.ts";
import { anyRecords } from "../vouchers/commonFields.ts";
import { paymentFromVoucher } from "../vouchers/paymentFromVoucher.ts";
import { saveTexts } from "../vouchers/saving.ts";
import { insertLines, insertVoucher, insertVoucherCharges, resolveParty } from "../vouchers/voucherRows.ts";

/**
 * Names only the parts that the steps below read. Other keys pass and reach insertVoucher with the
 * spread order.
 */
const posOrder = Joi.object({
  grand_total: Joi.number().required(),
  party: Joi.object().required(),
  items: anyRecords.required(),
  charges: Joi.object().required(),
  payment: Joi.object({ amount: Joi.number().allow("", null) })
    .unknown()
    .required(),
}).unknown();

/** The quick bill: its lines name their products as sent, and its number is its id. */
export const savePosOrder = operation<{ posOrder: PosOrder }>({
  ...saveTexts,
  schema: Joi.object({ posOrder: posOrder.required() }).required(),
  logAs: "Error while fetching POS Order",
  run: ({ posOrder: order }, { write }) =>
    write(async (tx) => {
      const party_id = await resolveParty(tx, order.party, order.created_by);
      const id = await tx.nextId();
      // The id is drawn before the insert because the number is made from it: id 12 gives "12".
      const voucher = await insertVoucher(tx, id, { ...order, party_id, voucher_number: String(id) });
      await insertLines(tx, voucher, order.items);
      await insertVoucherCharges(tx, voucher, [order.charges]);
      await tx.queue("voucher", id, "add", []);
      await paymentFromVoucher(tx, voucher, {
        ...order.payment,
        amount: order.payment.amount,
        userId: voucher.created_by,
      });
      return undefined;
    }),
});

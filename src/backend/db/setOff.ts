/** An invoice that is taken back unpaid and its credit notes settle each other, by a payment of 0 allocated to all. */
const SET_OFFS = "select id from payment where amount = 0";

/** SQL for how much of a voucher was set off rather than paid. Few vouchers are, so only theirs are summed up. */
export const setOffSql = (voucherId: string) =>
  `case when ${voucherId} in (select voucher_id from voucher_payment where payment_id in (${SET_OFFS})) then
    (select total(amount) from voucher_payment where voucher_id = ${voucherId} and payment_id in (${SET_OFFS})) else 0 end`;

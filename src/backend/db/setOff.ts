/** What was taken back unpaid is settled by payments of 0, allocated to both an invoice and its credit note. */
const SET_OFFS = "select id from payment where amount = 0";

/** SQL for how much of a voucher was set off rather than paid. Its first test keeps the sum to the few that it concerns. */
export const setOffSql = (voucherId: string) =>
  `case when ${voucherId} in (select voucher_id from voucher_payment where payment_id in (${SET_OFFS})) then
    (select total(amount) from voucher_payment where voucher_id = ${voucherId} and payment_id in (${SET_OFFS})) else 0 end`;

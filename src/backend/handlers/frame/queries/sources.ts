/**
 * What figures are read from. The aliases are the same in every query: `v` voucher, `i` its line,
 * `c` the line's catalogue product, `p` party, `m` payment. Rows marked for deletion never count,
 * and the joins are outer ones, so that a sale outlives its party and its products.
 */
import type { Knex } from "knex";
import {
  creditVoucherTypes,
  debitVoucherTypes,
  type VoucherType,
  voucherTypes,
  voucherTypesWhere,
} from "#shared/documents/voucherTypes.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { localDaySql, onLocalDays } from "../../../db/localDays.ts";
import { setOffSql } from "../../../db/setOff.ts";
import { isOneOf, money, number, sql, text } from "./sql.ts";

/** Invoices with their returns and notes. */
export const salesTypes = voucherTypesWhere((rule) => rule.side === "sales" && rule.turnover !== 0);
export const purchaseTypes = voucherTypesWhere((rule) => rule.side === "purchase" && rule.turnover !== 0);

/** What the counts and averages of a side take in. */
export const salesTypesWithQuotes: VoucherType[] = [...salesTypes, "quote"];
export const purchaseTypesWithOrders: VoucherType[] = [...purchaseTypes, "purchase_order"];

export const isOfType = (types: readonly VoucherType[]) => isOneOf("v.type", types);

const withTurnover = (sign: number) => isOfType(voucherTypesWhere((rule) => rule.turnover === sign));

/** An amount as it counts in turnover: returns and notes take away, quotes and orders count nothing. */
export const signed = (amount: string) =>
  `(case when ${withTurnover(1)} then 1 when ${withTurnover(-1)} then -1 else 0 end) * (${amount})`;

export function vouchersOfAnyType(db: Knex): Knex.QueryBuilder {
  return db("voucher as v").where("v.queued_for_delete", 0);
}

export function vouchers(db: Knex, types: readonly VoucherType[], days: DayRange | null = null): Knex.QueryBuilder {
  return vouchersOfAnyType(db).whereIn("v.type", types).modify(onLocalDays("v.voucher_date", days));
}

export function lines(db: Knex, types: readonly VoucherType[], days: DayRange | null = null): Knex.QueryBuilder {
  return vouchers(db, types, days).join("voucher_item as i", "i.voucher_id", "v.id");
}

export function linesOfProduct(db: Knex, productId: number | string | null, types: readonly VoucherType[]) {
  return lines(db, types).where("i.product_id", productId);
}

export function payments(db: Knex): Knex.QueryBuilder {
  return db("payment as m").where("m.queued_for_delete", 0);
}

export function withParty(query: Knex.QueryBuilder): void {
  query.leftJoin("party as p", "p.id", "v.party_id");
}

export function withProduct(query: Knex.QueryBuilder): void {
  query.leftJoin("catalog_product as c", "c.id", "i.product_id");
}

/** Joins the party's category as `g`. */
export function withPartyCategory(query: Knex.QueryBuilder): void {
  query.leftJoin("category as g", "g.id", "p.category_id");
}

const noteTypes = voucherTypesWhere((rule) => rule.turnover === -1);

/**
 * A note over a price alone calls its goods a service, so that none come back. A membership's bill calls them that too, but
 * sells them. The voucher's type comes first: an index holds what else is read of a sold line.
 */
export function isPriceAlone(voucher: string, line: string, product: string): string {
  const isGoods = `${product}.type = 'goods' and ${product}.is_subscribable is not 1`;
  return `${isOneOf(`${voucher}.type`, noteTypes)} and ${line}.type = 'service'
    and (${product}.id is null or (${isGoods}))`;
}

/** What went out, came in or came back on a line. Whether a deleted product was a service is not known here. */
export const lineQuantity = `iif(c.id and ${isPriceAlone("v", "i", "c")}, 0, i.quantity)`;
export const netQuantity = signed(lineQuantity);

/** Neither a membership product nor a bookable slot. */
export const isTradedProduct = "c.is_subscribable is not 1 and c.is_slot is not 1";

const restAfter = (types: readonly VoucherType[]) => `max(0, ${number("m.amount")} - (
  select total(a.amount) from voucher_payment a cross join voucher v on v.id = a.voucher_id
  where a.payment_id = m.id and v.queued_for_delete = 0 and ${isOfType(types)}))`;

/** The part of a payment that no live voucher has taken. */
export const unallocatedAmount = restAfter(voucherTypes);
/** The part that lowers no debt. What another program has put on an offer or an order is an advance too. */
export const advancedAmount = restAfter([...debitVoucherTypes, ...creditVoucherTypes]);

const paysVoucherOf = (types: readonly VoucherType[]) => `exists (select 1 from voucher_payment a cross join voucher v
  on v.id = a.voucher_id where a.payment_id = m.id and ${isOfType(types)})`;

/** Whether a payment comes from or goes back to a customer. What settles nothing is judged by its party. */
export const isWithCustomer = `(${paysVoucherOf(voucherTypesWhere((rule) => rule.side === "sales"))} or not
  (${paysVoucherOf(voucherTypesWhere((rule) => rule.side === "purchase"))}
    or exists (select 1 from party where party.id = m.party_id and party.type = 'supplier')))`;

/** The date that the user gave a payment, by which every list and book goes. */
export const paymentDateOf = (table: string) =>
  sql<string>(`coalesce(nullif(${table}.payment_date, ''), ${table}.created_at)`);
export const paymentDate = paymentDateOf("m");

export const voucherDay = sql<string>(localDaySql("v.voucher_date"));
export const voucherMonth = sql<string>(`substr(${voucherDay}, 1, 7)`);

/** Orders vouchers by their day, and within it as they were made. */
export const inDateOrder = `${voucherDay}, v.id`;

const setOff = setOffSql("v.id");

export const voucherFields = {
  id: sql<number>("v.id"),
  type: sql<VoucherType>("v.type"),
  number: text("v.voucher_number"),
  date: text("v.voucher_date"),
  total: money("v.grand_total"),
  paid: money("v.paid_amount"),
  /** What was paid in money, and what was to be: both without what a credit note was set off against. */
  received: money(`${number("v.paid_amount")} - ${setOff}`),
  charged: money(`${number("v.grand_total")} - ${setOff}`),
  unpaid: money(`${number("v.grand_total")} - ${number("v.paid_amount")}`),
  partyName: text("p.name"),
};

import type { Knex } from "knex";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { localDaySql } from "../../../db/localDays.ts";
import {
  inDateOrder,
  isOfType,
  lines,
  salesTypes,
  voucherDay,
  vouchers,
  withParty,
  withProduct,
} from "../../frame/queries/sources.ts";
import { type Columns, isOneOf, money, number, selectRows, sql, text } from "../../frame/queries/sql.ts";

// Debit notes are raised on suppliers, and have no place in a return of sales.
export const noteTypes: VoucherType[] = ["sales_return", "credit_note"];

const isToConsumer = (voucher: string) =>
  `(nullif(trim(${voucher}.gstin), '') is null and ${voucher}.supply_type like '%B2C')`;

/** Asks this of a note's bill: the one that it names, else the customer's last one of an earlier day with such goods. */
const isBillToConsumer = `(select ${isToConsumer("bill")} from voucher bill
  where bill.party_id = v.party_id and bill.type = 'sales_invoice' and bill.queued_for_delete = 0
    and (bill.voucher_number = trim(v.reference) or (${localDaySql("bill.voucher_date")} < ${voucherDay} and exists (
      select 1 from voucher_item sold where sold.voucher_id = bill.id
        and sold.product_id in (select product_id from voucher_item where voucher_id = v.id))))
  order by bill.voucher_number is trim(v.reference) desc, ${localDaySql("bill.voucher_date")} desc, bill.id desc limit 1)`;

/** The notes that take back no credit, since their bills went to consumers. Most customers have no such bill. */
function notesToConsumers(db: Knex, types: readonly VoucherType[], days: DayRange | null): Knex.QueryBuilder {
  const notes = types.filter((type) => noteTypes.includes(type));
  return vouchers(db, notes, days)
    .whereRaw(
      `v.party_id in (select party_id from voucher where type = 'sales_invoice' and ${isToConsumer("voucher")})`,
    )
    .whereRaw(`${isToConsumer("v")} is not 1 and ${isBillToConsumer}`)
    .distinct("v.id");
}

/** With the notes on bills to consumers as `b`. */
export function gstLines(db: Knex, types: readonly VoucherType[], days: DayRange | null): Knex.QueryBuilder {
  return lines(db, types, days)
    .modify(withParty)
    .modify(withProduct)
    .leftJoin(notesToConsumers(db, types, days).as("b"), "b.id", "v.id");
}

export function listLines<Fields extends Columns>(query: Knex.QueryBuilder, fields: Fields) {
  return selectRows(query.orderByRaw(`${inDateOrder}, i.id`), fields);
}

const isSaleToConsumer = `(${isOfType(salesTypes)} and v.supply_type like '%B2C')`;

const presentGstin = "nullif(trim(p.gstin), '')";
// Most vouchers have the GSTIN that their party has by now, and are not looked at twice.
const isCorrected = "(v.gstin <> p.gstin and is_gstin_corrected(v.gstin, p.gstin))";

/** As `billedGstin` has it: a GSTIN that a customer gets later does not change a filed month. */
export const gstin = text(
  `case when b.id then null when ${isCorrected} then ${presentGstin}
    else coalesce(nullif(trim(v.gstin), ''), iif(${isSaleToConsumer}, null, ${presentGstin})) end`,
);
export const hasGstinSince = number(`${gstin} is null and ${presentGstin} is not null`);
export const isRegistered = `(b.id is null and (${gstin} is not null or coalesce(v.supply_type, '') like '%B2B'))`;

/** The catalogue's code, since a wrong one is corrected there and not on paid bills. The billed one stands in for it. */
export const hsn = sql<number | null>("coalesce(nullif(c.hsn + 0, 0), nullif(i.hsn + 0, 0))");

export const taxRate = number("i.tax_rate");

/** Nil-rated, exempt or outside GST. */
export const isUntaxed = `(${taxRate} = 0 or ${isOneOf("coalesce(i.tax_code, '')", ["GST_ZERO", "GST_EXEMPT", "GST_NONE"])})`;

/** A line's own quantity, value and tax; `counted` may give them a sign. */
export function lineAmounts(counted = (amount: string) => amount) {
  return {
    quantity: number(counted("i.quantity")),
    taxable_value: money(counted("i.taxable_value")),
    igst: money(counted("i.igst")),
    cgst: money(counted("i.cgst")),
    sgst: money(counted("i.sgst")),
    cess: money(counted("i.cess")),
  };
}

async function homeState(db: Knex): Promise<number | null> {
  const [settings] = await selectRows(db("app_config").whereRaw("json_valid(settings)").orderBy("id").limit(1), {
    place_of_supply: number("settings ->> 'place_of_supply'"),
    gstin: sql<string>("cast(coalesce(settings ->> 'gstin', '') as text)"),
  });
  return homeStateOf(settings ?? {});
}

/** Where a voucher's supply took place, as seen from the business's own state. */
export async function placeOfSupply(db: Knex) {
  const home = (await homeState(db)) ?? "null";
  const state = sql<number | null>(`coalesce(nullif(${number("v.place_of_supply")}, 0), ${home})`);
  return { state, isInterState: `coalesce(${state} <> ${home}, 0)` };
}

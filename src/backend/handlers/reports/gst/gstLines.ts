import type { Knex } from "knex";
import type { VoucherType } from "#shared/documents/voucherTypes.ts";
import { homeStateOf } from "#shared/gst/states.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { inDateOrder, isOfType, lines, salesTypes, withParty, withProduct } from "../../frame/queries/sources.ts";
import { type Columns, isOneOf, money, number, selectRows, sql, text } from "../../frame/queries/sql.ts";

export function gstLines(db: Knex, types: readonly VoucherType[], days: DayRange | null): Knex.QueryBuilder {
  return lines(db, types, days).modify(withParty).modify(withProduct);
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
  `iif(${isCorrected}, ${presentGstin}, coalesce(nullif(trim(v.gstin), ''), iif(${isSaleToConsumer}, null, ${presentGstin})))`,
);
export const hasGstinSince = number(`${gstin} is null and ${presentGstin} is not null`);
export const isRegistered = `(${gstin} is not null or coalesce(v.supply_type, '') like '%B2B')`;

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

/**
 * The one rule for what a party owes: its opening balance, plus its debits, less its credits.
 * Above 0 is to collect, below 0 to pay. Payments count in full, whatever they are allocated to.
 */
import type { Knex } from "knex";
import { creditVoucherTypes, debitVoucherTypes } from "#shared/documents/voucherTypes.ts";
import type { PartyBalanceSummary, PartyLedgerRow } from "#shared/records/index.ts";
import type { DayRange } from "#shared/time/periods.ts";
import { sumMoney } from "#shared/values/money.ts";
import { localDaySql, onLocalDays } from "../../db/localDays.ts";
import { paymentDate, payments, vouchers } from "../frame/queries/sources.ts";
import {
  count,
  countWhere,
  isOneOf,
  money,
  moneySum,
  number,
  selectRows,
  selectTotal,
  selectTotals,
  sql,
  text,
  when,
} from "../frame/queries/sql.ts";

const isDebit = isOneOf("e.type", [...debitVoucherTypes, "payment_out"]);
const movement = `iif(${isDebit}, e.amount, -e.amount)`;
const entryDay = localDaySql("e.date");

/** The vouchers and payments that move a party's balance, as `e`. A payment has the date that the user gave it. */
function entries(db: Knex, days: DayRange | null = null): Knex.QueryBuilder {
  const billed = vouchers(db, [...debitVoucherTypes, ...creditVoucherTypes], days).select(
    db.raw("v.id, v.party_id, v.type, v.voucher_number as number, v.voucher_date as date, v.grand_total as amount"),
  );
  const paid = payments(db)
    .whereNotNull("m.type")
    .modify(onLocalDays(paymentDate, days))
    .select(db.raw(`m.id, m.party_id, m.type, m.payment_number, ${paymentDate}, m.amount`));
  return db.from(billed.unionAll(paid).as("e"));
}

export function partyLedger(db: Knex, partyId: number | string, days: DayRange | null): Promise<PartyLedgerRow[]> {
  return selectRows(entries(db, days).where("e.party_id", partyId).orderByRaw(`${entryDay}, e.id`), {
    voucherType: sql<PartyLedgerRow["voucherType"]>("e.type"),
    voucher_number: text("e.number"),
    voucher_date: text("e.date"),
    debit: money(when(isDebit, "e.amount")),
    credit: money(when(`not ${isDebit}`, "e.amount")),
  });
}

/** What the entries before a day come to, without the party's own opening balance. */
export function broughtForward(db: Knex, partyId: number | string, day: string): Promise<number> {
  return selectTotal(entries(db).where("e.party_id", partyId).whereRaw(`${entryDay} < ?`, [day]), moneySum(movement));
}

export async function partyBalance(db: Knex, partyId: number): Promise<number> {
  const opening = await selectTotal(db("party as p").where("p.id", partyId), moneySum("p.opening_balance"));
  return sumMoney([opening, await selectTotal(entries(db).where("e.party_id", partyId), moneySum(movement))]);
}

/** The parties of the directory, as `p`. Any type but the two kinds means all of them. */
export function listedParties(db: Knex, type: unknown): Knex.QueryBuilder {
  const parties = db("party as p").where("p.queued_for_delete", 0);
  return type === "customer" || type === "supplier" ? parties.where("p.type", type) : parties;
}

export function partyBalanceSummary(db: Knex, type: unknown): Promise<PartyBalanceSummary> {
  const moved = entries(db)
    .select("e.party_id", db.raw(`total(${movement}) as amount`))
    .groupBy("e.party_id");
  const balance = `round(${number("p.opening_balance")} + ${number("moved.amount")}, 2)`;
  return selectTotals(listedParties(db, type).leftJoin(moved.as("moved"), "moved.party_id", "p.id"), {
    totalParties: count,
    totalToCollect: moneySum(`max(${balance}, 0)`),
    totalToPay: moneySum(`max(-${balance}, 0)`),
    toCollectCount: countWhere(`${balance} > 0`),
    toPayCount: countWhere(`${balance} < 0`),
  });
}

/**
 * The parties (`p`) with entries on the given days, one row each, for `outstandingFields`. Over all time the opening
 * balances count too, so that each row comes to the party's balance.
 */
export function outstandingByParty(db: Knex, days: DayRange | null): Knex.QueryBuilder {
  const parts = entries(db, days).select("e.party_id", db.raw(`${movement} as amount`));
  if (!days) {
    const opening = number("p.opening_balance");
    const opened = listedParties(db, null).whereRaw(`${opening} <> 0`);
    parts.unionAll(opened.select(db.raw(`p.id, ${opening}`)));
  }
  const owed = db
    .from(parts.as("part"))
    .select(db.raw("party_id, round(total(amount), 2) as balance"))
    .groupBy("party_id");
  return listedParties(db, null).join(owed.as("owed"), "owed.party_id", "p.id").orderBy(["p.name", "p.id"]);
}

export const outstandingFields = {
  PartyName: text("p.name"),
  toCollect: money("max(owed.balance, 0)"),
  toPay: money("max(-owed.balance, 0)"),
  amount: money("owed.balance"),
};

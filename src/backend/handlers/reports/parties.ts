/*
 * Reads three reports about what parties owe: the ledger of one party, the outstanding amount of
 * each party, and unpaid sales by days past due. The first two take period bounds, which become a
 * range of days or null, and leave the sums to queries shared with the party handlers. The ageing
 * report takes no period. It sorts unpaid vouchers into buckets in SQL, one row per party, and
 * then lets returns cancel debts in memory.
 */
import { today } from "#shared/time/dates.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { subtractMoney } from "#shared/values/money.ts";
import { localDaySql } from "../../db/localDays.ts";
import { operation, rejectingOperation } from "../frame/operation.ts";
import { type Choice, choiceSchema, reportSchema } from "../frame/queries/arguments.ts";
import { daysOf } from "../frame/queries/periods.ts";
import { salesTypes, signed, voucherFields, vouchers, withParty, withPartyCategory } from "../frame/queries/sources.ts";
import { moneySum, selectRows, text, when, whereChosen } from "../frame/queries/sql.ts";
import { broughtForward, outstandingByParty, outstandingFields, partyLedger } from "../parties/balance.ts";
import { periodReport } from "./periodReport.ts";

/** `openingBalance` is what earlier entries bring forward; the party's own opening balance comes on top of it. */
export const getPartyLedgerReport = operation({
  schema: reportSchema({ partyData: choiceSchema }),
  success: "Successfully fetched Party Ledger Report",
  failure: "Error while fetching Party Ledger report",
  async run({ partyData, ...bounds }: PeriodBounds & { partyData: Choice }, { db }) {
    // Null days mean all time: nothing lies before the period, so the opening balance is 0.
    // Without a chosen party the answer is 0 and an empty ledger, and neither balance query runs.
    const days = daysOf(bounds);
    return {
      openingBalance: partyData && days ? await broughtForward(db, partyData, days.firstDay) : 0,
      ledger: partyData ? await partyLedger(db, partyData, days) : [],
    };
  },
});

export const getPartyWise = periodReport({
  success: "Successfully Party wise outstanding report",
  failure: "Error while fetching Party wise outstanding report",
  announce: "party wise outstanding hitted",
  filters: { categoryData: choiceSchema },
  read: (db, days, { categoryData }: { categoryData: Choice }) =>
    selectRows(
      outstandingByParty(db, days).modify(withPartyCategory).modify(whereChosen("p.category_id", categoryData)),
      {
        ...outstandingFields,
        PhoneNo: text("p.phone_number"),
        category: text("g.name"),
      },
    ),
});

/**
 * The order matters, because lessReturns uses up a return from left to right. The names must match
 * the columns that the ageing query selects.
 */
const oldestFirst = ["moreThan45Days", "last31To45Days", "last16To30Days", "last1To15Days"] as const;

/** A return that is not refunded cancels the oldest debts. */
function lessReturns<Row extends Record<(typeof oldestFirst)[number], number>>(row: Row, returned: number): Row {
  // With 500 returned, 300 in the oldest bucket and 400 in the next, the first takes 300 and falls
  // to 0, and the second takes the other 200 and falls to 200. No bucket is taken below what it
  // holds. What is left after the last bucket changes nothing here.
  let left = returned;
  const buckets = oldestFirst.map((bucket) => {
    const taken = Math.min(left, row[bucket]);
    left = subtractMoney(left, taken);
    return [bucket, subtractMoney(row[bucket], taken)];
  });
  return { ...row, ...Object.fromEntries(buckets) };
}

/** What each customer has left unpaid, by days past due. What is not yet due shows in the total only. */
export const getReceivableAgeingReport = rejectingOperation({
  success: "Successfully Receivable Ageing Report",
  failure: "Error while fetching Receivable Ageing Report",
  async run(_: unknown, { db }) {
    const { unpaid } = voucherFields;
    const isInvoice = "v.type = 'sales_invoice'";
    // An invoice due ten days ago gives 10 and falls in the first bucket; one due today gives 0
    // and falls in none.
    const overdue = (days: string) =>
      moneySum(
        when(`${isInvoice} and julianday('${today()}') - julianday(${localDaySql("v.due_date")}) ${days}`, unpaid),
      );
    // Paid vouchers drop out before the grouping, so a party with nothing unpaid gets no row.
    const query = vouchers(db, salesTypes)
      .modify(withParty)
      .whereRaw(`${unpaid} > 0`)
      .groupBy("v.party_id")
      .orderBy(["p.name", "v.party_id"]);
    const rows = await selectRows(query, {
      partyName: voucherFields.partyName,
      last1To15Days: overdue("between 1 and 15"),
      last16To30Days: overdue("between 16 and 30"),
      last31To45Days: overdue("between 31 and 45"),
      moreThan45Days: overdue("> 45"),
      totalAmount: moneySum(signed(unpaid)),
      returned: moneySum(when(`not ${isInvoice}`, unpaid)),
    });
    // The returns are already subtracted in totalAmount, so only the buckets change, and
    // `returned` itself is not answered.
    return rows.map(({ returned, ...row }) => lessReturns(row, returned));
  },
});

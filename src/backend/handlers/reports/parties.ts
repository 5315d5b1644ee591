import { today } from "#shared/dates.ts";
import type { PeriodBounds } from "#shared/periods.ts";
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

/** What each customer has left unpaid, by days past due. What is not yet due shows in the total only. */
export const getReceivableAgeingReport = rejectingOperation({
  success: "Successfully Receivable Ageing Report",
  failure: "Error while fetching Receivable Ageing Report",
  run(_: unknown, { db }) {
    const open = signed(voucherFields.unpaid);
    const overdue = (days: string) =>
      moneySum(when(`julianday('${today()}') - julianday(${localDaySql("v.due_date")}) ${days}`, open));
    const query = vouchers(db, salesTypes)
      .modify(withParty)
      .whereRaw(`${voucherFields.unpaid} > 0`)
      .groupBy("v.party_id")
      .orderBy(["p.name", "v.party_id"]);
    return selectRows(query, {
      partyName: voucherFields.partyName,
      last1To15Days: overdue("between 1 and 15"),
      last16To30Days: overdue("between 16 and 30"),
      last31To45Days: overdue("between 31 and 45"),
      moreThan45Days: overdue("> 45"),
      totalAmount: moneySum(open),
    });
  },
});

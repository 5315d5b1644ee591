import type { StatementRequest } from "#shared/records/index.ts";
import type { PeriodBounds } from "#shared/time/periods.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { webAddress } from "../webAddress.ts";
import {
  currentRows,
  keyOf,
  lacksLaterMoney,
  type StatementChoice,
  type StatementVoucherRow,
  statementRows,
} from "./statementRows.ts";

export const statementVouchers = querySlice(
  "generateStatement",
  "generateStatement/getVouchersByParty",
  async (choice: StatementChoice & PeriodBounds & { partyId: number }) => {
    const { partyId, startDate, endDate } = choice;
    // A statement of all types brings forward what came before the period.
    const bounds = choice.voucherType === "all" ? {} : { startDate, endDate };
    const [entries, party] = await Promise.all([
      dataOf(api.getStatementVouchers({ partyId, ...bounds })),
      dataOf(api.getPartyById(partyId)),
    ]);
    return { rows: statementRows(party, entries, choice), lacksLaterMoney: lacksLaterMoney(entries, choice) };
  },
  { failure: "Error fetching vouchers", watches: ["voucher", "payment", "party"] },
);

/** The chosen rows with today's figures: a bill that the list no longer shows may have been paid or deleted since. */
export async function asTheyStand(chosen: readonly StatementVoucherRow[], partyId: number, period: PeriodBounds) {
  const [entries, party] = await Promise.all([
    dataOf(api.getStatementVouchers({ partyId })),
    dataOf(api.getPartyById(partyId)),
  ]);
  const current = new Map(currentRows(party, entries, period).map((row) => [keyOf(row), row]));
  const rows = chosen.flatMap((row) => current.get(keyOf(row)) ?? []);
  if (rows.length === 0) throw new Error("No vouchers found");
  return rows;
}

/** Has the server draw the statement, and gives the address of its PDF. */
export const generateStatement = asyncAction("generateStatement/generate", async (request: StatementRequest) => {
  const answer = await savedData(api.generateVoucherStatement({ ...request, app_flavor: flavor }));
  const address = webAddress(answer.data);
  if (!address) throw new Error("Error generating statement");
  return address.href;
});

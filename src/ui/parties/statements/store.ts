import type { PeriodBounds } from "#shared/periods.ts";
import type { StatementRequest } from "#shared/records/index.ts";
import { flavor } from "#ui/core/branding/edition.ts";
import { api, dataOf, savedData } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";
import { webAddress } from "../webAddress.ts";
import { type StatementChoice, statementRows } from "./statementRows.ts";

export const statementVouchers = querySlice(
  "generateStatement",
  "generateStatement/getVouchersByParty",
  async ({ paidFilter, voucherType, ...filter }: StatementChoice & PeriodBounds & { partyId: number }) =>
    statementRows(await dataOf(api.getStatementVouchers(filter)), { paidFilter, voucherType }),
  { failure: "Error fetching vouchers", watches: ["voucher", "payment"] },
);

/** Has the server draw the statement, and gives the address of its PDF. */
export const generateStatement = asyncAction("generateStatement/generate", async (request: StatementRequest) => {
  const answer = await savedData(api.generateVoucherStatement({ ...request, app_flavor: flavor }));
  const address = webAddress(answer.data);
  if (!address) throw new Error("Error generating statement");
  return address.href;
});

import { toFixed2 } from "#shared/money.ts";
import { type ApiData, api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

const watches = ["party", "voucher", "payment"] as const;

export const partyProfileInfo = querySlice(
  "partyProfileInfo",
  "partyProfileInfo/fetch",
  async (id: number) => ({
    ...(await dataOf(api.getPartySummary(id))),
    balance: await dataOf(api.getPartyBalance(id)),
  }),
  {
    logAs: "Error while fetching Party Profile Info",
    failure: "Error while fetching party Profile Info report. Please try again later.",
    watches,
  },
);

export const partySalesTotal = querySlice(
  "partySalesTotal",
  "partySalesTotal/fetch",
  (id: number) => dataOf(api.getPartySalesTotal(id)),
  {
    logAs: "Error while fetching Total Party sales",
    failure: "Error while fetching party sales total. Please try again later.",
    watches,
  },
);

export function averageOrder({ overallTotal, totalSalesCount }: ApiData<"getPartySalesTotal">): number {
  return totalSalesCount ? toFixed2(overallTotal / totalSalesCount) : 0;
}

/*
 * Reads the figures shown for one party, each in a query slice of its own that takes the party's
 * id. A slice asks the bridge and its answer goes to the store, so one failed read leaves the
 * other figures alone. The slices share one watch list and go stale together. The average order is
 * not read at all but worked out from the sales total.
 */
import { toFixed2 } from "#shared/values/money.ts";
import { type ApiData, api, dataOf } from "#ui/core/bridge.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

/**
 * A change to a party, a voucher or a payment makes these figures stale; without a name in this
 * list, they would stay old after that kind of change.
 */
const watches = ["party", "voucher", "payment"] as const;

/**
 * The two reads run one after the other, and a failure of either fails the whole. The balance is
 * written last, so it wins over a field of that name in the summary.
 */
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

/**
 * With no sales the answer is 0, where a division would give NaN. A total of 1000 over 3 sales
 * gives 333.33.
 */
export function averageOrder({ overallTotal, totalSalesCount }: ApiData<"getPartySalesTotal">): number {
  return totalSalesCount ? toFixed2(overallTotal / totalSalesCount) : 0;
}

/** What is open on the party's vouchers and payments, without its opening balance. */
export const collectAndPayChart = querySlice(
  "collectAndPayChart",
  "CollectAndPayChart/fetchToPayAndToCollectData",
  (id: number) => dataOf(api.toPayAndToCollectData(id)),
  { watches },
);

/**
 * The answer is stored as the call gives it, not passed through `dataOf` like the others here, so
 * readers get a different shape.
 */
export const lastOrder = querySlice(
  "lastOrder",
  "partyProfileInfo/getLastOrder",
  (id: number) => api.getLastOrderDate(id),
  {
    logAs: "Error while fetching last Order",
    watches,
  },
);

export const partyTransaction = querySlice(
  "partyTransaction",
  "partyTransaction/fetch",
  (id: number) => dataOf(api.getPartyTransaction(id)),
  {
    logAs: "Error while fetching Party Transaction",
    failure: "Error while fetching party Transaction report. Please try again later",
    watches,
  },
);

export const partyLedger = querySlice(
  "partyLedger",
  "partyLedger/fetch",
  (id: number) => dataOf(api.getPartyLedger(id)),
  {
    logAs: "Error while fetching Party Ledger",
    failure: "Unable to retrieve the party ledger report. Please try again later.",
    watches,
  },
);

export const partyItems = querySlice(
  "partyItems",
  "itemWiseReport/fetchitemReport",
  (id: number) => dataOf(api.getItemReport(id)),
  {
    logAs: "Error while fetching Item Report",
    failure: "Unable to retrieve the item-wise report. Please try again later.",
    watches,
  },
);

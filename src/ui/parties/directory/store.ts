import { unpackRows } from "#shared/bridge/packedRows.ts";
import type { PartyGraph, PartyType } from "#shared/records/index.ts";
import { isFlagOn } from "#shared/values/flags.ts";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { asyncAction } from "#ui/core/store/asyncAction.ts";
import { querySlice } from "#ui/core/store/querySlice.ts";

export const partyTypes = [
  { value: "customer", label: "Customer" },
  { value: "supplier", label: "Supplier" },
] as const;

export type ListedType = PartyType | "All";

const readTexts = {
  logAs: "Error while fetching party",
  failure: "Error while fetching party. Please try again later.",
};

/** These lists hold no balances, so a sale or a payment never makes them stale. */
const listOptions = { ...readTexts, watches: ["party"], cached: true } as const;

export const partyList = querySlice(
  "getParty",
  "getParty/fetch",
  async () => unpackRows(await dataOf(api.getPartyRows())),
  listOptions,
);

/** The parties of every type, as pickers offer them. `loadParty` gives the whole of one. */
export const partyChoices = querySlice(
  "partyChoices",
  "getParty/fetchChoices",
  async () => unpackRows(await dataOf(api.getPartyChoices())),
  listOptions,
);

const readParty = (id: number): Promise<PartyGraph> => dataOf(api.getPartyById(id));

/** A party with its addresses and category. */
export const loadParty = asyncAction("getParty/load", readParty, { logAs: readTexts.logAs });

/** A number belongs to one party, a customer first. */
async function partyWithNumber(phone: string | null | undefined): Promise<number | undefined> {
  const holders = unpackRows(await dataOf(api.getPartyChoices())).filter((party) => party.phone_number === phone);
  return (holders.find(({ type }) => type === "customer") ?? holders[0])?.id;
}

/** What stands open with a party; null for one that is not stored yet. */
export const partyAccount = querySlice(
  "partyAccount",
  "partyAccount/fetch",
  async ({ id, phone_number }: { id?: number; phone_number?: string | null }) => {
    const stored = id ?? (await partyWithNumber(phone_number));
    if (!stored) return null;
    const { type } = await readParty(stored);
    const balance = await dataOf(api.getPartyBalance(stored));
    const open =
      balance > 0 ? await dataOf(api.fetchSalesByParty({ party_id: stored, payment_type: "payment_in", ids: [] })) : [];
    const fees = open.filter((bill) => isFlagOn(bill.is_subscription));
    const owed = sumMoney(fees.map((bill) => subtractMoney(bill.grand_total, bill.paid_amount)));
    /** `owesFees` tells that bills of memberships are all that is owed. */
    return { type, balance, owesFees: owed > 0 && owed >= balance };
  },
  { logAs: readTexts.logAs, watches: ["party", "voucher", "payment"] },
);

/** The party whose details are on show. */
export const shownParty = querySlice("partyGet", "partyGet/fetchparty", readParty, {
  logAs: readTexts.logAs,
  watches: ["party", "category"],
});

export const deleteParty = asyncAction(
  "getParty/delete",
  async (id: number) => void (await dataOf(api.deleteParty(id))),
  { logAs: "Error while deleting party", changes: ["party"] },
);

export const partyMetrics = querySlice(
  "partyMetrics",
  "partyMetrics/fetch",
  async (type: ListedType) => {
    const metrics = await dataOf(api.getMetrics({ scope: "party", type }));
    return metrics.scope === "party" ? metrics : undefined;
  },
  { watches: ["party", "voucher", "payment"] },
);

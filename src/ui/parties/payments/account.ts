import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import { subtractMoney, toNumber } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";

/** In rupees: less than this is change left over from a round payment, and tells nothing. */
const LEAST_ON_ACCOUNT = 10;

/** What was paid in this direction and settles neither a bill nor the opening balance. */
async function unusedMoney(partyId: number, type: PaymentType): Promise<number> {
  const { advancedIn, advancedOut } = await dataOf(api.toPayAndToCollectData(partyId));
  const isOut = type === "payment_out";
  const advanced = isOut ? subtractMoney(advancedOut, advancedIn) : subtractMoney(advancedIn, advancedOut);
  if (advanced <= 0) return 0;
  const opening = toNumber((await dataOf(api.getPartyById(partyId))).opening_balance);
  return subtractMoney(advanced, Math.max(0, isOut ? -opening : opening));
}

/** The money on the party's account that may have been for a bill which is paid now; 0 when there is none. */
export async function moneyOnAccount(partyId: number, type: PaymentType): Promise<number> {
  const unused = await unusedMoney(partyId, type);
  return unused < LEAST_ON_ACCOUNT ? 0 : unused;
}

export interface DoubtfulPayment {
  /** What the party owes before the payment. */
  balance: number;
  /** There is no bill that the money could have been for. */
  isAdvance: boolean;
}

/**
 * Whether a payment that settles no bill is hardly meant in this direction: it goes out to a party that owes, or comes in
 * from one that is owed. One that goes out while nothing is owed has mostly been entered with its bill. A party's very
 * first payment cannot have been, and customers pay in advance every day.
 */
export async function doubtAbout(partyId: number, type: PaymentType): Promise<DoubtfulPayment | null> {
  const balance = await dataOf(api.getPartyBalance(partyId));
  const ahead = type === "payment_out" ? balance : -balance;
  if (ahead < (type === "payment_out" ? 0 : LEAST_ON_ACCOUNT)) return null;
  if (balance === 0) {
    const earlier = await dataOf(api.getPayment({ partyId, page: { offset: 0, limit: 1 } }));
    return earlier.length > 0 ? { balance, isAdvance: true } : null;
  }
  return { balance, isAdvance: ahead <= (await unusedMoney(partyId, type)) };
}

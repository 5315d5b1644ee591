import type { PaymentType } from "#shared/documents/voucherTypes.ts";
import type { PaymentGraph, VoucherRow } from "#shared/records/index.ts";
import { addDays, type StoredDate, today, toLocalTime } from "#shared/time/dates.ts";
import { type Amount, subtractMoney, sumMoney, toNumber, toPaise } from "#shared/values/money.ts";
import { api, dataOf } from "#ui/core/bridge.ts";
import { settlementRows } from "./settlement.ts";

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

const timeOf = (date: StoredDate) => toLocalTime(date)?.valueOf() ?? 0;

/** Whether a payment was recorded for a bill that was there. An advance is older than the bill that it is ticked for. */
const isForBill = ({ created_at, voucher_payment }: PaymentGraph) =>
  voucher_payment.some(({ voucher }) => voucher && timeOf(voucher.created_at) <= timeOf(created_at));

/**
 * What went out to a supplier since a bill of theirs was last paid: a deposit, or the change of a round payment, was there
 * then already.
 */
async function newMoney(partyId: number): Promise<number> {
  const payments = await dataOf(api.getPayment({ partyId, type: "payment_out" }));
  const lastPaid = Math.max(0, ...payments.filter(isForBill).map(({ created_at }) => timeOf(created_at)));
  const unused = payments.filter((payment) => payment.voucher_payment.length === 0);
  return sumMoney(unused.filter(({ created_at }) => timeOf(created_at) > lastPaid).map(({ amount }) => amount));
}

export interface PaidBill {
  /** What the payment leaves open on the bill. */
  leftOpen?: number;
  /** The bill, if it is stored already. */
  stored?: Pick<VoucherRow, "id" | "created_at">;
}

/** What came in before a bill was made is for those that were open by then: regulars pay round sums, and single bills. */
async function moneyBesideOthers(partyId: number, unused: number, bill: NonNullable<PaidBill["stored"]>) {
  const isEarlier = ({ created_at }: { created_at: StoredDate }) => timeOf(created_at) < timeOf(bill.created_at);
  const payments = await dataOf(api.getPayment({ partyId, type: "payment_in" }));
  const cameSince = sumMoney(
    payments
      .filter((payment) => !isEarlier(payment))
      .flatMap(({ amount, voucher_payment }) => [amount, ...voucher_payment.map((part) => -part.amount)]),
  );
  const open = await dataOf(api.fetchSalesByParty({ party_id: partyId, payment_type: "payment_in", ids: [] }));
  const others = settlementRows("payment_in", open.filter(isEarlier), [], []).filter(({ id }) => id !== bill.id);
  const forOthers = others.map(({ balance_amount }) => -balance_amount);
  return sumMoney([cameSince, Math.max(0, sumMoney([unused, -cameSince, ...forOthers]))]);
}

/**
 * The money on the party's account that may have been for a bill which is paid now; 0 when there is none. What the payment
 * leaves open on the bill is left to an advance.
 */
export async function moneyOnAccount(
  partyId: number,
  type: PaymentType,
  { leftOpen = 0, stored }: PaidBill = {},
): Promise<number> {
  const unused = await unusedMoney(partyId, type);
  if (subtractMoney(unused, leftOpen) < LEAST_ON_ACCOUNT) return 0;
  const readRecent = () => {
    if (type === "payment_out") return newMoney(partyId);
    return stored ? moneyBesideOthers(partyId, unused, stored) : unused;
  };
  const recent = Math.min(unused, await readRecent());
  return recent < LEAST_ON_ACCOUNT ? 0 : recent;
}

/** In days: how far back a bank statement reaches that is entered line by line. */
const STATEMENT_AGE = 60;

/**
 * Customers pay in advance every day, and suppliers are paid before they bring the bill. An advance is in doubt if it goes out
 * to a customer, or if a bill has been paid with the same amount: that may be this payment.
 */
async function isAdvanceDoubtful(partyId: number, type: PaymentType, amount: Amount): Promise<boolean> {
  if (type === "payment_out" && (await dataOf(api.getPartyById(partyId))).type === "customer") return true;
  const days = { startDate: addDays(today(), -STATEMENT_AGE), endDate: today() };
  const payments = await dataOf(api.getPayment({ partyId, type, ...days }));
  return payments.some((payment) => toPaise(payment.amount) === toPaise(amount) && isForBill(payment));
}

export interface DoubtfulPayment {
  /** What the party owes before the payment. */
  balance: number;
  /** There is no bill that the money could have been for. */
  isAdvance: boolean;
}

/** Whether a payment that settles no bill is hardly meant: it goes out to a party that owes, or comes in from one owed. */
export async function doubtAbout(partyId: number, type: PaymentType, amount: Amount): Promise<DoubtfulPayment | null> {
  const balance = await dataOf(api.getPartyBalance(partyId));
  const ahead = type === "payment_out" ? balance : -balance;
  if (ahead < 0) return null;
  const isAdvance = subtractMoney(ahead, await unusedMoney(partyId, type)) < LEAST_ON_ACCOUNT;
  return isAdvance && !(await isAdvanceDoubtful(partyId, type, amount)) ? null : { balance, isAdvance };
}

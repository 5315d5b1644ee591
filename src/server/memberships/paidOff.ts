import { paymentStatus } from "#shared/documents/voucherTypes.ts";
import { localDay } from "#shared/time/dates.ts";
import { sumMoney } from "#shared/values/money.ts";
import type { StoredVoucher } from "../documents/vouchers.ts";

/**
 * Money on a bill, or what a credit note takes off it: what the bill needs of it, what it was meant to settle, the time
 * stamp from which it counts, and the day on which it came, since a payment can be entered later. One that was raised
 * `beganOn` an earlier day.
 */
export type BillPart = Record<"amount" | "meant", number> & Record<"at" | "cameOn" | "beganOn", string>;

type Bill = Pick<StoredVoucher, "grand_total" | "created_at">;

const inOrder = (parts: BillPart[], date: "at" | "cameOn" | "beganOn") => parts.map((part) => part[date]).toSorted();

export const lastEntry = (parts: BillPart[]) => inOrder(parts, "at").at(-1) ?? "";

/**
 * How a bill was paid off, or undefined while it is open. Money pays it: all of it, or the rest that credit notes leave,
 * if they leave any. But notes for half of the bill or more may be there to give an advance back, so they count only
 * once money has come after them.
 */
export function whenPaidOff(bill: Bill, money: BillPart[], notes: BillPart[], rest: number, today: string) {
  const covers = (amounts: number[]) => paymentStatus(bill.grand_total, sumMoney(amounts)) === "Paid";
  const lastMoney = lastEntry(money);
  const lowering = notes.filter(({ at }) => rest > 0 && (2 * rest > bill.grand_total || at <= lastMoney));
  const parts = [money, [...money, ...lowering]].find((some) => covers(some.map(({ amount }) => amount)));
  if (!parts) return undefined;
  // Another desk may have taken money before it heard that the bill was paid.
  const meantBy = (day: string, date: "at" | "cameOn") =>
    parts.filter((part) => part[date] <= day).map(({ meant }) => meant);
  const since = (date: "at" | "cameOn") => inOrder(parts, date).find((day) => covers(meantBy(day, date))) ?? "";
  const earlier = (day: string, limit: string) => (day && day < limit ? day : limit);
  // The day of the entry, not of its arrival; but a terminal's clock may be ahead.
  const paidOn = earlier(localDay(since("at") || bill.created_at), today);
  // A debt is given up by a credit note on a later day than the last money.
  const isGivenUp = lastMoney !== "" && localDay(lastMoney) < paidOn;
  const cameOn = earlier(since("cameOn"), paidOn);
  return { paidOn, cameOn, beganOn: earlier(inOrder(money, "beganOn")[0] ?? "", cameOn), isGivenUp };
}

export type PaidOff = NonNullable<ReturnType<typeof whenPaidOff>>;

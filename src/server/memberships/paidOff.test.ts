/*
 * Holds `whenPaidOff` to a table of named cases. `part` builds money and notes from an amount and
 * a day, and the loop at the end fills in what a case leaves out, works out what the notes leave
 * of the bill and compares the whole answer. A case without `paid` expects undefined, which stands
 * for a bill that is still open.
 */
import { expect, test } from "vitest";
import { subtractMoney, sumMoney } from "#shared/values/money.ts";
import { type BillPart, type PaidOff, whenPaidOff } from "./paidOff.ts";

/** What counts from a day in 2026 on. */
const part = (amount: number, day: string, more: Partial<BillPart> = {}): BillPart => {
  const cameOn = `2026-${day}`;
  // `more` is spread last, so a case can move one field alone: with `cameOn` set to 01-12, a part
  // of 02-20 still counts from 02-20 on.
  return { amount, meant: amount, at: `${cameOn}T05:00:00Z`, cameOn, beganOn: cameOn, ...more };
};

interface Case {
  total?: number;
  money?: BillPart[];
  notes?: BillPart[];
  /** What was refunded of the notes. */
  refunded?: number;
  /** Nothing while the bill is open. */
  paid?: Partial<PaidOff>;
}

/**
 * Parts may stand in any order. The instalments list the 480 of 02-20 first, yet 400 and 300 make
 * just 700 by 01-13, so the bill of 1180 closes on 02-20.
 */
const cases: Record<string, Case> = {
  "a free bill is paid off as it is raised": { total: 0, paid: { paidOn: "2026-01-10" } },
  "instalments pay on the day that completes them": {
    money: [part(480, "02-20"), part(400, "01-12"), part(300, "01-13")],
    paid: { paidOn: "2026-02-20" },
  },
  "a rupee is missing": { money: [part(1179, "01-12")] },
  "a payment that is entered later keeps its date": {
    money: [part(1180, "02-20", { cameOn: "2026-01-12" })],
    paid: { paidOn: "2026-02-20", cameOn: "2026-01-12" },
  },
  "a terminal's clock is ahead": { money: [part(1180, "12-31")], paid: { paidOn: "2026-03-20" } },
  "another desk took money before it heard of the payment": {
    money: [part(100, "03-14"), part(1080, "01-12", { meant: 1180 })],
    paid: { paidOn: "2026-01-12" },
  },
  "a payment was meant for more than it can settle": { money: [part(1, "01-12", { meant: 1180 })] },
  "money pays what a note has left": {
    money: [part(1000, "01-21")],
    notes: [part(180, "01-20")],
    paid: { paidOn: "2026-01-21" },
  },
  "a note lowers the bill on the day of the money": {
    money: [part(1000, "01-20")],
    notes: [part(100, "01-20"), part(80, "01-20")],
    paid: { paidOn: "2026-01-20" },
  },
  "a later note gives up what was still owed": {
    money: [part(1000, "01-12")],
    notes: [part(180, "01-20")],
    paid: { paidOn: "2026-01-20", isGivenUp: true },
  },
  "a refunded note lowers nothing": { money: [part(1000, "01-12")], notes: [part(0, "01-20")], refunded: 180 },
  "a note for half of the bill may give the advance back": {
    money: [part(590, "01-12")],
    notes: [part(590, "01-20")],
  },
  "money after such a note pays what it has left": {
    money: [part(100, "01-12"), part(490, "01-21")],
    notes: [part(590, "01-20")],
    paid: { paidOn: "2026-01-21" },
  },
  "money for the whole bill needs no note": {
    money: [part(590, "01-12"), part(590, "01-21")],
    notes: [part(590, "01-20")],
    paid: { paidOn: "2026-01-21" },
  },
  "notes for all of the bill leave nothing to pay": {
    money: [part(500, "01-21")],
    notes: [part(1180, "01-20")],
  },
};

test.each(Object.entries(cases))("%s", (_, { total = 1180, money = [], notes = [], refunded = 0, paid }) => {
  const bill = { grand_total: total, created_at: "2026-01-10T05:00:00Z" };
  // A refunded note has an amount of 0 but still lowers the rest: 1180 less 180 leaves 1000, while
  // 1000 of money does not cover 1180.
  const rest = subtractMoney(total, sumMoney([refunded, ...notes.map(({ amount }) => amount)]));
  // `cameOn` follows `paidOn` unless the case sets it, and `beganOn` is checked for its type
  // alone.
  const expected = paid && { cameOn: paid.paidOn, beganOn: expect.any(String), isGivenUp: false, ...paid };
  // The last argument is today and caps the day: money stamped 12-31 gives 03-20.
  expect(whenPaidOff(bill, money, notes, rest, "2026-03-20")).toEqual(expected);
});

/*
 * Runs the account checks against a test backend, with real parties, bills and payments instead of
 * mocked answers. The first test covers the doubt about a payment without a bill, the other two
 * the money that a new bill may already have been paid with. Steps build on each other within a
 * test, so moving one changes the balances that later lines expect.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { partyPayment, saleOrder } from "#testing/vouchers.ts";
import { doubtAbout, moneyOnAccount } from "./account.ts";

async function setUp() {
  const { api } = await createTestBackend();
  // Must come before the first check, as the code under test gets no backend passed in.
  vi.stubGlobal("api", api);
  const addParty = async (name: string, changes: { type?: "supplier"; opening_balance?: number } = {}) =>
    dataOf(await api.saveParty({ ...partyForm(name), ...changes }));
  const pay = async (type: "payment_in" | "payment_out", { id }: { id: number }, amount: number) =>
    dataOf(await api.createPaymentParty({ ...partyPayment(id, amount), type }));
  // With a paid amount the bill is stored together with its payment; without one it stays open.
  const buy = async (party: { id: number; name: string }, paid_amount = 0) => {
    const order = saleOrder({ type: "purchase_invoice", voucher_number: "MM/1", party, paid_amount });
    return dataOf(await api.saveSalesOrder({ saleOrder: order }));
  };
  return { api, addParty, pay, buy };
}

test("a payment without a bill is doubted where it makes a balance grow, or where a bill had the same one", async () => {
  const { api, addParty, pay, buy } = await setUp();
  const [asha, mill] = [await addParty("Asha"), await addParty("Mill", { type: "supplier" })];

  await api.saveSalesOrder({ saleOrder: saleOrder({ party: asha }) });
  // She owes 1000, and money going out to her would add to that. None of it is explained by unused
  // payments, so this is no advance.
  expect(await doubtAbout(asha.id, "payment_out", 500)).toEqual({ balance: 1000, isAdvance: false });
  expect(await doubtAbout(asha.id, "payment_in", 500)).toBeNull();
  expect(await doubtAbout(mill.id, "payment_out", 500), "a first advance").toBeNull();

  const { id } = await buy(mill);
  // The same case mirrored: the mill is owed 1000, which shows as -1000, and money coming in from
  // it would raise that.
  expect(await doubtAbout(mill.id, "payment_in", 1000)).toEqual({ balance: -1000, isAdvance: false });
  expect(await doubtAbout(mill.id, "payment_out", 1000)).toBeNull();
  await api.createPayment({ id, paid_amount: 1000, mode: "cash", reference_number: "" });
  // The balance is back at 0, so another payment would be an advance. It equals the 1000 recorded
  // for the bill and may be that payment entered twice; 700 matches none and passes.
  expect(await doubtAbout(mill.id, "payment_out", 1000), "paid with its bill").toEqual({ balance: 0, isAdvance: true });
  expect(await doubtAbout(mill.id, "payment_out", 700), "an advance").toBeNull();

  // Whoever pays in advance each week is not asked each week.
  const regular = await addParty("Regular");
  // In each round the balance is fully explained by unused money, 300 and then 600, so the payment
  // counts as an advance. The earlier 300 has the same amount but belongs to no bill, so it raises
  // no doubt.
  for (const _ of ["one week", "the next"]) {
    await pay("payment_in", regular, 300);
    expect(await doubtAbout(regular.id, "payment_in", 300)).toBeNull();
  }
  await pay("payment_in", asha, 1000);
  // Nothing is owed either way, but an advance that goes out to a customer is doubted whatever its
  // amount.
  expect(await doubtAbout(asha.id, "payment_out", 500), "the wrong key").toEqual({ balance: 0, isAdvance: true });
});

test("money on account may have been for a bill that is paid now, unless it was there before or has its room", async () => {
  const { addParty, pay, buy } = await setUp();
  const mill = await addParty("Mill", { type: "supplier" });
  await pay("payment_out", mill, 1000);
  expect(await moneyOnAccount(mill.id, "payment_out")).toBe(1000);
  await buy(mill, 1000);
  // The 1000 is still unused, but a bill has been paid since it went out, so it is not counted as
  // new.
  expect(await moneyOnAccount(mill.id, "payment_out"), "a deposit").toBe(0);

  // What was owed from before the first bill is no money on account once it is paid, nor is the odd rupee.
  const regular = await addParty("Regular", { opening_balance: 700 });
  await pay("payment_in", regular, 705);
  // Of the 705, 700 cover the opening balance. The 5 left are below the least amount of 10 and
  // count as nothing.
  expect(await moneyOnAccount(regular.id, "payment_in")).toBe(0);
  await pay("payment_in", regular, 300);
  // 705 and 300 make 1005, less the opening 700. If the bill leaves 300 open, 5 remain and are
  // again too little.
  expect(await moneyOnAccount(regular.id, "payment_in")).toBe(305);
  expect(await moneyOnAccount(regular.id, "payment_in", { leftOpen: 300 }), "the rest beside an advance").toBe(0);
});

test("money that came in before a bill was made is for those that were open by then", async () => {
  const { api, addParty, pay } = await setUp();
  // Only the date is faked, so timers that the backend may wait for still run. The clock stands
  // still until a test step moves it.
  vi.useFakeTimers({ toFake: ["Date"] });
  onTestFinished(() => void vi.useRealTimers());
  const { id, name } = await addParty("Regular");
  const sell = async (voucher_number: string) => {
    // One second per record gives every bill and payment its own time, as the result depends on
    // which came first.
    vi.advanceTimersByTime(1000);
    return dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ voucher_number, party: { id, name } }) }));
  };
  const payRound = (amount: number) => {
    vi.advanceTimersByTime(1000);
    return pay("payment_in", { id }, amount);
  };
  // The awaits in the array run from left to right, so both bills exist before the 1500 comes in.
  const [first] = [await sell("SI/1"), await sell("SI/2"), await payRound(1500)];
  const stored = await sell("SI/3");
  // The two older bills leave 2000 open, more than the 1500 that came in before the third, so
  // nothing is left for it. Seen from the first bill, the 1500 came later and no older bill claims
  // it.
  expect(await moneyOnAccount(id, "payment_in", { stored })).toBe(0);
  expect(await moneyOnAccount(id, "payment_in", { stored: first }), "it came after this one").toBe(1500);
  await payRound(300);
  // Of 1800 unused, the 300 came after the third bill and count in full. The other 1500 still fall
  // short of the 2000 open before it.
  expect(await moneyOnAccount(id, "payment_in", { stored })).toBe(300);
});

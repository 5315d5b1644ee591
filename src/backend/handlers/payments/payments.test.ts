/*
 * Runs the payment operations against a test backend and compares answers, stored rows and the
 * sync queue. Several tests start from one payment split over two invoices and then correct, edit
 * or delete it. Others check that refused or malformed calls leave the tables as they were. The
 * last test plays random sequences of operations and checks after each sequence that vouchers,
 * payments and the party ledger still agree.
 */
import * as fc from "fast-check";
import { expect, test } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { paymentStatus, voucherTypes } from "#shared/documents/voucherTypes.ts";
import { today } from "#shared/time/dates.ts";
import { sumMoney } from "#shared/values/money.ts";
import { createTestBackend, dataOf, type TestBackend } from "#testing/backend.ts";
import { expectBooksToAgree } from "#testing/identities.ts";
import { cases } from "#testing/properties.ts";
import { orderLine, partyPayment, queuedChanges, saleOrder, tableDump } from "#testing/vouchers.ts";
import * as vouchers from "../vouchers/operations.ts";
import * as payments from "./operations.ts";

/** Two invoices of 1000, and a payment of 1000 that gives them 600 and 400. */
async function splitPayment() {
  const { api, db } = await createTestBackend();
  const order = saleOrder({ created_at: "2026-01-01T10:00:00.000Z", created_by: 9, updated_by: 9 });
  const first = dataOf(await api.saveSalesOrder({ saleOrder: order })).id;
  const second = dataOf(await api.saveSalesOrder({ saleOrder: order })).id;

  // The form sends the offered vouchers back whole.
  const offered = dataOf(await api.fetchSalesByParty({ id: 1, name: "Walk-in", payment_type: "payment_in" }));
  // Amounts are given by id, so the fixture does not depend on the order in which the vouchers are
  // offered.
  const selectedVoucher = offered.map((voucher) => ({ ...voucher, amount: voucher.id === first ? 600 : 400 }));
  const payment = dataOf(await api.createPaymentParty({ ...partyPayment(1, 1000), selectedVoucher }));
  // Emptied so that a test finds only the changes that it causes itself.
  await db("sync_queue").delete();
  // A function, because each call must read the current amounts. They come in id order, the first
  // invoice before the second.
  return { api, db, first, second, payment, paid: () => db("voucher").orderBy("id").pluck("paid_amount") };
}

test("correcting one allocation moves the payment by the difference", async () => {
  const { api, db, payment, paid } = await splitPayment();
  const correction = { id: payment.voucher_payment[0]?.id ?? 0, amount: 500, rewardPoints: 7 };
  const answer = await api.updatePartialPayment(correction);
  // Lowering the part from 600 to 500 takes the same 100 off the payment, 1000 to 900. The other
  // invoice keeps its 400.
  expect(answer.data).toMatchObject({ totalPaidAmount: 500, payments: [{ amount: 500, payment: { amount: 900 } }] });
  expect(await paid()).toEqual([500, 400]);
  expect(await queuedChanges(db)).toEqual(["voucher add", "payment add"]);
  expect(await db("sync_queue").pluck("extra_payload")).toContainEqual(expect.stringContaining('"reward_points":7'));
});

test("an edit replaces the payment's allocations and keeps money that was taken meanwhile", async () => {
  const { api, db, first, second, payment, paid } = await splitPayment();
  // Without due dates on either invoice, the check below shows which one gets a date again.
  await db("voucher").update({ due_date: null });
  const taken = dataOf(await api.createPayment({ id: second, paid_amount: 100, mode: "card" }));
  expect(taken.payments[1]?.payment).toMatchObject({ payment_date: today(), created_by: 1, mode: "card" });

  // The first invoice loses its 600. The second loses 400, keeps the 100 paid by card and gets
  // 900, which makes 1000.
  dataOf(await api.editPayment({ ...partyPayment(1, 900, [[second, 900]]), id: payment.id }));
  expect(await paid()).toEqual([0, 1000]);
  // What is owed again falls due.
  expect(await db("voucher").whereNull("due_date").pluck("id")).toEqual([second]);

  const { id } = payment;
  // Reads both list shapes each time, since one works out the status in code and the other in SQL.
  const states = async () => [
    dataOf(await api.getPayment({ id })),
    unpackRows(dataOf(await api.getPaymentRows({ id }))),
  ];
  expect(await states()).toMatchObject([[{ status: "close" }], [{ status: "close" }]]);
  // The payment had given all its 900 to this voucher, so the deletion opens it again.
  await api.deleteSalesOrder(second);
  expect(await states()).toMatchObject([[{ status: "open" }], [{ status: "open" }]]);
  const parts: [number, number][] = [
    [second, 800],
    [first, 100],
  ];
  // The 800 meant for the deleted voucher is not added to it, so it shows only the 100 paid by
  // card. The first invoice gets its 100.
  dataOf(await api.editPayment({ ...partyPayment(1, 900, parts), id: payment.id }));
  expect(await paid()).toEqual([100, 100]);
});

test("deleting a payment, even without naming a voucher, takes it off all of them", async () => {
  const { api, db, first, payment, paid } = await splitPayment();
  await db("voucher").update({ due_date: null }).where("id", first);
  // The payment's id comes under data and no voucher is named, so the answer carries null instead
  // of a voucher.
  expect((await api.deleteVoucherPartialPayment({ data: { id: payment.id } })).data).toBeNull();
  expect(await paid()).toEqual([0, 0]);
  // One that was paid at once had no due date. It falls due now, like the other.
  expect(await db("voucher").whereNull("due_date")).toEqual([]);
  // The first invoice is queued twice, once as settled and once for its new due date, yet it is
  // listed once.
  expect(await queuedChanges(db)).toEqual(["payment delete", "voucher add", "voucher add"]);
  // A payment marked for deletion is no longer found. This operation rejects instead of answering
  // with success false.
  await expect(api.deleteVoucherPayment({ payment_id: payment.id })).rejects.toThrow("was not found");
});

test("a paid sale that is returned and refunded leaves the party even", async () => {
  const { api } = await createTestBackend();
  for (const type of ["sales_invoice", "sales_return"] as const) {
    dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type, paid_amount: 1000 }) }));
  }
  expect(dataOf(await api.getParty()).summary).toMatchObject({ totalToCollect: 0, totalToPay: 0 });
});

test("money on an offer or an order is an advance on the party's page and its statement", async () => {
  const { api, db } = await createTestBackend();
  for (const type of ["quote", "proforma_invoice", "purchase_order"] as const) {
    dataOf(await api.saveSalesOrder({ saleOrder: saleOrder({ type, paid_amount: 1000 }) }));
  }
  // The quote and the proforma invoice bring 1000 each as money in. The purchase order is money
  // out.
  expect(dataOf(await api.toPayAndToCollectData(1))).toMatchObject({ advancedIn: 2000, advancedOut: 1000 });
  await expectBooksToAgree({ api, db });
});

test("a payment that cannot be booked is refused whole", async () => {
  const { api, db, first, payment } = await splitPayment();
  const before = await tableDump(db);
  // The cast lets wrong types past the compiler. Both faults are reported together, not just the
  // first.
  expect(await api.createPaymentParty({ ...partyPayment(1, 5), amount: 5, mode: undefined } as never)).toMatchObject({
    data: [{ message: "Mode is required" }, { message: "Amount must be a string" }],
  });
  // In turn: zero, not a number, an unknown party, more allocated than paid, a negative part, and
  // a good part beside an unknown voucher. The 11 would fit the first invoice, which has 400 open,
  // so it fails only against the payment's 10. The last record shows that the good part is not
  // booked alone.
  const refused = [
    partyPayment(1, 0),
    partyPayment(1, Number.NaN),
    partyPayment(42, 10),
    partyPayment(1, 10, [[first, 11]]),
    partyPayment(1, 10, [[first, -1]]),
    partyPayment(1, 10, [
      [first, 5],
      [42, 5],
    ]),
  ];
  for (const record of refused) {
    expect((await api.createPaymentParty(record)).success).toBe(false);
    expect((await api.editPayment({ ...record, id: payment.id })).success).toBe(false);
  }
  // An edit cannot turn money in into money out.
  expect(await api.editPayment({ ...partyPayment(1, 5), type: "payment_out", id: payment.id })).toMatchObject({
    success: false,
  });
  expect(await tableDump(db)).toEqual(before);
});

test("malformed arguments change nothing, and no write reports success for them", async () => {
  const { api, db } = await splitPayment();
  const before = await tableDump(db);
  // Reading or discarding may succeed without finding anything, so these names are held only to
  // the unchanged tables.
  const mayFindNothing = /^(get|discard)/;
  for (const name of [...Object.keys(vouchers), ...Object.keys(payments), "savePosOrder"]) {
    // The names are plain strings, so the type of one operation stands for them all. The arguments
    // are wrong on purpose anyway.
    const call = api[name as "deletePayment"];
    for (const args of [null, "' or 1=1 --%", [], {}, { id: {}, ids: 1, saleOrder: [], posOrder: {} }]) {
      // Some operations reject and others answer with success false. Both count as a failure here.
      const answer = await call(args as never).catch(() => ({ success: false }));
      if (!mayFindNothing.test(name)) expect(answer.success, `${name} ${JSON.stringify(args)}`).toBe(false);
    }
  }
  expect(await tableDump(db)).toEqual(before);
});

/**
 * The numbers carry no meaning until play maps them onto operations and existing rows. Amounts run
 * from -50.00 to 900.00 in whole paise, so some moves are bound to be refused.
 */
const move = fc.record({
  kind: fc.nat(),
  pick: fc.nat(),
  type: fc.constantFrom(...voucherTypes),
  amount: fc.integer({ min: -5_000, max: 90_000 }).map((paise) => paise / 100),
});

async function play(
  { api, db }: TestBackend,
  { kind, pick, type, amount }: typeof move extends fc.Arbitrary<infer Move> ? Move : never,
) {
  const anyId = async (table: string): Promise<number> => {
    const ids = await db(table).pluck("id");
    // For an empty table the remainder is NaN and the lookup gives undefined, so 42 is used as an
    // id that names nothing.
    return ids[pick % ids.length] ?? 42;
  };
  const [voucher, payment, allocation] = [
    await anyId("voucher"),
    await anyId("payment"),
    await anyId("voucher_payment"),
  ];
  // One to three pieces at 333.33 give 333.33, 666.66 or 999.99, so the sums involve paise.
  const items = [orderLine({ item_price: 333.33, quantity: 1 + (pick % 3) })];
  const order = saleOrder({ type, items, party: { id: 2 }, paid_amount: amount });
  // The payment is 10 more than its part, so money is left over. With an amount of -5 the payment
  // is 5 but the part is negative.
  const record = partyPayment(2, amount + 10, [[voucher, amount]]);
  // Wrapped in functions so that only the chosen operation runs.
  const moves = [
    () => api.saveSalesOrder({ saleOrder: order }),
    () => api.editSalesOrder({ ...order, id: voucher }),
    () => api.deleteSalesOrder(voucher),
    () => api.createPayment({ id: voucher, paid_amount: amount }),
    () => api.createPaymentParty(record),
    () => api.editPayment({ ...record, id: payment }),
    () => api.deletePayment(payment),
    () => api.updateVoucherPartialPayment({ id: allocation, amount }),
  ];
  return moves[kind % moves.length]?.();
}

test("the books stay consistent over any sequence of operations", { timeout: 60_000 }, async () => {
  const books = await createTestBackend();
  const { api, db } = books;
  await db("party").insert({ id: 2, name: "Asha", type: "customer" });

  await fc.assert(
    fc.asyncProperty(fc.array(move, { minLength: 10, maxLength: 20 }), async (moves) => {
      // The backend is shared by all runs, so each sequence has to start from empty tables.
      for (const table of ["voucher", "voucher_item", "voucher_payment", "payment"]) await db(table).delete();
      // Starts with a fixed sale, since kind 0 saves an order. Later moves then have a voucher to
      // work on.
      for (const next of [{ kind: 0, pick: 0, type: "sales_invoice", amount: 100 } as const, ...moves]) {
        const before = await tableDump(db);
        // A move that fails must leave no partial writes behind.
        if (!(await play(books, next))?.success) expect(await tableDump(db)).toEqual(before);
      }
      for (const voucher of dataOf(await api.getSalesOrder()).data) {
        // The paid amount and the paid flag are stored on the voucher, so they could drift from
        // the allocations that they sum up.
        expect(voucher.paid_amount).toBe(sumMoney(voucher.payments.map((part) => part.amount)));
        expect(voucher.is_paid === 1).toBe(paymentStatus(voucher.grand_total, voucher.paid_amount) === "Paid");
      }
      for (const payment of dataOf(await api.getPayment())) {
        expect(sumMoney(payment.voucher_payment.map((part) => part.amount))).toBeLessThanOrEqual(payment.amount);
      }
      const ledger = dataOf(await api.getPartyLedger(2));
      const { totalToCollect, totalToPay } = dataOf(await api.getParty()).summary;
      // The summary covers all parties, the ledger only party 2. They can be compared because
      // every move books on party 2.
      expect(sumMoney(ledger.flatMap((row) => [row.debit, -row.credit]))).toBe(totalToCollect - totalToPay);
    }),
    cases(10),
  );
});

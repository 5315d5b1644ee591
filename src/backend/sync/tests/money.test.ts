/*
 * Plays out conflicts over bills, payments and parties between two counters of one business, and
 * checks that both end with the same money, stock and names. Typically a test cuts one counter off
 * through network.interfere, lets both work on their own copies, and calls expectEverywhere, which
 * settles the shop before it compares. The order in which work reaches the server is often part of
 * the case: a counter still offline is let back in during settle, front before back. The last test
 * follows a single clerk's refused sale instead.
 */
import { describe, expect, test } from "vitest";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { dataOf } from "#testing/backend.ts";
import { partyForm, productForm, unsettledWork } from "#testing/books.ts";
import { offline, undisturbed } from "#testing/network.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, partyPayment, saleOrder } from "#testing/vouchers.ts";
import { partyBalance } from "../../handlers/parties/balance.ts";

/** Two counters that both know two parties and ten bags of rice at 1000. */
async function openShop() {
  const server = await startBusiness();
  const [front, back] = [await connectTerminal(server), await connectTerminal(server)];
  const asha = dataOf(await front.api.saveParty(partyForm("Asha"))).id;
  const babu = dataOf(await front.api.saveParty(partyForm("Babu"))).id;
  const product_id = dataOf(await front.api.createProduct({ products: productForm("Rice", 10) })).id;

  const order = (partyId: number, quantity: number, paid_amount = 0) =>
    saleOrder({ party: { id: partyId }, items: [orderLine({ product_id, quantity })], paid_amount });
  const sell = async ({ api }: ConnectedTerminal, ...terms: Parameters<typeof order>) =>
    dataOf(await api.saveSalesOrder({ saleOrder: order(...terms) })).id;

  // Reads one counter's own database, so its view can be checked while it is offline too. Bills
  // queued for deletion drop out of paid, which otherwise follows the order of the bill ids.
  const figures = async ({ db }: ConnectedTerminal) => ({
    balances: [await partyBalance(db, asha), await partyBalance(db, babu)],
    paid: await db("voucher").where("queued_for_delete", 0).orderBy("id").pluck("paid_amount"),
    stock: (await db("catalog_product_inventory").where({ product_id }).first()).quantity,
    parties: await db("party").whereIn("id", [asha, babu]).orderBy("id").pluck("name"),
  });

  // Pushes under way are awaited first, so that none is still running when the lines come back.
  // Each line is restored at its counter's own turn, so front's held-up work reaches the server
  // before back's. The second round is needed because front's first turn comes before back has
  // sent its work.
  async function settle() {
    await Promise.all([front.pushed(), back.pushed()]);
    for (const terminal of [front, back, front, back]) {
      terminal.network.interfere = undisturbed;
      await terminal.reconcile();
    }
  }

  // Figures left out are not compared. The empty unsettledWork shows that matching figures do not
  // hide a change still waiting to go out.
  async function expectEverywhere(expected: Partial<Awaited<ReturnType<typeof figures>>>) {
    await settle();
    for (const terminal of [front, back]) {
      expect(await figures(terminal)).toMatchObject(expected);
      expect(await unsettledWork(terminal.db)).toEqual([]);
    }
  }

  await settle();
  return { server, front, back, asha, babu, order, sell, figures, settle, expectEverywhere };
}

// The moved bill has 300 of its own and gets 50 with the edit, so Babu owes 1000 - 350 = 650. The
// shared 500 stays with Asha: 400 on her other bill and 100 as an advance, so she owes 1000 - 500
// = 500 and the closed payment is open again.
test.each(["front", "back"] as const)(
  "a bill that moves to another party takes its own payments along, and leaves shared ones behind (%s counter)",
  async (mover) => {
    const { asha, babu, order, sell, settle, expectEverywhere, ...shop } = await openShop();
    const { front, back } = shop;
    const [moving, staying] = [await sell(front, asha, 1, 300), await sell(front, asha, 1)];
    await settle();
    // This counter does not hear of the shared payment before it moves the bill.
    back.network.interfere = offline;
    const parts: [number, number][] = [
      [moving, 100],
      [staying, 400],
    ];
    dataOf(await front.api.createPaymentParty({ ...partyPayment(asha, 500, parts), status: "close" }));
    await front.pushed();

    // Front sends this edit at once and back sends it in settle, so the server knows the shared
    // payment first in both cases.
    dataOf(await shop[mover].api.editSalesOrder({ ...order(babu, 1, 50), id: moving }));
    await expectEverywhere({ balances: [500, 650], paid: [350, 400], stock: 8 });
    const payments = unpackRows(dataOf(await front.api.getPaymentRows({ partyId: asha })));
    expect(payments.map(({ status }) => status)).toEqual(["open"]);
  },
);

// The correction to 50 is on the server before the move arrives from a copy that still says 500.
// Asha must owe 1000 - 50 = 950, and Babu the full 1000, as no part of the payment goes with the
// bill.
test("a shared payment that one counter corrects keeps its amount when another moves one of its bills", async () => {
  const { front, back, asha, babu, order, sell, settle, expectEverywhere } = await openShop();
  const [moving, staying] = [await sell(front, asha, 1), await sell(front, asha, 1)];
  const shared = partyPayment(asha, 500, [
    [moving, 100],
    [staying, 400],
  ]);
  const { id } = dataOf(await front.api.createPaymentParty(shared));
  await settle();
  front.network.interfere = offline;
  dataOf(await front.api.editSalesOrder({ ...order(babu, 1), id: moving }));
  dataOf(await back.api.editPayment({ ...partyPayment(asha, 50, [[staying, 50]]), id }));
  await back.pushed();
  await expectEverywhere({ balances: [950, 1000], paid: [0, 50] });
});

// Front saves the whole form, including the 500 it still knows, though just the reference is new.
// An amount that front did not change must not override the 300 from back, which leaves Asha a
// credit of 300.
test("a reference that one counter adds to a payment leaves alone the amount that another corrects", async () => {
  const { front, back, asha, sell, settle, expectEverywhere } = await openShop();
  // The payment has become an advance since, which its form shows.
  dataOf(await front.api.deleteSalesOrder(await sell(front, asha, 1, 500)));
  await settle();
  const [payment] = dataOf(await front.api.getPayment({}));
  const edited = { id: Number(payment?.id), status: payment?.status, reference_number: "UPI 7" };
  front.network.interfere = offline;
  dataOf(await front.api.editPayment({ ...partyPayment(asha, 500), ...edited }));
  dataOf(await back.api.editPayment({ ...partyPayment(asha, 300), id: edited.id }));
  await back.pushed();
  await expectEverywhere({ balances: [-300, 0] });
  expect(await back.db("payment").pluck("reference_number")).toEqual(["UPI 7"]);
});

// Changed from 700 and 300 to 400 and 600, the payments still make 1000. If the 600 is applied
// while the 700 stands, the sum is 1300 for a while, which must not cut a payment for good.
test("payments of one bill that are corrected offline settle it whole, whichever arrives first", async () => {
  const { front, asha, sell, settle, expectEverywhere } = await openShop();
  const id = await sell(front, asha, 1, 700);
  await settle();
  front.network.interfere = offline;
  dataOf(await front.api.createPayment({ id, paid_amount: 300 }));
  const [cash, upi] = await front.db("voucher_payment").orderBy("id").pluck("id");
  // The lowering comes first, so at the counter the bill goes from 1000 paid to 700 and back to
  // 1000 without passing its total.
  dataOf(await front.api.updateVoucherPartialPayment({ id: cash, amount: 400 }));
  dataOf(await front.api.updateVoucherPartialPayment({ id: upi, amount: 600 }));
  await expectEverywhere({ balances: [0, 0], paid: [1000] });
});

test("a deleted bill leaves its payment as the party's credit, and takes it back when restored", async () => {
  const { server, front, asha, sell, figures, settle, expectEverywhere } = await openShop();
  const id = await sell(front, asha, 1, 1000);
  await settle();
  // Two views of one link: the amount allocated in the payment list, and the number of bills
  // attached to the payment. Both must be zero while the bill is gone.
  const allocated = async () => [
    unpackRows(dataOf(await front.api.getPaymentRows({})))[0]?.allocated,
    dataOf(await front.api.getPayment({}))[0]?.voucher_payment.length,
  ];

  front.network.interfere = offline;
  dataOf(await front.api.deleteSalesOrder(id));
  expect(await figures(front)).toMatchObject({ balances: [-1000, 0], paid: [] });
  expect(await allocated()).toEqual([0, 0]);
  await expectEverywhere({ balances: [-1000, 0], paid: [], stock: 10 });
  expect(await allocated()).toEqual([0, 0]);

  await server.owner.call(`POST restore/vouchers/${id}`);
  await expectEverywhere({ balances: [0, 0], paid: [1000], stock: 9 });
  expect(await allocated()).toEqual([1000, 1]);
});

describe("a payment taken on an outdated copy of a bill", () => {
  // Leaves back offline with an unsent 400 on a bill of 1000. A test that needs this payment to
  // arrive first must restore back's line itself, since settle lets front go first.
  async function paidOffline() {
    const shop = await openShop();
    const id = await shop.sell(shop.front, shop.asha, 1);
    await shop.settle();
    shop.back.network.interfere = offline;
    dataOf(await shop.back.api.createPayment({ id, paid_amount: 400 }));
    return { ...shop, id };
  }

  // Three bags make 3000, less 400 is 2600. A payment that carried the old bill along would bring
  // back one bag, with 600 owed and 9 in stock.
  test("does not undo its edit", async () => {
    const { front, asha, id, order, expectEverywhere } = await paidOffline();
    dataOf(await front.api.editSalesOrder({ ...order(asha, 3), id }));
    await expectEverywhere({ balances: [2600, 0], paid: [400], stock: 7 });
  });

  test.each(["payment", "edit"])("follows it to another party (the %s reaches the server first)", async (first) => {
    const { front, back, babu, id, order, expectEverywhere } = await paidOffline();
    if (first === "payment") {
      await back.pushed();
      back.network.interfere = undisturbed;
      await back.reconcile();
    }
    dataOf(await front.api.editSalesOrder({ ...order(babu, 1), id }));
    await expectEverywhere({ balances: [0, 600], paid: [400] });
  });

  // Front's 700 arrives first, so the 400 finds 300 open: 300 go on the bill and 100 stay as
  // Asha's advance.
  test("is the party's advance, as far as another counter has taken the balance already", async () => {
    const { front, back, id, expectEverywhere } = await paidOffline();
    dataOf(await front.api.createPayment({ id, paid_amount: 700 }));
    await front.pushed();
    await expectEverywhere({ balances: [-100, 0], paid: [1000] });
    for (const { api } of [front, back]) {
      const payments = unpackRows(dataOf(await api.getPaymentRows({})));
      expect(payments.map(({ amount, allocated, status }) => [amount, allocated, status]).sort()).toEqual([
        [400, 300, "open"],
        [700, 700, "close"],
      ]);
    }
    const counted = await front.db("payment").where("amount", 700).first("id");
    // With the 700 gone the bill has room for the whole 400, including the 100 that had been an
    // advance, and 600 remain to be paid.
    dataOf(await front.api.deletePayment(counted.id));
    await expectEverywhere({ balances: [600, 0], paid: [400] });
  });

  // A tenth of a bag makes a bill of 100. Of the 400 and 200 paid it takes 100, and the other 500
  // are the advance.
  test.each(["payment", "edit"])("is an advance as far as an edit lowers the bill (%s first)", async (first) => {
    const { front, back, asha, id, order, expectEverywhere } = await paidOffline();
    if (first === "payment") front.network.interfere = offline;
    dataOf(await front.api.editSalesOrder({ ...order(asha, 0.1), id }));
    await front.pushed();
    back.network.interfere = undisturbed;
    // One from the party's page carries the old total along.
    dataOf(await back.api.createPaymentParty(partyPayment(asha, 200, [[id, 200]])));
    await expectEverywhere({ balances: [-500, 0], paid: [100] });
  });

  test.each(["payment", "edit"])("follows it to another party also if it is lowered (%s first)", async (first) => {
    const { front, back, babu, id, order, expectEverywhere } = await paidOffline();
    if (first === "payment") await back.pushed();
    // Front is offline in both cases. In the edit case back is too, and the order of settle then
    // brings the edit in first.
    front.network.interfere = offline;
    dataOf(await front.api.editSalesOrder({ ...order(babu, 0.1), id }));
    if (first === "payment") {
      back.network.interfere = undisturbed;
      await back.reconcile();
    }
    await expectEverywhere({ balances: [0, -300], paid: [100] });
  });

  // The 400 reaches a bill that is already deleted. Once restored, the bill takes no more than its
  // 1000 of the 1100 paid, and 100 remain as credit.
  test("is an advance as far as the bill was paid before it was deleted and restored", async () => {
    const { server, front, id, settle, expectEverywhere } = await paidOffline();
    dataOf(await front.api.createPayment({ id, paid_amount: 700 }));
    dataOf(await front.api.deleteSalesOrder(id));
    await settle();
    await server.owner.call(`POST restore/vouchers/${id}`);
    await expectEverywhere({ balances: [-100, 0], paid: [1000] });
  });

  // The new bill of 2000 less the 400 leaves 1600, yet its own paid amount stays 0 because the 400
  // is not moved onto it. A stock of 8 shows that the old bill's bag is not sold again.
  test("does not bring it back beside the bill that replaced it", async () => {
    const { front, asha, id, sell, expectEverywhere } = await paidOffline();
    dataOf(await front.api.deleteSalesOrder(id));
    await sell(front, asha, 2);
    await expectEverywhere({ balances: [1600, 0], paid: [0], stock: 8 });
  });
});

// The bill wins over the deletion in either order of arrival: the party is back on both counters
// and owes the 1000.
test.each(["front", "back"] as const)(
  "a party that one counter bills while another deletes it keeps its balance (%s counter offline)",
  async (cutOff) => {
    const shop = await openShop();
    shop[cutOff].network.interfere = offline;
    dataOf(await shop.front.api.deleteParty(shop.asha));
    await shop.sell(shop.back, shop.asha, 1);
    await shop.expectEverywhere({ parties: ["Asha", "Babu"], balances: [1000, 0] });
  },
);

test.each([false, true])(
  "a party deleted while its bill is entered comes back with it (for good: %s)",
  async (forGood) => {
    const { server, front, back, asha, order, settle, expectEverywhere } = await openShop();
    dataOf(await front.api.deleteParty(asha));
    await settle();
    if (forGood) await server.owner.call(`DELETE permanent-delete/parties/${asha}`);
    // The misspelt name tells the sources apart: the party must return with its earlier name, not
    // with the one on the bill's form.
    dataOf(await back.api.saveSalesOrder({ saleOrder: { ...order(asha, 1), party: { id: asha, name: "Ashaa" } } }));
    await expectEverywhere({ parties: ["Asha", "Babu"], balances: [1000, 0] });
  },
);

test("a party cannot be purged while a bill of it could still be restored", async () => {
  const { server, front, asha, sell, settle } = await openShop();
  const id = await sell(front, asha, 1);
  dataOf(await front.api.deleteSalesOrder(id));
  await settle();
  dataOf(await front.api.deleteParty(asha));
  await settle();

  // A restored bill would need its party, so the purge is refused with 409 until the bill itself
  // is purged.
  expect((await server.owner.request(`DELETE permanent-delete/parties/${asha}`)).status).toBe(409);
  await server.owner.call(`DELETE permanent-delete/vouchers/${id}`);
  await server.owner.call(`DELETE permanent-delete/parties/${asha}`);
});

test("a sale refused for a missing right is marked, holds nothing up, and goes once the right is given", async () => {
  const server = await startBusiness();
  const clerk = await server.addUser(["catalog"]);
  const terminal = await connectTerminal({ ...server, installTerminal: () => server.installTerminal(clerk) });
  const { api, db, backend, reconcile } = terminal;
  dataOf(await api.saveSalesOrder({ saleOrder: saleOrder() }));
  dataOf(await api.createProduct({ products: productForm("Tea", 1) }));
  await reconcile();
  // The product was entered after the refused sale and has still left the queue. The sale keeps
  // its row, so a later run can try it again.
  expect(await db("sync_queue").pluck("resource_type")).toEqual(["voucher"]);
  expect(await db("voucher").first()).toMatchObject({
    sync_status: "errored",
    sync_message: "You do not have permission to do this.",
  });
  // A missing right must not be taken for an ended login.
  expect(backend.sync.getAppStatus()?.status).not.toBe("session-expired");

  server.withAccounts((accounts) =>
    accounts.run(`UPDATE memberships SET permissions = '["voucher"]' WHERE user_id = ?`, clerk.user.id),
  );
  await reconcile();
  expect(await unsettledWork(db)).toEqual([]);
  expect(await db("voucher").pluck("sync_status")).toEqual(["synced"]);
});

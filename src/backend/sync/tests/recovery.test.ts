/*
 * Plays through what terminals must get over: a server put back from an older copy, a deleted
 * business file, pulls that fail or bring unstorable records, ids at the end of the number range,
 * and databases that a former user leaves behind. `server.backUp()` copies the server at that
 * moment and answers the function that puts the copy back, so what is written between the two
 * calls is what the server loses. Assigning `network.interfere` disturbs a terminal until it is
 * assigned again. The tests step through syncing with `reconcile` and `pushed`, then compare the
 * terminals' tables with what the server hands out.
 */
import { existsSync, mkdirSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, test, vi } from "vitest";
import { serverSeries } from "#server/documents/series.ts";
import { isRecord, without } from "#shared/values/json.ts";
import { createTestBackend, dataOf } from "#testing/backend.ts";
import { partyForm, productForm, readBooks, unsettledWork } from "#testing/books.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import { pulled } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { dataFolderOf } from "../../db/dataFolder.ts";

/**
 * Reconciles before it answers, so that the server has the product and other terminals can learn
 * of it by their next pull.
 */
async function addTea(terminal: ConnectedTerminal): Promise<number> {
  const { id } = dataOf(await terminal.api.createProduct({ products: productForm("Tea", 100) }));
  await terminal.reconcile();
  return id;
}

/**
 * Each bill sells one piece for 100 and is paid in full, so it adds one voucher and one payment
 * and takes one from the stock. The tests below count on this.
 */
async function sell(terminal: ConnectedTerminal, product_id: number, bills = 1): Promise<void> {
  const order = saleOrder({ items: [orderLine({ product_id, quantity: 1, item_price: 100 })], paid_amount: 100 });
  for (let bill = 0; bill < bills; bill++) dataOf(await terminal.api.saveSalesOrder({ saleOrder: order }));
  await terminal.pushed();
}

describe("a server that is put back from a backup", () => {
  test("is refilled once by terminals that do it at the same time, also after others have written to it", async () => {
    const server = await startBusiness();
    const terminals = [await connectTerminal(server), await connectTerminal(server)] as const;
    const [front, back] = terminals;
    const behind = await connectTerminal(server);
    const boxes = terminals.map(({ shell }) => vi.spyOn(shell, "showMessageBox"));
    const tea = await addTea(front);
    await sell(front, tea, 3);
    // From here on `behind` hears nothing until the server is back, so it knows just the three
    // bills that the backup holds as well.
    await behind.reconcile();

    const restore = server.backUp();
    // These 15 bills are in no backup. Both terminals pull them before the restore, so either
    // could send them again.
    await sell(front, tea, 15);
    for (const terminal of terminals) await terminal.reconcile();
    await restore();
    // The restored server takes new bills before `back` reconciles, so the lost ones have to be
    // fitted in among later writes.
    await sell(behind, tea);
    await sell(front, tea);
    await back.reconcile();
    // Both reconcile at the same moment, so that a record which both send again would show up as a
    // double.
    for (let round = 0; round < 3; round++) await Promise.all(terminals.map(({ reconcile }) => reconcile()));

    const books = await readBooks((await connectTerminal(server)).db);
    // 3 bills from before the backup, 15 lost ones and one each from `behind` and `front` make 20;
    // the stock falls from 100 to 80. A bill sent twice would raise the first two numbers or lower
    // the third.
    expect([books.vouchers.length, books.payments.length, books.stock[0]?.quantity]).toEqual([20, 20, 80]);
    for (const { db } of terminals) expect([await readBooks(db), await unsettledWork(db)]).toEqual([books, []]);
    for (const box of boxes)
      expect(box.mock.calls).toMatchObject([[{ message: expect.stringContaining("gone back") }]]);
    // `back` has sold nothing, so its id may not appear as the maker of a bill, even where it was
    // the one that sent the lost bills again.
    const makers = new Set((await pulled(server, "vouchers")).map(({ terminal_number }) => Number(terminal_number)));
    expect(makers).not.toContain(back.installation.terminalId);
  });

  test("gets what it had lost before the terminal had its answer", async () => {
    const server = await startBusiness();
    const { api, db, network, pushed, reconcile } = await connectTerminal(server);
    const restore = server.backUp();
    // The server stores Asha, then loses her to the restore, and the terminal still gets the
    // answer that she arrived. Babu has to be in the queue before that answer is handed over, so
    // that there is newer work when the loss is noticed.
    network.interfere = at("POST parties", async (_, forward) => {
      // Taken off first, or the requests that follow would run into the same restore again.
      network.interfere = undisturbed;
      const answer = await forward();
      await restore();
      dataOf(await api.saveParty(partyForm("Babu")));
      await vi.waitFor(async () => expect(await db("sync_queue")).toHaveLength(1));
      return answer;
    });
    dataOf(await api.saveParty(partyForm("Asha")));
    await pushed();
    await reconcile();
    expect((await pulled(server, "parties")).map(({ name }) => name).toSorted()).toEqual(["Asha", "Babu"]);
  });

  test("gets another terminal's stock adjustments, also a second time, but no price from one who may not set it", async () => {
    const server = await startBusiness();
    const clerk = await server.addUser(["voucher"]);
    // The clerk's terminal pulls the new price like the others, but its user has no right beyond
    // vouchers.
    const counter = await connectTerminal({ ...server, installTerminal: () => server.installTerminal(clerk) });
    const [lost, office] = [await connectTerminal(server), await connectTerminal(server)];
    const id = await addTea(lost);
    const restore = server.backUp();
    // Adds 20 pieces and raises the price from 100 to 120. After the next pull `lost` stays out of
    // it, so both changes must come back from terminals that did not make them.
    dataOf(await lost.api.updateProduct({ id, singleProduct: { ...productForm("Tea", 20), sale_price: 120 } }));
    for (const terminal of [lost, office, counter]) await terminal.reconcile();

    for (let time = 0; time < 2; time++) {
      await restore();
      await counter.reconcile();
      // The counter alone brings back neither the price nor the 20 pieces.
      expect(await pulled(server, "products")).toMatchObject([{ sale_price: 100, inventories: [{ quantity: 100 }] }]);
      for (const terminal of [office, counter]) await terminal.reconcile();
      // 100 + 20 = 120: two terminals know the adjustment, and it still counts once, also after
      // the second restore.
      expect(await pulled(server, "products")).toMatchObject([{ sale_price: 120, inventories: [{ quantity: 120 }] }]);
      expect([await readBooks(counter.db), await unsettledWork(counter.db)]).toEqual([await readBooks(office.db), []]);
    }
  });

  test.each(["before", "after"])("keeps an edit that comes back %s a payment on the older version", async (order) => {
    const server = await startBusiness();
    const [office, counter] = [await connectTerminal(server), await connectTerminal(server)];
    // Taken before the two sales, so the server loses the sales themselves along with their edits
    // and payments.
    const restore = server.backUp();
    const save = async () => dataOf(await office.api.saveSalesOrder({ saleOrder: saleOrder() })).id;
    const [paid, edited] = [await save(), await save()];
    const edit = async ({ api }: ConnectedTerminal, id: number, item_price: number) =>
      dataOf(await api.editSalesOrder({ ...saleOrder({ items: [orderLine({ item_price })] }), id }));
    for (const terminal of [office, counter]) await terminal.reconcile();
    // Being offline, the counter edits and pays without hearing of the office's changes: its
    // payment on `paid` belongs to the version before the price of 1500.
    counter.network.interfere = offline;
    await edit(counter, edited, 700);
    for (const id of [paid, edited]) dataOf(await counter.api.createPayment({ id, paid_amount: 300 }));
    await edit(office, paid, 1500);
    await office.api.createPayment({ id: edited, paid_amount: 50 });
    for (const terminal of [office, counter]) await terminal.reconcile();

    await restore();
    counter.network.interfere = undisturbed;
    // The order decides whether the server first hears of the office's edit or of the counter's
    // payment; the books must come out the same.
    for (const terminal of order === "before" ? [office, counter] : [counter, office]) await terminal.reconcile();
    expect((await readBooks((await connectTerminal(server)).db)).vouchers).toMatchObject([
      { grand_total: 1500, paid_amount: 300 },
      { grand_total: 700, paid_amount: 350 },
    ]);
  });

  test.each([
    ["a terminal that it knows", 0],
    ["one of these", 1],
  ])(
    "gives the codes of terminals that it has forgotten to no others once it hears of them from %s",
    async (_, from) => {
      const server = await startBusiness();
      const first = await connectTerminal(server);
      const restore = server.backUp();
      await addTea(first);
      // The last two are installed after the backup, so the restored server does not know them.
      // The pull that follows is how `first` can have heard of them.
      const terminals = [first, await connectTerminal(server), await connectTerminal(server)];
      await first.reconcile();
      await restore();
      await terminals[from]?.reconcile();
      await terminals[from]?.pushed();
      // Installed after the chosen terminal has reported. Going on from the backup alone would
      // hand out A2 and A3 a second time.
      const next = [await server.installTerminal(), await server.installTerminal()];
      const codes = [...terminals.map(({ installation }) => installation), ...next].map((each) => each.terminalCode);
      expect(codes).toEqual(["A1", "A2", "A3", "AM", "AN"]);
    },
  );

  test("repeats none of the ids that it gave since, also if its clock was ahead at some time", async () => {
    const server = await startBusiness();
    const nextId = () => server.withBooks(server.tenantId, ({ db }) => serverSeries(db).nextId());
    const now = Date.now();
    // An id is drawn 30 days ahead and the clock is then set back, so the backup holds a series
    // that was used later than the clock now shows.
    vi.setSystemTime(now + 30 * 24 * 3_600_000);
    nextId();
    vi.setSystemTime(now);
    const restore = server.backUp();
    // Drawn after the backup, so the restored books have no trace of it, and the next id must
    // still be greater.
    const lost = nextId();
    await restore();
    expect(nextId()).toBeGreaterThan(lost);
  });

  test("is told from one that only restarted, and a server that gives no marks is asked for none", async () => {
    const server = await startBusiness();
    const terminal = await connectTerminal(server);
    const box = vi.spyOn(terminal.shell, "showMessageBox");
    await sell(terminal, await addTea(terminal));
    // Stopped and resumed with its data as it was, which must not be taken for a server that has
    // gone back.
    await server.stop().then(server.resume);
    await terminal.reconcile();

    // Forgets the stored mark and empties the list of requests, so that the check below sees just
    // those made once the answers carry no mark.
    await terminal.db("sync_mark").delete();
    terminal.network.requests.length = 0;
    terminal.network.interfere = async (_, forward) => {
      const { status, body } = await forward();
      return { status, body: isRecord(body) ? without(body, ["books_mark"]) : body };
    };
    await sell(terminal, await addTea(terminal));
    expect(terminal.network.requests.filter(({ headers }) => "x-books-mark" in headers)).toEqual([]);
    expect([box.mock.calls, await unsettledWork(terminal.db)]).toEqual([[], []]);
  });
});

test("the user hears once that the server has lost the business's file", async () => {
  const server = await startBusiness();
  const { shell, reconcile } = await connectTerminal(server);
  const box = vi.spyOn(shell, "showMessageBox");
  // Stopped before the file is deleted, so that the server comes up without it instead of holding
  // it open.
  await server.stop();
  rmSync(join(server.dataDir, "businesses", `${server.tenantId}.db`));
  await server.resume();
  // Two passes meet the same loss, but the user may be told just once.
  await reconcile().then(reconcile);
  expect(box.mock.calls).toMatchObject([[{ message: expect.stringContaining(`${server.tenantId}.db`) }]]);
});

test("offline bills go out although the pull fails", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  const tea = await addTea(terminal);
  terminal.network.interfere = offline;
  await sell(terminal, tea);
  // Replaces the offline state as well: the server can be reached again, and what fails is the
  // pull of parties.
  terminal.network.interfere = at("GET sync/parties", () => ({ status: 500, body: {} }));
  await terminal.reconcile();
  expect(await pulled(server, "vouchers")).toHaveLength(1);
});

test("a record that cannot be stored is set aside and reported, until a sound version comes", async () => {
  const server = await startBusiness();
  const { db, shell, logger, network, reconcile } = await connectTerminal(server);
  const box = vi.spyOn(shell, "showMessageBox");
  for (const id of [11, 12, 13])
    await server.owner.call("POST voucher", { id, type: "quote", voucher_items: [{ id }] });
  // Damages one record on its way: the item of voucher 12 gets a text for an id, while 11 and 13
  // arrive as they were sent.
  network.interfere = at("GET sync/vouchers", async (_, forward) => {
    const { status, body } = await forward();
    return { status, body: JSON.stringify(body).replace('[{"id":12}]', '[{"id":"abc"}]') };
  });
  // The second pass shows that the record is not logged or announced again.
  await reconcile().then(reconcile);
  expect(await db("voucher").pluck("id")).toEqual([11, 13]);
  expect(logger.lines.error.filter((line) => line.includes("set aside"))).toEqual([expect.stringContaining("[12]")]);
  expect(box).toHaveBeenCalledOnce();

  network.interfere = undisturbed;
  // Posting voucher 12 again gives the server a newer version, which now arrives undamaged and
  // takes the place of the one set aside.
  await server.owner.call("POST voucher", { id: 12, type: "quote", notes: "Mended", voucher_items: [{ id: 12 }] });
  await reconcile();
  expect([await db("voucher").pluck("id"), await unsettledWork(db)]).toEqual([[11, 12, 13], []]);
});

test("an id from the far future stops no sale, be it in a record or in the watermark", async () => {
  const server = await startBusiness();
  const terminal = await connectTerminal(server);
  // Beyond this value numbers are no longer exact for each integer, so there is no room left to
  // count on from it.
  const id = Number.MAX_SAFE_INTEGER;
  await terminal.db("category").insert({ id, sync_status: "synced" });
  await terminal.db("app_config").update({ last_v2_resource_id: id });
  await sell(terminal, await addTea(terminal));
  expect(await pulled(server, "vouchers")).toHaveLength(1);
});

// The flag says whether the former user's folder must survive the start of another user. It may go
// in one case: when the server holds all that is in it.
test.each([
  ["the server holds them", false],
  ["a change is unsent", true],
  ["a bill is unsent", true],
  ["a batch is unchecked", true],
  ["a bill is unfinished", true],
  ["the server has gone back", true],
  ["the server is another", true],
  ["one is unreadable", true],
])("another user's databases, when %s, are kept: %s", async (state, isKept) => {
  // The states are built in order: work at the earlier terminal, its closing, then what happens to
  // the server or the files. The next user starts last, on the same data folder.
  let server = await startBusiness();
  const restore = server.backUp();
  const earlier = await connectTerminal(server);
  const folder = join(dataFolderOf(earlier.dataDir), `u${server.owner.user.id}`);
  if (state.endsWith("is unsent")) earlier.network.interfere = offline;
  if (state === "a bill is unsent") {
    const tea = await addTea(earlier);
    // The books of another business, where a product is unsent but no bill.
    await earlier.db.raw("vacuum into ?", join(folder, "A.vrn"));
    await sell(earlier, tea);
  }
  dataOf(await earlier.api.saveParty(partyForm("Asha")));
  await earlier.pushed();
  if (state === "a batch is unchecked") await earlier.db("sync_batch").insert({ remote_batch_id: 1 });
  if (state === "a bill is unfinished")
    await earlier.api.saveVoucherDraft({ id: "draft", voucherType: "sales_invoice", payload: {} });
  await earlier.close();
  if (state === "the server has gone back") await restore();
  if (state === "the server is another") server = await startBusiness();
  if (state === "one is unreadable") writeFileSync(join(folder, "ZT9.vrn"), "damaged ".repeat(100));
  // Lies beside the user's folder and has to stay in every case, so the clearing must tell it from
  // a folder of databases.
  const backups = join(folder, "..", "backups");
  mkdirSync(backups);

  // A new business brings a new user, which makes the folder of the earlier terminal another
  // user's.
  const { config } = await (await server.createBusiness({}, "9111111111")).installTerminal();
  const next = await createTestBackend({ dataDir: earlier.dataDir, config: { apiUrl: server.url }, appConfig: config });
  const box = vi.spyOn(next.shell, "showMessageBox");
  await next.backend.sync.reconcile("startup");
  // Of all these states, just the unsent bill is worth a message to the user; `Number(true)` is 1,
  // the others expect 0 calls.
  expect(box).toHaveBeenCalledTimes(Number(state === "a bill is unsent"));
  // A folder that is kept must also be named in a warning, and one that is removed must not.
  expect([existsSync(folder), next.logger.lines.warn.join().includes(folder)]).toEqual([isKept, isKept]);
  expect(existsSync(backups)).toBe(true);
});

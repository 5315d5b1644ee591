/*
 * Checks how queued changes leave a terminal, as direct pushes or in batches, and what becomes of
 * them when answers are lost, false or refusals. Most tests collect work with whileOffline,
 * restore or distort the line, and let reconcile or forceSyncPendingItems send it. expectSettled
 * then demands that no queue row or stock movement is left. Stock is the measure for double
 * sending, since a movement that counted twice would show in the quantity.
 */
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { describe, expect, test } from "vitest";
import { serverAwayMessage } from "#shared/errors.ts";
import { dataOf, temporaryFolder } from "#testing/backend.ts";
import { partyForm, productForm, unsettledWork } from "#testing/books.ts";
import { at, type Interference, losingTheAnswer, offline, type PassingRequest, undisturbed } from "#testing/network.ts";
import { saveSettings } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { saleOrder } from "#testing/vouchers.ts";
import { keepPlanFile } from "../../db/planFiles.ts";

async function setUp() {
  const server = await startBusiness();
  return { server, ...(await connectTerminal(server)) };
}

type Terminal = Pick<ConnectedTerminal, "network" | "pushed" | "db" | "reconcile">;

/**
 * Waiting for pushed before the line is restored lets the failed attempt end offline. Otherwise a
 * row could slip out early and change how many are queued when the test goes on.
 */
async function whileOffline<Result>({ network, pushed }: Terminal, work: () => Promise<Result>): Promise<Result> {
  network.interfere = offline;
  const result = await work();
  await pushed();
  network.interfere = undisturbed;
  return result;
}

/**
 * Two runs are needed because a batch sent by the first has a result that a later one collects.
 */
async function expectSettled({ network, reconcile, db }: Terminal) {
  network.interfere = undisturbed;
  await reconcile();
  await reconcile();
  expect(await unsettledWork(db)).toEqual([]);
}

const stockOf = ({ db }: Terminal) => db("catalog_product_inventory").pluck("quantity");

// The limit lies between 25 and 26: up to 25 rows go one by one, and from 26 on all go together in
// one batch. Party 1 is not part of the count, as the test did not create it.
test.each([
  { rows: 25, direct: 25, batches: 0 },
  { rows: 26, direct: 0, batches: 1 },
])("$rows queued rows go as $direct pushes and $batches batches", async ({ rows, direct, batches }) => {
  const terminal = await setUp();
  const { api, db, network } = terminal;
  await whileOffline(terminal, async () => {
    for (let row = 0; row < rows; row++) dataOf(await api.saveParty(partyForm(`Party ${row}`)));
  });
  await expectSettled(terminal);
  expect(network.sentTo("POST parties")).toHaveLength(direct);
  expect(network.sentTo("POST sync")).toHaveLength(batches);
  expect(await db("party").where("sync_status", "synced").whereNot("id", 1)).toHaveLength(rows);
});

// The server has booked the 5 although the terminal never heard so. The new key makes the second
// request a fresh one, so the movement itself must be recognised, or the stock would be 10.
test("a movement whose answer was lost goes again under a new key and counts once", async () => {
  const terminal = await setUp();
  terminal.network.interfere = at("POST catalog/products", losingTheAnswer);
  dataOf(await terminal.api.createProduct({ products: productForm("Tea", 5) }));
  await terminal.pushed();
  await expectSettled(terminal);
  const keys = terminal.network.sentTo("POST catalog/products").map(({ headers }) => headers["x-idempotency-key"]);
  expect(new Set(keys).size).toBe(2);
  expect(await stockOf(terminal)).toEqual([5]);
});

// A status of 200 alone proves nothing: the body may report an error, be a page from some network
// in between, or carry a code of its own. Both the queue row and the movement have to wait for a
// real confirmation.
test.each([{ data: { status: "errored", log: "Disk full" } }, "<html>Sign in to the network</html>", { code: 404 }])(
  "the 200 answer %j retires neither the queue row nor the stock movement",
  async (body) => {
    const terminal = await setUp();
    terminal.network.interfere = () => ({ status: 200, body });
    dataOf(await terminal.api.createProduct({ products: productForm("Tea", 5) }));
    await terminal.pushed();
    expect(await unsettledWork(terminal.db)).toMatchObject([{ operation: "add" }, { quantity: 5 }]);
  },
);

test("a change made while its record is being pushed goes out after it", async () => {
  const terminal = await setUp();
  const { api, network } = terminal;
  network.interfere = at("POST catalog/products", async ({ body }, forward) => {
    // The interference is lifted before the update, so that the second push does not run into it
    // again. The first request is held until the update is done, and its success must not retire
    // the row that the update needs.
    network.interfere = undisturbed;
    await api.updateProduct({ id: JSON.parse(String(body)).id, singleProduct: productForm("Green tea", 2) });
    return forward();
  });
  dataOf(await api.createProduct({ products: productForm("Tea", 5) }));
  await terminal.pushed();
  expect(network.sentTo("POST catalog/products").map(({ body }) => JSON.parse(String(body)))).toMatchObject([
    { name: "Tea", inventories: [{ quantity: 5 }] },
    { name: "Green tea", inventories: [{ quantity: 2 }] },
  ]);
});

// The edit does not mention the points, so they must be kept from the sale until it is sent. With
// so few rows reconcile replays them one by one, and the batch has to be forced.
test.each(["replay", "batch"])("the points of an offline sale survive an edit and travel with the %s", async (way) => {
  const terminal = await setUp();
  const { api, server } = terminal;
  await saveSettings(server, { rp_enabled: "1", rp_rate: 1 });
  const party = await whileOffline(terminal, async () => {
    const { id } = dataOf(await api.saveParty(partyForm("Asha")));
    const order = saleOrder({ party: { id }, paid_amount: 1000 });
    const voucher = dataOf(await api.saveSalesOrder({ saleOrder: order, rewardPoints: 10 }));
    dataOf(await api.editSalesOrder({ ...order, id: voucher.id, notes: "Edited" }));
    return id;
  });
  if (way === "batch") await api.forceSyncPendingItems();
  await expectSettled(terminal);
  expect(await server.owner.call(`GET party/${party}/reward-notes`)).toMatchObject({ notes: [{ points: 10 }] });
});

// Neither record exists at the terminal. An add has nothing to send then, while a delete needs no
// more than the id, so the server lists 42 and no trace of 41.
test.each(["replay", "batch"])(
  "in the %s, an add without its record is dropped and a delete goes by id",
  async (way) => {
    const terminal = await setUp();
    await whileOffline(terminal, () =>
      terminal.write(async (tx) => {
        await tx.queue("member", 41, "add");
        await tx.queue("catalog_product", 42, "delete");
      }),
    );
    if (way === "batch") expect(await terminal.api.forceSyncPendingItems()).toEqual({ success: true });
    await expectSettled(terminal);
    expect(await terminal.installation.call("GET sync/deleted-resources")).toMatchObject({
      data: [{ resource_id: 42 }],
    });
  },
);

test("the repair queues what the server never accepted, unless it is deleted or waits in a batch", async () => {
  const { db, network, reconcile } = await setUp();
  // Inserted past the queue, these rows have no entry that would send them. The repair has to find
  // the first by itself and tell it from the deleted one and from the one whose batch is still
  // open.
  await db("party").insert([
    { id: 11, name: "Stranded", queued_for_delete: 0 },
    { id: 12, name: "Deleted", queued_for_delete: 1 },
    { id: 13, name: "In a batch", queued_for_delete: 0 },
  ]);
  const [batch_id] = await db("sync_batch").insert({ remote_batch_id: 99 });
  await db("sync_batch_item").insert({ batch_id, type: "party", resource_id: 13, operation: "add" });
  await reconcile();
  expect(network.sentTo("POST parties").map(({ body }) => JSON.parse(String(body)).name)).toEqual(["Stranded"]);
});

/** 250 parties wait to be sent. */
async function terminalWithLongQueue() {
  const terminal = await setUp();
  await whileOffline(terminal, () =>
    terminal.write(async (tx) => {
      for (let id = 1001; id <= 1250; id++) {
        await tx.db("party").insert({ id, name: `Party ${id}` });
        await tx.queue("party", id, "add", []);
      }
    }),
  );
  return terminal;
}

describe("a batch", () => {
  /** A product with 5 in stock goes in a batch that never reaches the server, whose result is then as given. */
  async function swallowedBatch(result: (id: number) => object) {
    const terminal = await setUp();
    const { api, network } = terminal;
    const { id } = await whileOffline(terminal, async () =>
      dataOf(await api.createProduct({ products: productForm("Tea", 5) })),
    );
    // The lie covers the batch's upload and its result and nothing else. Other requests still
    // reach the server, so a product that is sent again directly does arrive.
    const lying = at("GET sync-batch/77", () => ({ status: 200, body: { data: { id: 77, ...result(id) } } }));
    network.interfere = (request, forward) =>
      request.address === "POST sync" ? { status: 200, body: { batch_id: 77 } } : lying(request, forward);
    expect(await api.forceSyncPendingItems()).toEqual({ success: true });
    return { ...terminal, id };
  }

  const finishedWith = (type: string, status: string) => (resource_id: number) => ({
    status: true,
    batch_items: [{ resource_id, type, status }],
  });

  // In each case the product has not been confirmed, so it must return to the queue with its 5.
  // The last case holds because ids are unique within a type only: a synced party of the same id
  // says nothing about the product.
  test.each([
    ["fails as a whole", () => ({ is_failed: true })],
    ["ends without items", () => ({ status: true })],
    ["reports an error", finishedWith("catalog_product", "errored")],
    ["reports only on another type's record of that id", finishedWith("party", "synced")],
  ])("that %s is sent again with its stock movements", async (_, result) => {
    const terminal = await swallowedBatch(result);
    // This run still reads the false result. The line is restored afterwards, in expectSettled,
    // for the second sending.
    await terminal.reconcile();
    await expectSettled(terminal);
    expect(await stockOf(terminal)).toEqual([5]);
  });

  test("that fails does not bring back a record deleted since", async () => {
    const terminal = await swallowedBatch(() => ({ is_failed: true }));
    dataOf(await terminal.api.deleteProduct(terminal.id));
    // The first run reads the failure, and the second would send whatever it had wrongly put back
    // in the queue.
    await terminal.reconcile();
    await terminal.reconcile();
    expect(await terminal.db("catalog_product")).toEqual([]);
    expect(await terminal.installation.call("GET sync/products")).toMatchObject({ data: [] });
  });

  test("that is stuck does not hold up an older one", async () => {
    const { db, reconcile } = await swallowedBatch(finishedWith("catalog_product", "validation_failed"));
    // This batch is known to the terminal alone, so asking for 78 brings no result and it stays
    // unchecked. Batch 77, which is older, must still be checked in the same run.
    await db("sync_batch").insert({ remote_batch_id: 78 });
    await reconcile();
    expect(await db("sync_batch").orderBy("id").pluck("is_checked")).toEqual([1, 0]);
    expect(await db("catalog_product").pluck("sync_status")).toEqual(["validation_failed"]);
  });

  test("of which the server takes nothing is not sent again by the run that its end wakes", async () => {
    const { db, network, reconcile } = await setUp();
    // Without queue rows, these vouchers are found by the repair, and 26 are enough for a batch.
    // As the server takes none of them, each run would find them again and could start an endless
    // round.
    await db("voucher").insert(Array.from({ length: 26 }, (_, index) => ({ id: 100 + index, notes: "No type" })));
    for (let run = 0; run < 3; run++) await reconcile();
    expect(await db("sync_batch")).toMatchObject([{ is_checked: 1, synced: 0 }]);

    // Making the batch five minutes old ends the pause after it, so the next run may try once more
    // and the uploads come to two.
    await db("sync_batch").update({ created_at: new Date(Date.now() - 5 * 60_000).toISOString() });
    await reconcile();
    expect(network.sentTo("POST sync")).toHaveLength(2);
  });

  test("that is not accepted is reported as a failure and stays queued", async () => {
    const terminal = await setUp();
    const { api, db, network } = terminal;
    await whileOffline(terminal, () => api.saveParty(partyForm("Asha")));
    // A refusal passes on the server's own words, whereas no answer at all gives the general
    // message. In both cases the row must stay.
    network.interfere = at("POST sync", () => ({ status: 503, body: { message: "Down for repairs" } }));
    expect(await api.forceSyncPendingItems()).toEqual({ success: false, message: "Down for repairs" });
    network.interfere = offline;
    expect(await api.forceSyncPendingItems()).toEqual({ success: false, message: serverAwayMessage });
    expect(await db("sync_queue")).toHaveLength(1);
  });

  const refusing: Interference = () => ({ status: 413, body: { message: "Too large" } });
  const isLarge = ({ body }: PassingRequest) => body.length > 20_000;

  // Each row names the line's fault, the requests it hits, the answer they get and the ids left
  // queued. A missing answer has to lead to smaller batches just as a 413 does. Where one change
  // is refused, the batch must be cut until 1150 stands alone, so that the other 249 get through.
  test.each<[string, (request: PassingRequest) => boolean, Interference, number[]]>([
    ["takes little at a time", isLarge, refusing, []],
    ["is cut when something takes long", isLarge, offline, []],
    ["refuses one change", ({ body }) => body.includes("Party 1150"), refusing, [1150]],
  ])("of a long queue gets through where the line %s", async (_, isSpoilt, fault, left) => {
    const terminal = await terminalWithLongQueue();
    const { api, db, network } = terminal;
    network.interfere = (...passing) => (isSpoilt(passing[0]) ? fault : undisturbed)(...passing);
    expect(await api.forceSyncPendingItems()).toMatchObject({ success: left.length === 0 });
    expect(await db("sync_queue").pluck("resource_id")).toEqual(left);
    expect(await db("party").where("sync_status", "validation_failed").pluck("id")).toEqual(left);
    await expectSettled(terminal);
  });

  // Cutting has to stop when nothing gets through. Trying each record by itself would take 250
  // requests, so fewer than 25 shows that it gives up early, and the queue stays whole.
  test("is not sent for ever to a server that refuses everything", async () => {
    const { api, db, network } = await terminalWithLongQueue();
    network.interfere = at("POST sync", refusing);
    expect(await api.forceSyncPendingItems()).toEqual({ success: false, message: "Too large" });
    expect(network.sentTo("POST sync").length).toBeLessThan(25);
    expect(await db("sync_queue")).toHaveLength(250);
  });

  test("leaves plans to their own upload, which reads no file outside the data folder", async () => {
    const terminal = await setUp();
    const { db, network } = terminal;
    await whileOffline(terminal, () =>
      terminal.write(async (tx) => {
        // This file exists and begins like a real PDF, so its absence from the second upload shows
        // that it was not read, rather than that there was nothing to read.
        const outside = join(temporaryFolder(), "accounts.pdf");
        writeFileSync(outside, "%PDF-1.7 accounts");
        for (const [id, pdf_path] of [
          [1, await keepPlanFile(db, 1, Buffer.from("%PDF-1.7 diet"))],
          [2, outside],
        ] as const) {
          await tx.db("training_plans").insert({ id, trainer_id: 1, title: "Plan", type: "diet", pdf_path });
          await tx.queue("training_plan", id, "add");
        }
      }),
    );
    expect(await terminal.api.forceSyncPendingItems()).toEqual({ success: true });
    expect(network.sentTo("POST training-plans").map(({ body }) => body.includes("%PDF"))).toEqual([true, false]);
    // Once uploaded, the plan points to an address on the server in place of the local path.
    expect((await db("training_plans").first()).pdf_path).toMatch(/^http/);
  });
});

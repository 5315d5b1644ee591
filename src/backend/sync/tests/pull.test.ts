/*
 * Checks how a terminal takes in the server's changes: a first pull over a bad line, pulls that
 * cross with local edits, records that travel with children, and the pull that follows an import.
 * The tests drive reconcile by hand and shape the traffic through network.interfere, where null
 * leaves a request without an answer. What counts is then read from the terminal's own database or
 * from the messages and notices its shell received.
 */
import { expect, test } from "vitest";
import { type SyncOperation, syncResourceTypes } from "#shared/sync/syncResources.ts";
import { dataOf } from "#testing/backend.ts";
import { partyForm } from "#testing/books.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import { connectTerminal, installTerminal, startBusiness } from "#testing/terminal.ts";
import type { Transaction } from "../../db/transaction.ts";
import { parseNotification } from "../realtime/notifications.ts";

/** A terminal before its first pull, which has 450 parties of one stamp to fetch. */
async function newTerminal() {
  const terminal = await installTerminal(await startBusiness());
  const items = Array.from({ length: 450 }, (_, index) => ({
    resource_id: 100 + index,
    type: "party",
    operation: "add",
    data: partyForm(`Party ${index}`),
  }));
  const form = new FormData();
  form.set("file", new File([JSON.stringify(items)], "sync_data.json"));
  await terminal.installation.call("POST sync", form);
  return { ...terminal, pulledStamps: () => terminal.db("party").whereNot("id", 1).pluck("syncstamp") };
}

// The first page brings 200 and 250 are still to come. As all share one stamp, a position kept by
// stamp alone would skip the rest or start over, so it has to hold the last id as well.
test("a pull that breaks off after its first page ends with all records, though they share one stamp", async () => {
  const { api, network, reconcile, pulledStamps } = await newTerminal();
  // A request with cursor_id asks for a later page, so the first page gets through and the next
  // ones fail.
  network.interfere = (request, forward) => (request.query.has("cursor_id") ? null : forward());
  await reconcile();
  expect(await pulledStamps()).toHaveLength(200);
  // Until the first pull is complete the terminal must refuse new records, even though it already
  // holds a part of the data.
  expect((await api.saveParty(partyForm("Too early"))).success).toBe(false);

  network.interfere = undisturbed;
  await reconcile();
  expect(await pulledStamps()).toHaveLength(450);
  expect(new Set(await pulledStamps()).size).toBe(1);
  dataOf(await api.saveParty(partyForm("In time")));
});

test("a first pull gets through a line that loses every third answer and carries only 60 records at a time", async () => {
  const { api, network, reconcile, pulledStamps } = await newTerminal();
  let requests = 0;
  // A request without a limit counts as 0 here and passes unless it is a third one. The pull has
  // to lower its page size to 60 or less, which takes at least eight pages for 450 records, and to
  // repeat the pages that fail on the way.
  network.interfere = ({ query }, forward) =>
    ++requests % 3 === 0 || Number(query.get("limit")) > 60 ? null : forward();
  await reconcile();
  expect(await pulledStamps()).toHaveLength(450);
  dataOf(await api.saveParty(partyForm("Asha")));
});

test("a run with nothing to do reports its steps and leaves the database as it is", async () => {
  const { db, shell, reconcile } = await connectTerminal(await startBusiness());
  // SQLite's total_changes() counts the rows written since the connection was opened, so it also
  // reveals a write that stores the same value again.
  const changes = () => db.raw("select total_changes()");
  const before = await changes();
  shell.sent.length = 0;
  await reconcile();
  expect(await changes()).toEqual(before);
  const statuses =
    "reconciliation_started started pulled finished started initialPull finished reconciliation_completed";
  // The list must match in length and order, so an additional or repeated status fails the test
  // too.
  expect(shell.sent).toMatchObject(statuses.split(" ").map((status) => ({ payload: { status } })));
});

async function twoTerminalsWithAParty() {
  const server = await startBusiness();
  const [here, there] = [await connectTerminal(server), await connectTerminal(server)];
  const { id } = dataOf(await here.api.saveParty(partyForm("Asha")));
  await here.pushed();
  await there.reconcile();
  return { here, there, id, nameHere: async () => (await here.db("party").where({ id }).first()).name };
}

// The batch with Older has been sent but its result not yet fetched when Newer reaches the server.
// Passing over the pulled party because of the open batch would leave Older here, with the server
// already ahead.
test("a change that is pulled while an older local one waits for its batch result is not lost", async () => {
  const { here, there, id, nameHere } = await twoTerminalsWithAParty();
  here.network.interfere = offline;
  dataOf(await here.api.editParty({ id, name: "Older" }));
  await here.pushed();
  here.network.interfere = undisturbed;
  await here.api.forceSyncPendingItems();
  dataOf(await there.api.editParty({ id, name: "Newer" }));
  await there.pushed();

  await here.reconcile();
  expect(await nameHere()).toBe("Newer");
});

test("a page that a push overtakes does not undo the pushed change", async () => {
  const { here, id, nameHere } = await twoTerminalsWithAParty();
  // The page is fetched before the edit and handed over after it, so it still says Asha. Waiting
  // for an empty queue matters: by then no queued row marks the party as changed, and the stale
  // page has to be recognised in another way.
  here.network.interfere = at("GET sync/parties", async (_, forward) => {
    const page = await forward();
    await here.api.editParty({ id, name: "Newer" });
    await expect.poll(() => here.db("sync_queue")).toEqual([]);
    return page;
  });
  await here.reconcile();
  expect(await nameHere()).toBe("Newer");
});

test("club records reach another terminal with their children, and go with them", async () => {
  const server = await startBusiness();
  const [here, there] = [await connectTerminal(server), await connectTerminal(server)];
  const rows = {
    training_plans: { id: 1, trainer_id: 1, title: "Strength", type: "workout", is_dynamic: 1 },
    plan_days: { plan_id: 1, day_title: "Monday" },
    plan_items: { plan_day_id: 1, name: "Squats" },
    member: { id: 2, member_name: "Anu", mobile: "9000000001", member_id: "MBR/1", metadata: '{"locker":4}' },
    member_assigned_plans: { member_id: 2, training_plan_id: 1 },
    member_progress: { id: 3, member_id: 2, weight_kg: 61.5 },
    subscription: { id: 4, party_id: 1, member_id: 2, subscription_number: "MEM/1", grand_total: 900 },
    subscription_item: { subscription_id: 4, type: "plan", price: 900 },
    subscription_voucher: { subscription_id: 4, voucher_id: 5 },
    membership_member: { membership_id: 4, member_id: 2 },
    bill_queue: { subscription_id: 4, next_bill_date: "2026-04-01" },
    voucher: { id: 5, type: "sales_invoice", party_id: 1, grand_total: 900 },
    voucher_item: { id: 6, voucher_id: 5, quantity: 1 },
    enquiry: { id: 7, name: "Ravi", status: 1, lead_status: "new" },
    enquiry_notes: { id: 8, enquiry_id: 7, notes: "Call back" },
    party_notes: { id: 9, party_id: 1, notes: "Pays late" },
  };
  // Just these records are queued. The other tables, such as plan_days or voucher_item, have no
  // entry of their own and must arrive with a record that has one.
  const ids = {
    training_plan: 1,
    member: 2,
    member_progress: 3,
    subscription: 4,
    enquiry: 7,
    enquiry_notes: 8,
    party_notes: 9,
  } as const;
  const change = (operation: SyncOperation) => async (tx: Transaction) => {
    // A member can go only after the membership that names them.
    for (const type of operation === "add" ? syncResourceTypes : syncResourceTypes.toReversed())
      if (type in ids) await tx.queue(type, ids[type as keyof typeof ids], operation);
  };
  for (const [table, row] of Object.entries(rows)) await here.db(table).insert(row);

  await here.write(change("add"));
  await here.pushed();
  await there.reconcile();
  for (const [table, row] of Object.entries(rows)) expect(await there.db(table), table).toMatchObject([row]);

  await here.write(change("delete"));
  await here.pushed();
  await there.reconcile();
  // Vouchers are left out, as nothing here queues their deletion.
  for (const table of Object.keys(rows).filter((name) => !name.startsWith("voucher"))) {
    expect(await there.db(table), table).toEqual([]);
  }
});

test("a finished import waits out an offline spell, pulls only what it touched and is then announced", async () => {
  const { backend, network, shell } = await connectTerminal(await startBusiness());
  network.interfere = offline;
  const notification = parseNotification({ import_batch_id: 3, import_type: "party" }, 1, "import.complete");
  await backend.sync.reconcile("socket-hint", notification ?? undefined);
  expect(shell.notices).toEqual([]);

  // Clearing the recorded requests along with the fault leaves just those of the second run to be
  // checked.
  Object.assign(network, { interfere: undisturbed, requests: [] });
  await backend.sync.reconcile("socket-hint", notification ?? undefined);
  // After the first request exactly these three may follow, so a pull of any further type fails
  // the test. Each must carry the header, without which the import's own terminal could miss its
  // records.
  expect(network.requests.slice(1)).toMatchObject(
    ["parties", "categories", "deleted-resources"].map((endpoint) => ({
      address: `GET sync/${endpoint}`,
      headers: { "x-include-origin-terminal": "true" },
    })),
  );
  expect(shell.notices).toMatchObject([{ body: "Your party import was successfully completed. Tap to view." }]);
});

/*
 * Plays random and scripted days on three or more tills against one server, and holds the final
 * books against a ledger of what the users did. A step's name is looked up in the tables of shop
 * work, weather, till events and server events, and the shop's work is recorded in the ledger
 * under the label of its step. `settle` then quiets everything, and each till must equal a newly
 * connected terminal. A second random test edits single fields and checks that a change with a
 * sole author is not lost.
 */
import * as fc from "fast-check";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { permissions } from "#shared/permissions.ts";
import { sumMoney } from "#shared/values/money.ts";
import { dataOf } from "#testing/backend.ts";
import { readBooks, unsettledWork } from "#testing/books.ts";
import { at, type Interference, losingTheAnswer, offline, undisturbed } from "#testing/network.ts";
import type { TestServer } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal, startBusiness } from "#testing/terminal.ts";
import { type Fields, forms } from "./fieldWork.ts";
import { invoiceJob, payJobInvoice } from "./serverWork.ts";
import { type Dice, type Ledger, shopWork } from "./shopWork.ts";
import {
  type Business,
  backUpServer,
  expectNoNumberTwice,
  type Held,
  settle,
  setUpTill,
  tillEvents,
  type Work,
} from "./tillEvents.ts";

// SYNC_RUNS plays more days, SYNC_SEED other ones.
const RUNS = Number(process.env.SYNC_RUNS ?? 4);
const SEED = Number(process.env.SYNC_SEED ?? 1);

beforeEach(() => void vi.useFakeTimers({ now: Date.parse("2026-12-16T10:00+05:30"), toFake: ["Date", "performance"] }));
afterEach(() => void vi.useRealTimers());

/**
 * They differ in what reaches the server: the second answers 500 without forwarding, the third
 * delivers the same request twice and returns the later answer.
 */
const faults: Interference[] = [
  losingTheAnswer,
  () => ({ status: 500, body: { message: "Server error" } }),
  (_, forward) => forward().then(forward),
  offline,
];

/** Spoils every nth request. The probe gets through, or the terminal would not even try. */
function spoiling(nth: number, fault: Interference, only = /./): Interference {
  // The counter outlives single requests, and only those that match move it: with `nth` 2, the
  // second, fourth and sixth matching request are spoiled.
  let count = 0;
  return (request, forward) =>
    request.address !== "GET " && only.test(request.address) && ++count % nth === 0
      ? fault(request, forward)
      : forward();
}

/** As a proxy does. Any single record is small enough. */
const refusingLarge: Interference = ({ body }, forward) =>
  body.length > 5000 ? { status: 413, body: "<html>Request Entity Too Large</html>" } : forward();

const weather: Record<string, (terminal: ConnectedTerminal, dice: Dice) => unknown> = {
  goOffline: ({ network }) => Object.assign(network, { interfere: offline }),
  goOnline: ({ network }) => Object.assign(network, { interfere: undisturbed }),
  spoilPushes: ({ network }, { pick, size }) =>
    Object.assign(network, { interfere: spoiling(1 + (size % 2), pick(faults) ?? offline, /^(POST|DELETE)|batch/) }),
  spoilAnything: ({ network }, { pick, size }) =>
    Object.assign(network, { interfere: spoiling(2 * size, pick(faults) ?? offline) }),
  refuseLarge: ({ network }) => Object.assign(network, { interfere: refusingLarge }),
  loseAnswers: ({ network }) => Object.assign(network, { interfere: spoiling(1, losingTheAnswer, /^(POST|DELETE)/) }),
  pushed: (terminal) => terminal.pushed(),
  reconcile: (terminal) => terminal.reconcile(),
  // Not awaited, so the next steps happen while this run is still under way.
  reconcileMeanwhile: ({ backend }) => void backend.sync.reconcile("socket-hint"),
  uploadBatch: ({ api }) => api.forceSyncPendingItems(),
  restart: (terminal) => terminal.restart(),
};

/** What befalls the server, or what it does by itself. It comes up like any other step. */
const serverEvents: Record<string, (server: TestServer, dice: Dice, ledger: Ledger) => unknown> = {
  restartServer: (server) => server.stop().then(server.resume),
  invoiceJob,
  payJobInvoice,
};

/**
 * `terminal` spans 60 values, which divide evenly among three to six tills. The repeated names
 * give the terminals more chances to catch up between disturbances.
 */
const steps = fc.array(
  fc.record({
    terminal: fc.nat(59),
    action: fc.constantFrom(
      ...Object.keys(shopWork),
      ...Object.keys(weather),
      ...Object.keys(tillEvents),
      ...Object.keys(serverEvents),
      "reconcile",
      "reconcile",
      "goOnline",
    ),
    choice: fc.nat(100),
    size: fc.integer({ min: 1, max: 9 }),
  }),
  { minLength: 80, maxLength: 120 },
);

/** The server's folder is copied before one step, and put back before a later one or after the last. */
const day = fc.record({ steps, backUpAt: fc.nat(60), lostSteps: fc.integer({ min: 15, max: 70 }) });

type Books = Awaited<ReturnType<typeof readBooks>>;

const total = <Row>(rows: Row[], value: (row: Row) => number) => rows.reduce((sum, row) => sum + value(row), 0);

/**
 * Each record carries the label of its last write in a name, note or reference, and the ledger
 * keeps the labels by record and author, with null for a deletion. Comparing the two shows which
 * write survived.
 */
function expectNothingLostOrDoubled(books: Books, { writes, movements, billedParties }: Ledger) {
  const found = new Map([
    ...[...books.products, ...books.parties.slice(1)].map(({ id, name }) => [id, name] as const),
    ...books.vouchers.map(({ id, notes }) => [id, notes] as const),
    ...books.payments.map(({ id, reference_number }) => [id, reference_number] as const),
  ]);
  expect([...writes.keys()]).toEqual(expect.arrayContaining([...found.keys()]));
  // Terminals may overwrite each other, but a record never goes back to what a terminal itself has replaced.
  for (const [id, byAuthor] of writes) {
    // If one till wrote step 3 and then step 9, and another step 5, the books may show step 9 or
    // step 5 but not step 3. A missing record counts as null and needs a deletion among the last
    // writes.
    const lastWrites = [...byAuthor.values()].map((labels) => labels.at(-1));
    const outlivedDeletion = billedParties.has(id) && lastWrites.includes(null);
    if (!outlivedDeletion) expect(lastWrites).toContain(found.get(id) ?? null);
  }
  const partyIds = books.parties.map(({ id }) => id);
  for (const { party_id } of [...books.vouchers, ...books.payments]) expect(partyIds).toContain(party_id);

  const allocated = (to: "voucher_id" | "payment_id", id: number) =>
    sumMoney(books.allocations.filter((part) => part[to] === id).map(({ amount }) => amount));
  // The stored total must equal the sum of the allocations, or a payment was counted twice or
  // dropped on the way.
  for (const { id, paid_amount, grand_total } of books.vouchers) {
    expect(paid_amount).toBe(allocated("voucher_id", id));
    expect(paid_amount).toBeLessThanOrEqual(grand_total);
  }
  // A payment may be partly unallocated, but must not be spent beyond its amount.
  for (const { id, amount } of books.payments) expect(allocated("payment_id", id)).toBeLessThanOrEqual(amount);
  // Services hold no stock, so their lines are not taken off.
  const goodsSold = books.lines.filter(({ type }) => type !== "service");
  for (const { id } of books.products) {
    const ofProduct = ({ product_id, quantity }: Books["stock"][number]) => (product_id === id ? quantity : 0);
    // Stock is what the users moved less what the bills sold: 10 in and 3 sold must leave 7. A
    // movement stored twice would show as 17.
    expect(total(books.stock, ofProduct)).toBe(total(movements, ofProduct) - total(goodsSold, ofProduct));
  }
}

/** Edits a party again while the answer to its next push is on its way. */
function editMidPush(terminal: ConnectedTerminal, dice: Dice, ledger: Ledger): void {
  // Takes itself away before forwarding, so that it catches one push only and later requests pass.
  // The edit falls after the server has answered and before the terminal knows.
  terminal.network.interfere = at("POST parties", async (_, forward) => {
    terminal.network.interfere = undisturbed;
    const answer = await forward();
    await shopWork.editParty?.(terminal, dice, ledger);
    return answer;
  });
}

type Step = { terminal: number; action: string; choice?: number; size?: number };

/** The versions that are held nowhere were overwritten, or went with a folder in whose place a copy was put. */
const forgetLost = (ledger: Ledger) => (held: Held) => {
  for (const [id, byAuthor] of ledger.writes) {
    for (const [author, labels] of byAuthor) {
      // Keeps an author's labels up to the last one still held. Of steps 3, 5 and 9 with only 5
      // held, 3 and 5 stay and 9 is forgotten; with none held the index is -1 and the author goes.
      const left = labels.slice(0, labels.findLastIndex((label) => held.get(id)?.has(label)) + 1);
      if (left.length > 0) byAuthor.set(author, left);
      else byAuthor.delete(author);
    }
    if (byAuthor.size === 0) ledger.writes.delete(id);
  }
  ledger.movements = ledger.movements.filter(({ product_id, label }) => held.get(product_id)?.has(`moved ${label}`));
};

/**
 * The field test passes no `forgetLost`, as it never restores a server or a folder.
 */
async function openShop(forgetLost: Business["forgetLost"] = () => {}): Promise<Business> {
  const server = await startBusiness();
  return {
    server,
    tills: [await connectTerminal(server), await connectTerminal(server), await connectTerminal(server)],
    users: [server.owner, await server.addUser([...permissions], "admin")],
    copies: new Map(),
    forgetLost,
  };
}

/** Plays the steps, lets all become quiet, and holds the books against what the users were told. */
async function play(daySteps: Step[]) {
  // Made before the shop, because `forgetLost` works on this very ledger.
  const ledger: Ledger = { writes: new Map(), movements: [], billedParties: new Set() };
  const shop = await openShop(forgetLost(ledger));
  const { server, tills } = shop;
  let restore = async () => {};

  for (const [index, { action, choice = 0, size = 1, ...step }] of daySteps.entries()) {
    vi.advanceTimersByTime(1000);
    const terminal = tills[step.terminal % tills.length] ?? tills[0];
    const dice: Dice = { size, step: index, label: `step ${index}`, pick: (list) => list[choice % list.length] };
    let part = 0;
    // Work within one event gets labels such as `step 12.1` and `step 12.2`, so two writes of the
    // same step can be told apart. Size 4 gives 4 % 3 = 1, an edit of a party.
    const work: Work = (kind, till) => {
      const name = kind === "sell" ? "sell" : ["editPayment", "editParty", "editProduct"][size % 3];
      return shopWork[name ?? ""]?.(till, { ...dice, label: `${dice.label}.${++part}` }, ledger);
    };
    // A name that a table lacks is passed over there, and one that no table knows does nothing at
    // all, so scripts must spell names exactly.
    if (action === "backUp") restore = backUpServer(shop);
    if (action === "restore") await restore();
    if (action === "setUpTill") await setUpTill(shop, work);
    await tillEvents[action]?.(shop, terminal, work);
    if (action === "editMidPush") editMidPush(terminal, dice, ledger);
    await serverEvents[action]?.(server, dice, ledger);
    await weather[action]?.(terminal, dice);
    await shopWork[action]?.(terminal, dice, ledger);
  }

  await settle(shop);
  // A newly installed terminal holds what the server holds.
  const fresh = await connectTerminal(server);
  const books = await readBooks(fresh.db);
  for (const { db } of tills) {
    expect(await unsettledWork(db)).toEqual([]);
    expect(await readBooks(db)).toEqual(books);
  }
  expectNothingLostOrDoubled(books, ledger);
  await expectNoNumberTwice(fresh);
  return books;
}

/** "sell 1:reconcile": steps of the first terminal, unless another is named. */
function script(text: string): Step[] {
  return text.split(/\s+/).map((word) => {
    // Reversed, `1:sell` gives the action first and then the terminal; a bare `sell` leaves the
    // terminal at its default 0.
    const [action = "", terminal = 0] = word.split(":").reverse();
    return { action, terminal: Number(terminal) };
  });
}

/**
 * The later step goes in first, so the earlier insertion does not upset its place. With `backUpAt`
 * 10 and `lostSteps` 20, `restore` lands at 30 and moves to 36 behind the six steps put in at 10.
 * A position past the end appends.
 */
const days = (await fc.sample(day, { seed: SEED, numRuns: RUNS })).map(({ steps, backUpAt, lostSteps }, index) => ({
  number: index + 1,
  daySteps: (steps as Step[])
    .toSpliced(backUpAt + lostSteps, 0, ...script("restore"))
    .toSpliced(backUpAt, 0, ...script("backUp setUpTill setUpTill goOnline addParty reconcile")),
}));

test.each(days)(
  `three terminals on a bad network end up with the same books (seed ${SEED}, day $number)`,
  async ({ daySteps }) => void (await play(daySteps)),
  120_000,
);

const fieldSteps = fc.array(
  fc.record({
    terminal: fc.nat(2),
    action: fc.constantFrom(...Array(12).fill("edit"), ...Object.keys(weather), "goOnline", "reconcile", "reconcile"),
    kind: fc.constantFrom(...Object.keys(forms)),
    choice: fc.nat(100),
    size: fc.integer({ min: 1, max: 9 }),
  }),
  { minLength: 60, maxLength: 90 },
);
const editingDays = await fc.sample(fieldSteps, { seed: SEED, numRuns: RUNS });

test.each(editingDays.map((daySteps, index) => ({ daySteps, number: index + 1 })))(
  `no field that only one of three terminals has changed is lost (seed ${SEED}, day $number)`,
  async ({ daySteps }) => {
    const shop = await openShop();
    const { tills } = shop;
    const [first] = tills;
    const ids: Record<string, number> = {};
    // The first till makes one record of each kind, and all tills must hold them before the edits
    // start, or there would be nothing in common to merge.
    for (const [kind, form] of Object.entries(forms)) ids[kind] = (await form.create(first)).id;
    await settle(shop);
    const readAll = async ({ db }: ConnectedTerminal) => {
      const records: Record<string, Fields> = {};
      for (const [kind, form] of Object.entries(forms)) records[kind] = await form.read(db, ids[kind] ?? 0);
      return records;
    };

    const writes = new Map<string, Map<ConnectedTerminal, string>>();
    for (const [index, { action, kind, choice, size, ...step }] of daySteps.entries()) {
      vi.advanceTimersByTime(1000);
      const terminal = tills[step.terminal] ?? first;
      const dice: Dice = { size, step: index, label: "", pick: (list) => list[choice % list.length] };
      await weather[action]?.(terminal, dice);
      const [form, id] = [forms[kind], ids[kind]];
      if (action !== "edit" || !form || !id) continue;
      const fields = await form.read(terminal.db, id);
      const field = dice.pick(Object.keys(fields)) ?? "";
      // Unique for each step, so the final value tells which edit won: step 7 writes 1007.
      const value = String(1000 + index);
      // The whole form is saved with one field changed, so the other fields carry this till's
      // perhaps outdated values. These must not undo another till's edit.
      dataOf(await form.save(terminal, id, { ...fields, [field]: value }));
      const name = `${kind} ${field}`;
      writes.set(name, (writes.get(name) ?? new Map()).set(terminal, value));
    }

    await settle(shop);
    const records = await readAll(first);
    for (const terminal of tills) expect(await readAll(terminal)).toEqual(records);
    for (const [name, lastByTerminal] of writes) {
      const [kind = "", field = ""] = name.split(" ");
      // A field that one till alone edited has one allowed value, its last. The name is in the
      // list just to show in a failure message.
      expect([name, ...lastByTerminal.values()]).toContain(String(records[kind]?.[field]));
    }
  },
  120_000,
);

// Chance seldom lines these up. Each fails without the safeguard that it names.
test.each([
  ["the key of a stock movement", "loseAnswers addProduct pushed goOnline editProduct editProduct"],
  ["rewriting a queue row", "addParty reconcile goOffline editParty deleteParty pushed"],
  ["a new key for a rewritten row", "addParty reconcile editMidPush editParty pushed", "step 2"],
  [
    "the detection of a replay",
    "addParty reconcile 1:reconcile loseAnswers editParty pushed 1:editParty 1:reconcile",
    "step 6",
  ],
  ["the latest of several lost copies", "backUp addParty reconcile 1:reconcile editParty pushed restore reconcile"],
  [
    "an edit made since the backup came back",
    "addParty reconcile backUp editParty pushed restore 1:reconcile 1:editParty 1:pushed",
    "step 7",
  ],
  [
    "the version that a waiting due date belongs to",
    "sell reconcile backUp editSale pushed reconcile deletePayment restore",
  ],
  [
    "the traces of deletions and stock",
    "addProduct sell reconcile backUp deleteSale editProduct reconcile 1:reconcile restore",
  ],
  ["a deletion that was turned down", "addParty reconcile backUp invoiceJob reconcile deleteSale pushed restore"],
  [
    "the party of a late bill",
    "backUp addParty reconcile 1:reconcile 1:goOffline 1:sell deleteParty reconcile restore",
  ],
  ["ids that no other user of a till repeats", "sellInTheFuture goOnline reconcile 1:reconcile 1:takeOver"],
  ["the memory of each push", "addParty reconcile copyFolder putFolderBack"],
  ["room for the codes of forgotten tills", "backUp setUpTill setUpTill sell reconcile restore 4:sell"],
  [
    "stock movements that are known under a till's next number",
    "backUp setUpTill 3:loseAnswers 3:addProduct 3:pushed reconcile restore",
  ],
])(
  "the books depend on %s",
  async (_, text, lastName?: string) => {
    const books = await play(script(text));
    // Steps count from 0. In the case of the rewritten row, step 2 is `editMidPush`: its edit
    // comes during the push of step 3, so its label must be the one that lasts.
    if (lastName) expect(books.parties.at(-1)?.name).toBe(lastName);
  },
  60_000,
);

test("the server invoices jobs and takes payments across a restart and a restore, and repeats no number", async () => {
  const { vouchers, payments } = await play(
    script(`addParty addProduct reconcile invoiceJob payJobInvoice restartServer sell invoiceJob 1:reconcile
      1:goOffline 1:payOnVoucher backUp invoiceJob payJobInvoice reconcile restore reconcile invoiceJob payJobInvoice`),
  );
  // Four job invoices and one sale make five bills. The third job invoice is made after the copy,
  // yet survives because the first terminal pulled it before the restore.
  expect([vouchers.length, payments.length]).toEqual([5, 5]);
}, 60_000);

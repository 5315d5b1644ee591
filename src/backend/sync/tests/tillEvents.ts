import Database from "better-sqlite3";
import { expect, vi } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { createRecordingLogger } from "#testing/fakes.ts";
import { offline, undisturbed } from "#testing/network.ts";
import type { TestServer, TestUser } from "#testing/server.ts";
import { type ConnectedTerminal, connectTerminal } from "#testing/terminal.ts";
import { databasesIn, otherUserFolders } from "../../db/dataFolder.ts";

const MONTH_MS = 30 * 86_400_000;

/** The kinds of record that the tests follow, each with the column that tells its versions apart. */
export const labelColumns = {
  catalog_product: "name",
  party: "name",
  voucher: "notes",
  payment: "reference_number",
  subscription: "status",
};

export interface Business {
  server: TestServer;
  tills: [ConnectedTerminal, ...ConnectedTerminal[]];
  /** They take turns at the tills. */
  users: TestUser[];
  /** The function that puts a till's copied folder back. */
  copies: Map<ConnectedTerminal, () => Promise<void>>;
  /** Takes what is held nowhere any more out of what the test expects. */
  forgetLost(held: Held): void;
}

/** By a record's id: its versions in all databases, with null for a deletion, and the stock movements. */
export type Held = Map<number, Set<string | null>>;

type Version = { id: number; version: string | null };

const ofTerminal = [
  ...Object.entries(labelColumns).flatMap(([table, column]) => [
    `select id, ${column} as version from ${table}`,
    `select resource_id, record ->> '${column}' from sync_held_change where resource_type = '${table}'`,
  ]),
  "select resource_id, null from sync_deletion",
  "select resource_id, null from sync_queue where operation = 'delete'",
  "select resource_id, null from sync_batch_item where operation = 'delete'",
  "select product_id, 'moved ' || remarks from catalog_inventory_log",
  "select product_id, 'moved ' || remarks from sync_stock_adjustment",
  "select resource_id, 'moved ' || (value ->> 'remarks') from sync_batch_item, json_each(stock_movements)",
].join(" union all ");

const ofServer = [
  ...Object.entries(labelColumns).map(
    ([type, field]) =>
      `select id, iif(state = 'live', data ->> '${field}', null) as version from records where type = '${type}'`,
  ),
  "select product_id, 'moved ' || remarks from stock_log",
].join(" union all ");

function databasesOf({ dataDir }: ConnectedTerminal): string[] {
  return otherUserFolders(dataDir, "", createRecordingLogger()).flatMap(databasesIn);
}

/** What could still come back to the books. */
function readHeld({ server, tills }: Business): Held {
  const held: Held = new Map();
  const note = ({ id, version }: Version) => held.set(id, (held.get(id) ?? new Set()).add(version));
  server.withBooks(server.tenantId, ({ db }) => db.all<Version>(ofServer).forEach(note));
  for (const path of tills.flatMap(databasesOf)) {
    const db = new Database(path);
    db.prepare<[], Version>(ofTerminal).all().forEach(note);
    db.close();
  }
  return held;
}

async function reconcileUndisturbed(tills: ConnectedTerminal[]): Promise<void> {
  for (const { network, reconcile } of tills) {
    network.interfere = undisturbed;
    await reconcile();
  }
}

/**
 * Copies the server's folder, and answers the function that puts the server back. Whom it has forgotten then signs in
 * again, as the guide asks: at the tills of that time first, and at those that were set up since once these have caught up.
 */
export function backUpServer(business: Business): () => Promise<void> {
  const { server, tills, copies } = business;
  const [restore, older] = [server.backUp(), [...tills]];
  return async () => {
    await restore();
    // What has arrived from an older copy, and was corrected since, this server cannot know.
    copies.clear();
    // A page of the lost history may still be on its way.
    for (const { pushed } of tills) await pushed();
    business.forgetLost(readHeld(business));
    const refused = new Set<ConnectedTerminal>();
    for (const till of tills) if ((await till.installation.request("GET setting")).status === 401) refused.add(till);
    for (const till of refused.size > 0 ? older : []) {
      if (refused.delete(till)) await till.signIn();
      await reconcileUndisturbed([till]);
    }
    for (const till of [...refused].toReversed()) {
      // The server refuses it, and hears from it that a part of its history is missing.
      await reconcileUndisturbed([till]);
      await till.pushed();
      await till.signIn();
    }
  };
}

/** The program was closed meanwhile. */
async function changeUser({ users }: Business, till: ConnectedTerminal): Promise<void> {
  vi.advanceTimersByTime(1000);
  await till.restart();
  await till.signIn(users.find(({ user }) => user.id !== till.installation.user.id));
  await reconcileUndisturbed([till]);
}

/** Has everybody send what they have at the tills, and hear of the others. */
export async function settle(business: Business): Promise<void> {
  const { tills } = business;
  await reconcileUndisturbed(tills);
  for (const till of tills) if (databasesOf(till).length > 1) await changeUser(business, till);
  // Each sends what it has, then learns the result of its batch, then hears from the last of the others.
  for (let round = 0; round < 3; round++) await reconcileUndisturbed(tills);
}

/** Sells at a till, or corrects a record there: the same one each time, unless others have changed the list. */
export type Work = (kind: "sell" | "correct", till: ConnectedTerminal) => unknown;

/** A till that begins without a network. To show what a server has forgotten, set up two after its backup. */
export async function setUpTill({ server, tills }: Business, work: Work): Promise<void> {
  const till = await connectTerminal(server);
  till.network.interfere = offline;
  // Of two such tills, one has come further with its numbers.
  for (let bills = tills.push(till) % 2; bills < 2; bills++) await work("sell", till);
}

/** What befalls a till itself. */
export const tillEvents: Record<string, (business: Business, till: ConnectedTerminal, work: Work) => unknown> = {
  /** The bills of the one before are still waiting. */
  async takeOver(business, till, work) {
    till.network.interfere = offline;
    await work("sell", till);
    await changeUser(business, till);
    await work("sell", till);
  },
  /** What was waiting then arrives, and is corrected. */
  async copyFolder({ copies }, till, work) {
    till.network.interfere = offline;
    await work("correct", till);
    copies.set(till, till.backUp());
    await reconcileUndisturbed([till]);
    await work("correct", till);
  },
  async putFolderBack(business, till) {
    const { copies, users } = business;
    const putBack = copies.get(till);
    if (!putBack) return;
    copies.delete(till);
    await till.pushed();
    await putBack();
    business.forgetLost(readHeld(business));
    const [signedIn] = dataOf(await till.api.getUserDetails());
    await till.signIn(users.find(({ user }) => user.id === Number(signedIn?.user)));
    // It hears of its later bills before it makes others, or it would repeat their numbers.
    await reconcileUndisturbed([till]);
  },
  /** The clock is a month ahead, and there is no server that would tell. */
  async sellInTheFuture({ tills }, till, work) {
    for (const { pushed } of tills) await pushed();
    till.network.interfere = offline;
    await till.restart();
    const now = Date.now();
    vi.setSystemTime(now + MONTH_MS);
    await work("sell", till);
    await till.pushed();
    vi.setSystemTime(now);
  },
};

export const expectNoRepeats = (values: unknown[]) => expect([...new Set(values)]).toEqual(values);

export async function expectNoNumberTwice({ db }: ConnectedTerminal): Promise<void> {
  expectNoRepeats(await db("voucher").where("queued_for_delete", 0).orderBy("id").pluck("voucher_number"));
  expectNoRepeats(await db("payment").where("queued_for_delete", 0).orderBy("id").pluck("payment_number"));
}

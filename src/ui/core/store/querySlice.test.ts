/*
 * Runs a query slice in a real store to check which answer it holds, when it reads again and what
 * leaving a business clears. Each test builds its own store and settles the reads by hand, so
 * answers can arrive in whatever order the test needs.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { logout } from "../session/authSlice.ts";
import { updateInstall } from "../session/initInstallSlice.ts";
import { settingsReceived } from "../settings/settingsSlice.ts";
import { asyncAction } from "./asyncAction.ts";
import { querySlice } from "./querySlice.ts";
import { recordsChanged, resetBusinessState } from "./sharedSlice.ts";
import { createRootReducer, createStore } from "./store.ts";

beforeEach(() => void vi.stubGlobal("log", { logToFile: async () => {} }));

function ledgerStore() {
  const reads: PromiseWithResolvers<string>[] = [];
  function read(_partyId: number) {
    const answer = Promise.withResolvers<string>();
    reads.push(answer);
    return answer.promise;
  }
  const ledger = querySlice("ledger", "ledger/fetch", read, { watches: ["party"], cached: true });
  const store = createStore(createRootReducer([ledger]));
  // Promise callbacks already queued run before `setImmediate`, so an answer has reached the store
  // by then.
  const settle = () => new Promise((resolve) => setImmediate(resolve));
  return { reads, read, ledger, store, settle, held: () => ledger.select(store.getState()) };
}

test("the latest request wins, another argument drops the old answer, and a failed reload keeps it", async () => {
  const { reads, ledger, store, settle, held } = ledgerStore();
  store.dispatch(ledger.fetch(1));
  store.dispatch(ledger.fetch(2));
  await settle();
  // The answers come in reverse: the request for 2 has replaced the held `requestId`, so "first"
  // matches nothing and is ignored.
  reads[1]?.resolve("second");
  reads[0]?.resolve("first");
  await settle();
  expect(held().data).toBe("second");

  store.dispatch(ledger.fetch(2));
  await settle();
  reads[2]?.reject(new Error("Disk full"));
  await settle();
  expect(held()).toMatchObject({ data: "second", errorMessage: "Disk full" });

  // The key goes from "2" to "3", which drops the rows while the new read is still unanswered.
  store.dispatch(ledger.fetch(3));
  await settle();
  expect(held().data).toBeUndefined();
});

test("a cached list is read once, and again only after a change of the records it watches", async () => {
  const { reads, ledger, store, settle } = ledgerStore();
  for (const changed of ["voucher", "payment", "party"] as const) {
    store.dispatch(recordsChanged([changed]));
    store.dispatch(ledger.ensure(1));
    store.dispatch(ledger.ensure(1));
    await settle();
  }
  // Six calls give two reads: the first for voucher, none for payment, and one for party, which
  // raises the revision from "0:0" to "0:1".
  expect(reads).toHaveLength(2);
});

test("nothing of one business reaches the next, not even a late answer", async () => {
  const { reads, read, ledger, store, settle, held } = ledgerStore();
  store.dispatch(ledger.setData("old books"));
  store.dispatch(settingsReceived({ gstin: "33AAAAA0000A1Z5" }));
  store.dispatch(updateInstall({ permissions: ["setting"] }));
  const late = store.dispatch(asyncAction("ledger/late", read)(1));
  await settle();

  store.dispatch(resetBusinessState());
  // The epoch has gone from 0 to 1 since this read began, so its action rejects although the read
  // succeeds.
  reads[0]?.resolve("late");
  await expect(late.unwrap()).rejects.toBeDefined();
  expect([held(), store.getState().getSetting.dataSetting]).toEqual([{}, {}]);

  // The root reducer keeps `initInstall` through a reset and a logout alike, so its own slice must
  // empty the permissions.
  store.dispatch(logout());
  expect(store.getState().initInstall.permissions).toEqual([]);
});

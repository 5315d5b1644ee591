/*
 * Checks that a terminal's database stays whole when its back end is killed in the middle of a
 * write. The tests close a terminal, fork doomedTerminal.ts on the same data folder with an SQL
 * pattern, wait for the child to die and restart the terminal on what it left. That state is
 * compared before the terminals reconcile and again afterwards, when both must hold the same
 * books.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { readBooks, unsettledWork } from "#testing/books.ts";
import { at, offline, undisturbed } from "#testing/network.ts";
import { connectTerminal, installTerminal, startBusiness } from "#testing/terminal.ts";
import { saleOrder } from "#testing/vouchers.ts";

/** Windows knows no signals. */
const killed = process.platform === "win32" ? [1, null] : [null, "SIGKILL"];
const doomedTerminal = fileURLToPath(import.meta.resolve("./doomedTerminal.ts"));

// The other terminal has sold once; the doomed one pulls that sale, then makes and pushes one of its own.
test.each([
  { moment: "a pulled page", statement: '^insert into "voucher_item"', salesFound: 0, salesInTheEnd: 1 },
  { moment: "a save", statement: "^insert into `voucher_payment`", salesFound: 1, salesInTheEnd: 1 },
  { moment: "a push", statement: "^delete from `sync_queue`", salesFound: 2, salesInTheEnd: 2 },
])("a back end killed in the middle of $moment comes back whole", async ({ statement, salesFound, salesInTheEnd }) => {
  const server = await startBusiness();
  const [doomed, other] = [await connectTerminal(server), await connectTerminal(server)];
  dataOf(await other.api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount: 400 }) }));
  await other.pushed();
  await doomed.close();

  // The child opens the same data folder, which is why `doomed` is closed first. This `process`
  // hides Node's global one, so the platform check has to stay outside the test.
  const process = fork(doomedTerminal, [doomed.dataDir, server.url, statement], { execArgv: [] });
  // A child that never meets the pattern ends with code 0, so this also proves that the kill took
  // place.
  expect(await once(process, "exit")).toEqual(killed);
  await doomed.restart();
  const wholeSales = (count: number) => ({
    vouchers: Array(count).fill({ paid_amount: 400 }),
    lines: Array(count).fill({ quantity: 1 }),
    payments: Array(count).fill({ amount: 400 }),
  });
  // The killed page leaves nothing (0). The killed save leaves the pulled sale only (1). The
  // killed push leaves both sales (2), since only the clearing of the queue was cut short.
  expect(await readBooks(doomed.db)).toMatchObject(wholeSales(salesFound));

  for (const terminal of [doomed, doomed, other]) await terminal.reconcile();
  const books = await readBooks(doomed.db);
  // Each sale takes one piece, so two sales leave -2; a sale booked twice would show here.
  expect(books).toMatchObject({ ...wholeSales(salesInTheEnd), stock: [{ quantity: -salesInTheEnd }] });
  expect(await readBooks(other.db)).toEqual(books);
  expect(await unsettledWork(doomed.db)).toEqual([]);
});

test("a first pull leaves every index in place, whether it fails, is killed or ends", async () => {
  const server = await startBusiness();
  const [doomed, other] = [await installTerminal(server), await connectTerminal(server)];
  dataOf(await other.api.saveSalesOrder({ saleOrder: saleOrder({ paid_amount: 400 }) }));
  await other.pushed();
  // Sorted by name, so indexes that are dropped and built again in another order still compare
  // equal.
  const indexes = () => doomed.db("sqlite_schema").where("type", "index").orderBy("name").pluck("name");
  const migrated = await indexes();

  doomed.network.interfere = at("GET sync/vouchers", offline);
  await doomed.reconcile();
  expect(await indexes()).toEqual(migrated);

  await doomed.close();
  const process = fork(doomedTerminal, [doomed.dataDir, server.url, '^insert into "voucher_item"'], { execArgv: [] });
  expect(await once(process, "exit")).toEqual(killed);
  await doomed.restart();
  expect(await indexes()).toEqual(migrated);

  doomed.network.interfere = undisturbed;
  for (const terminal of [doomed, other]) await terminal.reconcile();
  expect(await indexes()).toEqual(migrated);
  expect(await readBooks(doomed.db)).toEqual(await readBooks(other.db));
});

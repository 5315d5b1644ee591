import { fork } from "node:child_process";
import { once } from "node:events";
import { fileURLToPath } from "node:url";
import { expect, test } from "vitest";
import { dataOf } from "#testing/backend.ts";
import { readBooks, unsettledWork } from "#testing/books.ts";
import { connectTerminal, startBusiness } from "#testing/terminal.ts";
import { saleOrder } from "#testing/vouchers.ts";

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

  const process = fork(doomedTerminal, [doomed.dataDir, server.url, statement], { execArgv: [] });
  expect(await once(process, "exit")).toEqual([null, "SIGKILL"]);
  await doomed.restart();
  const wholeSales = (count: number) => ({
    vouchers: Array(count).fill({ paid_amount: 400 }),
    lines: Array(count).fill({ quantity: 1 }),
    payments: Array(count).fill({ amount: 400 }),
  });
  expect(await readBooks(doomed.db)).toMatchObject(wholeSales(salesFound));

  for (const terminal of [doomed, doomed, other]) await terminal.reconcile();
  const books = await readBooks(doomed.db);
  expect(books).toMatchObject({ ...wholeSales(salesInTheEnd), stock: Array(salesInTheEnd).fill({ quantity: -1 }) });
  expect(await readBooks(other.db)).toEqual(books);
  expect(await unsettledWork(doomed.db)).toEqual([]);
});

/*
 * Sets a server back to an earlier state and times how long the terminal takes to bring it up to
 * date while sales go on. The server's folder is copied while empty, filled, and synced to a
 * terminal in a first window. With that window stopped, the copy takes the folder's place. A
 * second window then starts with a terminal that knows more than its server, and progress is read
 * straight from the database files on both sides.
 */
import { cpSync, globSync, renameSync, rmSync } from "node:fs";
import { join } from "node:path";
import Sqlite from "better-sqlite3";
import { changedProducts } from "#ui/catalogue/products/productList.ts";
import { apiOf, dataOf } from "../../e2e/support/business.ts";
import { generateBusiness, sizes } from "../business/generate.ts";
import { withInstallation } from "../business/installation.ts";
import type { Row } from "../support/figures.ts";
import { paidInvoice, timeSale } from "../support/invoices.ts";
import { elapsed, percentile, until } from "../support/timing.ts";
import { withWindow } from "../support/window.ts";

const BETWEEN_SALES_MS = 250;

/** The number that a query finds in the one database that a pattern names. */
function numberIn(pattern: string, query: string): number {
  // Opened read-only and anew for each question, so it sees the latest state and cannot change
  // what the program writes. If no file matches, the opening throws, as a read-only database is
  // never created.
  const db = new Sqlite(String(globSync(pattern)[0]), { readonly: true });
  try {
    // `pluck` gives the first column of the first row, so the query should yield a single number.
    return Number(db.prepare(query).pluck().get());
  } finally {
    db.close();
  }
}

/** The program's own server goes back by 50,000 bills, and the counter goes on selling while they are sent again. */
export const refill: Row = (report) =>
  withInstallation("empty", async (folder) => {
    const [server, backup] = [join(folder, "server"), join(folder, "server-backup")];
    const inTerminal = (query: string) => numberIn(join(folder, "vorn/data/*/*.vrn"), query);
    const billsOnServer = () =>
      numberIn(join(server, "businesses/*.db"), "select count(*) from records where type = 'voucher'");
    // Adds what is queued to the batches not yet checked. The limit is 20 and not zero because new
    // sales keep adding to the queue while the loop is looking.
    const isSettled = () =>
      inTerminal("select count(*) from sync_queue") +
        inTerminal("select count(*) from sync_batch where not is_checked") <
      20;

    // The copy has to be made before the bills are generated, since it is the state the server
    // goes back to.
    cpSync(server, backup, { recursive: true });
    generateBusiness(folder, "half");
    const { vouchers } = sizes.half;
    await withWindow({ folder }, async (terminal) => {
      await terminal.start();
      // The terminal must hold all the bills itself, or it could not send them again later.
      await until(() => inTerminal("select count(*) from voucher") >= vouchers);
      // Either line in the output will do: stock was synced, or there was none to pull.
      await until(() => /Products Stock Synced|No stock logs to pull/.test(terminal.program.output));
      await terminal.stop();
    });
    // Both steps need the program to be stopped, and the old folder must be gone before the copy
    // can take its name. The terminal's own data stays as it is.
    rmSync(server, { recursive: true });
    renameSync(backup, server);

    await withWindow({ folder }, async (terminal) => {
      await terminal.start();
      const { page } = terminal;
      const sold = changedProducts(await dataOf(apiOf(page).getProductChanges(null))).slice(0, 10);
      const sales: number[] = [];
      const time = await elapsed(async () => {
        // The target grows with each sale: after 12 sales the server needs 12 bills more than were
        // generated. The queue must have drained as well, because the bills alone do not show that
        // everything was sent.
        while (billsOnServer() < vouchers + sales.length || !isSettled()) {
          sales.push(await timeSale(page, paidInvoice(sales.length, { id: 1, name: "Walk-in" }, sold)));
          await page.waitForTimeout(BETWEEN_SALES_MS);
        }
      });
      report({ name: "A server put back by 50,000 bills has them again", value: time / 1000, unit: "s" });
      report({ name: "A sale saved meanwhile, p95", value: percentile(sales, 95), goal: 200 });
      report({ name: "The slowest of them", value: Math.max(...sales) });
      await terminal.stop();
    });
  });

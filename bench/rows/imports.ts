/*
 * Imports large files of products, parties and old invoices through the import screens while sales
 * are saved at the same time. `run` takes one file through checking, Proceed and the final notice,
 * and returns how long the two stages took. During the second stage it keeps saving sales, whose
 * times gather in one list across all the runs and give the last figure. The files are made up as
 * text here, and the invoice file names parties from the party file, so the parties are imported
 * first.
 */
import type { ImportKind } from "#shared/imports/kinds.ts";
import { csvOf } from "#testing/imports.ts";
import { changedProducts } from "#ui/catalogue/products/productList.ts";
import { press } from "../../e2e/pages/controls.ts";
import { ImportPanel } from "../../e2e/pages/imports.ts";
import { apiOf, dataOf, openScreen } from "../../e2e/support/business.ts";
import { barcodeOf } from "../business/masters.ts";
import type { Row } from "../support/figures.ts";
import { paidInvoice, timeSale } from "../support/invoices.ts";
import { withProgram } from "../support/program.ts";
import { elapsed, percentile } from "../support/timing.ts";

/**
 * Taken off the checking time in `run`, so that the figure leaves out a fixed wait of this length.
 */
const PAUSE_MS = 2000;
const BETWEEN_SALES_MS = 250;

/**
 * One phone for each position, from 6100000000 for the first, so the party file and the invoice
 * file agree on who is who.
 */
const phoneOf = (at: number) => 6_100_000_000 + at;
const fileOf = (kind: ImportKind, count: number, row: (at: number) => string) =>
  csvOf(
    kind,
    Array.from({ length: count }, (_, at) => row(at)),
  );

/**
 * The count is part of each name and code, so the file of 5,000 and the file of 20,000 share no
 * product: New item 5000-0 is not New item 20000-0.
 */
const productFile = (count: number) =>
  fileOf("product", count, (at) => `New item ${count}-${at},N${count}-${at},80,100,18`);
const partyFile = fileOf("party", 20_000, (at) => `New party ${at},${phoneOf(at)},p${at}@example.com,Group ${at % 9},`);
const voucherFile = fileOf("voucher", 20_000, (at) => {
  const number = Math.floor(at / 4);
  const party = `New party ${number},${phoneOf(number)}`;
  return `2025-06-${10 + (number % 20)},OLD/${number},${party},${barcodeOf(at % 5000)},Item,2,100,18,5,${number % 2 ? "yes" : ""}`;
});

/** The whole program with its embedded server, while the counter goes on selling. */
export const imports: Row = (report) =>
  withProgram(async (terminal) => {
    const { page } = terminal;
    const panel = new ImportPanel(terminal);
    const sold = changedProducts(await dataOf(apiOf(page).getProductChanges(null))).slice(0, 10);
    // Its length also numbers the next sale, so the numbers go on from one run to the next.
    const sales: number[] = [];

    async function run(path: string, label: string, file: string) {
      await openScreen(page, path);
      // Ends when the results heading shows up in the page's text, so the whole file has been read
      // by then.
      const checked = await elapsed(async () => {
        await panel.check(file);
        await page.waitForFunction(() => document.body.textContent?.includes("Validation Results"));
      });
      const notice = panel.notice(`${label} import success`);
      await panel.proceed();
      const imported = await elapsed(async () => {
        // The notice is looked for only between sales, so the time can run over by about one sale
        // and one pause.
        while (!(await notice.isVisible())) {
          sales.push(await timeSale(page, paidInvoice(sales.length, { id: 1, name: "Walk-in" }, sold)));
          await page.waitForTimeout(BETWEEN_SALES_MS);
        }
      });
      // The notice can appear and still tell of failed rows. Such a run would look fast for work
      // it did not do, so it stops the bench.
      if ((await notice.innerText()).includes("failed")) throw new Error(await notice.innerText());
      // Both product runs wait for a notice with the same label. Left standing, the first one
      // would end the second run's loop at once.
      await press(page, "Dismiss notice");
      // Checking is in milliseconds and importing in seconds, as the reports below state their
      // units.
      return { checked: checked - PAUSE_MS, imported: imported / 1000 };
    }

    const quarter = await run("/catalog/products/import", "Product", productFile(5000));
    const products = await run("/catalog/products/import", "Product", productFile(20_000));
    report({ name: "Read and check 20,000 products", value: products.checked, goal: 1000 });
    report({ name: "Import them, from Proceed to the notice", value: products.imported, unit: "s", goal: 20 });
    // Four times the rows should take four times as long, so 5 s against 20 s gives 1. The goal
    // allows 30 percent above that.
    report({
      name: "A product of 20,000 against one of 5,000",
      value: products.imported / quarter.imported / 4,
      unit: "times",
      goal: 1.3,
    });
    const parties = await run("/parties/customer/import", "Party", partyFile);
    report({ name: "Read and check 20,000 parties", value: parties.checked, goal: 1000 });
    report({ name: "Import them, from Proceed to the notice", value: parties.imported, unit: "s", goal: 20 });
    const vouchers = await run("/voucher/sales_invoice/import", "Voucher", voucherFile);
    report({
      name: "Import 5,000 four-line invoices, half of them paid",
      value: vouchers.imported,
      unit: "s",
      goal: 30,
    });
    report({ name: "A sale saved meanwhile, p95", value: percentile(sales, 95), goal: 200 });
  });

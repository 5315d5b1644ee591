/*
 * Times the sales counter as a cashier meets it, in the program's own window. One row restarts the
 * program before each measurement, to catch the cost of a first opening. The other keeps a single
 * page open and makes several sales in a row, so each sale has to leave the counter settled and
 * without lines for the next.
 */
import { createPath } from "#ui/vouchers/families.ts";
import { CounterPage } from "../../e2e/pages/counter.ts";
import { barcodeOf } from "../business/masters.ts";
import type { Row } from "../support/figures.ts";
import { settledAt, timeAfterInput, timeKeys, timeOpening, timeUntilShown } from "../support/probe.ts";
import { FILLED_DASHBOARD, openFresh, withProgram } from "../support/program.ts";
import { percentile, samples } from "../support/timing.ts";

const SALES = 6;
const LINES = 10;
const COUNTER = "/voucher/sales_invoice/pos";
const RECEIPT = "#thermal-preview-visual-root";

/** As long as someone looks at the dashboard and reaches for the mouse. */
const GLANCE_MS = 2000;

/** The first opening after a start of the program. */
export const opening: Row = (report) =>
  withProgram(async (terminal) => {
    const { page } = terminal;
    async function timeFirst(open: () => Promise<number>, pause: number): Promise<number> {
      // Each sample needs its own restart, as a second opening in the same run would no longer be
      // a first one. The median of three evens out a stray slow start.
      const times = await samples(3, async () => {
        await terminal.restart();
        // The pause counts from a filled dashboard, so even a pause of 0 does not measure the
        // start itself.
        await settledAt(page, FILLED_DASHBOARD);
        await page.waitForTimeout(pause);
        return open();
      });
      return percentile(times, 50);
    }
    const openings = {
      "Open the invoice form, until all its lists are in": () =>
        timeOpening(page, createPath("sales_invoice"), "main table"),
      "Open the counter, until it takes a scan": () =>
        timeOpening(page, COUNTER, "main input[aria-busy=false]", "shownAt"),
    };
    for (const [name, open] of Object.entries(openings)) {
      report({ name, value: await timeFirst(open, GLANCE_MS), goal: 500 });
      report({ name: "The same, at once after the start", value: await timeFirst(open, 0), goal: 500 });
    }
  });

export const counter: Row = (report) =>
  withProgram(async ({ page }) => {
    const counter = new CounterPage(page);
    await openFresh(page, COUNTER, "main table");

    const scans: number[] = [];
    const saves: number[] = [];
    const rests: number[] = [];
    for (let sale = 0; sale < SALES; sale++) {
      for (let line = 0; line < LINES; line++) {
        // Every scan takes another product, 331 apart, so no scan can just raise the quantity of
        // an earlier line. The last one, 59 x 331 = 19,529, needs a business with at least 19,530
        // products.
        const code = barcodeOf((sale * LINES + line) * 331);
        const keys = await timeKeys(page, () => counter.scan(code));
        // Only the last key counts, because the code is complete only then.
        scans.push(Number(keys.at(-1)));
        // Stops the row when a scan has no effect, as its time would say nothing about adding a
        // line.
        if ((await counter.lines.count()) !== line + 1) throw new Error(`The scan of ${code} added no line`);
      }
      await counter.press("F5");
      // Lets the effect of F5 finish, so that it is not counted in the save.
      await settledAt(page, "main");
      saves.push(await timeUntilShown(page, RECEIPT, () => counter.press("Control+s")));
      // Sends no input at all: it times what is still going on once the receipt is shown.
      rests.push(await timeAfterInput(page, RECEIPT, async () => {}));
      await counter.press("Escape");
      // The next sale's line count starts from zero, so the counter must have come to rest first.
      await settledAt(page, "main");
    }
    report({ name: "Scan to line, from the scan's last digit, p95", value: percentile(scans, 95), goal: 50 });
    report({ name: "Save a sale and show its receipt, median", value: percentile(saves, 50), goal: 150 });
    report({ name: "Until the new stock and the next number are in too", value: percentile(rests, 50) });
  });

import { CounterPage } from "../../e2e/pages/counter.ts";
import { barcodeOf } from "../business/masters.ts";
import type { Row } from "../support/figures.ts";
import { settledAt, timeAfterInput, timeKeys } from "../support/probe.ts";
import { openFresh, withProgram } from "../support/program.ts";
import { percentile } from "../support/timing.ts";

const SALES = 6;
const LINES = 10;

export const counter: Row = (report) =>
  withProgram(async ({ page }) => {
    const counter = new CounterPage(page);
    report({ name: "Open the counter", value: await openFresh(page, "/voucher/sales_invoice/pos", "main table") });

    const scans: number[] = [];
    const saves: number[] = [];
    for (let sale = 0; sale < SALES; sale++) {
      for (let line = 0; line < LINES; line++) {
        const code = barcodeOf((sale * LINES + line) * 331);
        const keys = await timeKeys(page, () => counter.scan(code));
        scans.push(Number(keys.at(-1)));
        if ((await counter.lines.count()) !== line + 1) throw new Error(`The scan of ${code} added no line`);
      }
      await counter.press("F5");
      saves.push(await timeAfterInput(page, "#thermal-preview-visual-root", () => counter.press("Control+s")));
      await counter.press("Escape");
      await settledAt(page, "main");
    }
    report({ name: "Scan to line, from the scan's last digit, p95", value: percentile(scans, 95), goal: 50 });
    report({ name: "Save a sale and show its receipt, median", value: percentile(saves, 50) });
  });

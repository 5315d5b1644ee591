/*
 * Opens every directory and every voucher list of the program and times each one, the voucher
 * lists a second time for All Time. When all of them have been visited it measures the memory in
 * use, so the figure includes what the lists left behind. Last comes the older voucher view, where
 * a layout is chosen on one sale, the opening is timed on another, and its side list is searched.
 */
import { execFileSync } from "node:child_process";
import type { Page } from "@playwright/test";
import { voucherTypes } from "#shared/documents/voucherTypes.ts";
import { type ListType, layoutViewPath, listPath } from "#ui/vouchers/families.ts";
import { choose } from "../../e2e/pages/controls.ts";
import { apiOf, dataOf } from "../../e2e/support/business.ts";
import type { Terminal } from "../../e2e/support/terminal.ts";
import type { Row } from "../support/figures.ts";
import { timeAfterInput, timeOpening } from "../support/probe.ts";
import { FILLED_LIST, openFresh, withProgram } from "../support/program.ts";

/**
 * These lists are timed once each, as no period is chosen on them.
 */
const directories = ["/catalog/products", "/parties/allparties", "/parties/customer", "/parties/supplier"];
const voucherLists: ListType[] = ["all_sales", "all_purchase", ...voucherTypes];
/**
 * Built from the shared voucher types, so a type added there is timed here as well. The two
 * payment lists are not among those types and are named by hand.
 */
const periodLists = [...voucherLists.map(listPath), "/voucher/payment_in", "/voucher/payment_out"];

/**
 * Works on the list that is already open, so it must follow the opening of that list.
 */
const showPeriod = (page: Page, period: string) =>
  timeAfterInput(page, FILLED_LIST, () => choose(page.getByRole("main"), "Period", period));

async function memoryInUse({ page, program }: Terminal) {
  // `rss=` with nothing after it prints the number without a heading, and `Number` ignores the
  // blanks around it. `ps` counts in kilobytes, so 204800 becomes 200 MB below.
  const kilobytes = execFileSync("ps", ["-o", "rss=", "-p", String(program.pid)], { encoding: "utf8" });
  const session = await page.context().newCDPSession(page);
  // Collects first, so that objects no longer in use are not counted as heap. The size then comes
  // in bytes, hence the division by 2 to the power of 20.
  await session.send("HeapProfiler.collectGarbage");
  const { usedSize } = await session.send("Runtime.getHeapUsage");
  return { backend: Number(kilobytes) / 2 ** 10, page: usedSize / 2 ** 20 };
}

/** The older view in a layout of markup, and searches in its side list, of which one must read every voucher. */
async function layoutView(page: Page, report: Parameters<Row>[0]) {
  // Two sales are enough: the first to choose the layout on, the second to time, so that the timed
  // voucher has not been opened before.
  const request = { types: ["sales_invoice" as const], page: { offset: 0, limit: 2 } };
  const [first, second] = (await dataOf(apiOf(page).getSalesOrder(request))).data;
  if (!first || !second) throw new Error("The business has no sales");
  // The layout is chosen in the view itself.
  await timeOpening(page, layoutViewPath("all_sales", first.id), "main canvas");
  await choose(page.getByRole("main"), "Layout", "Theme1");
  // Waits for an article where the opening above waited for a canvas, so it ends only when the
  // chosen layout of markup is shown.
  const value = await openFresh(page, layoutViewPath("all_sales", second.id), "main article");
  report({ name: "Open a voucher in an older layout", value, goal: 500 });

  const field = page.getByRole("searchbox", { name: "Search by Name" });
  // Each search has its own sign of being done: a link in the side list, or a side list with no
  // link left in it.
  const searches = [
    ["a party", String(first.party?.name), "main nav a"],
    ["no match", "nobody at all", "main nav:not(:has(a))"],
  ] as const;
  for (const [name, text, selector] of searches) {
    // Emptied before the clock starts, so the figure covers typing the new text and not removing
    // the old one.
    await field.clear();
    const time = await timeAfterInput(page, selector, () => field.pressSequentially(text));
    report({ name: `Search its side list, ${name}`, value: time, goal: 300 });
  }
}

/** Each list is timed on its first opening, with its code and its rows still to load. */
export const lists: Row = (report) =>
  withProgram(async (terminal) => {
    const { page } = terminal;
    for (const path of directories) {
      report({ name: `Open ${path}`, value: await openFresh(page, path, FILLED_LIST), goal: 1000 });
    }
    for (const path of periodLists) {
      report({ name: `Open ${path}, this month`, value: await openFresh(page, path, FILLED_LIST), goal: 500 });
      report({ name: `Open ${path}, All Time`, value: await showPeriod(page, "All Time"), goal: 1000 });
    }
    // Taken before the older view is opened, so that view does not count towards the memory of the
    // lists.
    const memory = await memoryInUse(terminal);
    report({
      name: "Memory of the back end with its server, afterwards",
      value: memory.backend,
      unit: "MB",
      goal: 300,
    });
    report({ name: "The page's heap, afterwards", value: memory.page, unit: "MB", goal: 300 });
    await layoutView(page, report);
  });

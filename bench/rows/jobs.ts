/*
 * Times the lists of a service business in the order a user might open them: sales, service
 * invoices, jobs and expenses. `open` loads a page afresh, and `showAll` then widens the period on
 * whatever page is open, so each `showAll` has to follow the `open` of its own list.
 */
import { choose } from "../../e2e/pages/controls.ts";
import type { Row } from "../support/figures.ts";
import { timeAfterInput } from "../support/probe.ts";
import { FILLED_LIST, openFresh, withProgram } from "../support/program.ts";

/** On the large business with 20,000 invoiced jobs and 20,000 expenses more. */
export const jobs: Row = (report) =>
  withProgram(async ({ page }) => {
    const open = async (path: string, name: string, goal: number) =>
      report({ name, value: await openFresh(page, path, FILLED_LIST), goal });
    // The choice is made inside the main area, and the time runs until `filled` matches. The
    // default suits a list whose rows can be told by the usual selector.
    async function showAll(select: string, name: string, filled = FILLED_LIST) {
      const value = await timeAfterInput(page, filled, () => choose(page.getByRole("main"), select, "All Time"));
      report({ name, value, goal: 1000 });
    }

    await open("/voucher/sales_invoice", "Open the sales list, this month", 500);
    await showAll("Period", "The sales list, All Time");
    await open("/serviceManagement/serviceinvoice", "Open the list of service invoices", 1000);
    await open("/serviceManagement/servicejob", "Open the list of jobs", 1000);
    // Acts on the list of jobs that the step before left open, and takes its first row.
    const openJob = () => page.locator(FILLED_LIST).first().click();
    report({ name: "Open a job", value: await timeAfterInput(page, "[role=dialog] section", openJob), goal: 300 });
    await open("/expenses", "Open the expenses, this month", 500);
    // The selector matches rows only once the main area carries the All Time label, so this
    // month's rows, still on screen, do not end the measure early.
    await showAll("Expense date range", "The expenses, All Time", `main:has([aria-label="All Time"]) tbody tr`);
  }, "workshop");

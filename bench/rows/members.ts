/*
 * Times a club's lists of members, memberships and bills, the details behind a row, a payment on
 * an unpaid bill, and four reports. The steps share one page and build on each other: the payment
 * needs the bill's sheet open at its payments, and the last measure needs the report that the loop
 * opened last. Each dialog is closed before the next page is opened.
 */
import { choose } from "../../e2e/pages/controls.ts";
import { ClubLists } from "../../e2e/pages/members.ts";
import { VoucherView } from "../../e2e/pages/vouchers.ts";
import type { Row } from "../support/figures.ts";
import { settledAt, timeAfterInput, timeUntilShown } from "../support/probe.ts";
import { FILLED_LIST, openFresh, withProgram } from "../support/program.ts";

const DETAIL = "[role=dialog] [role=tabpanel] section";
/**
 * Any table row inside a dialog matches, so it stands for a payment only while the bill's payments
 * are what the dialog shows.
 */
const PAYMENT_ROW = "[role=dialog] tbody tr";

export const members: Row = (report) =>
  withProgram(async ({ page }) => {
    const [lists, view] = [new ClubLists(page), new VoucherView(page)];
    const open = async (path: string, goal: number) =>
      report({ name: `Open ${path}`, value: await openFresh(page, path, FILLED_LIST), goal });

    for (const [list, path] of [
      ["Members", "/member/index"],
      ["Memberships", "/subscription/index"],
    ] as const) {
      await open(path, 1000);
      const value = await timeAfterInput(page, DETAIL, () => lists.rows(list).first().click());
      report({ name: `Open the details of one of the ${list.toLowerCase()}`, value, goal: 300 });
      await lists.close();
    }

    await open("/subscription/invoices", 1000);
    // An unpaid bill has no payment listed yet, which the measure below depends on.
    await lists.rows("Invoices", "Unpaid").first().click();
    await view.sheet.waitFor();
    await view.button("Payments").click();
    await lists.press("Add Payment");
    await view.payments.getByRole("textbox", { name: "Amount" }).fill("100");
    // Lets the loading set off by the form finish, so that it does not slow down the payment being
    // timed.
    await settledAt(page, "main");
    // With a row already there the wait below would end at once and report a time for nothing.
    if ((await page.locator(PAYMENT_ROW).count()) > 0) throw new Error("The bill shows a payment already");
    // `fill` left the focus in the Amount field, so Enter goes to the payment's form.
    const paying = await timeUntilShown(page, PAYMENT_ROW, () => page.keyboard.press("Enter"));
    report({ name: "A payment on a membership's bill, until it is listed", value: paying, goal: 300 });
    // The input does nothing, so the clock starts after the payment is listed. The figure is what
    // still loads from then on, and is not part of the one above.
    report({ name: "Until nothing loads any more", value: await timeAfterInput(page, PAYMENT_ROW, async () => {}) });
    await lists.close();

    for (const key of ["packageSummary", "planSummary", "billsReport", "activeMembersSummary"])
      await open(`/reports/${key}`, 1000);
    // Works on `activeMembersSummary`, the last key of the loop, which is still open. Another
    // order of the keys would time another report.
    const allTime = await timeAfterInput(page, FILLED_LIST, () => choose(page, "Period", "All Time"));
    report({ name: "The active members of All Time", value: allTime, goal: 1000 });
  }, "club");

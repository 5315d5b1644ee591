import { ClubLists } from "../../e2e/pages/members.ts";
import { choose } from "../../e2e/pages/parties.ts";
import { VoucherView } from "../../e2e/pages/vouchers.ts";
import type { Row } from "../support/figures.ts";
import { settledAt, timeAfterInput } from "../support/probe.ts";
import { FILLED_LIST, openFresh, withProgram } from "../support/program.ts";

const DETAIL = "[role=dialog] [role=tabpanel] section";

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

    await open("/subscription/invoices", 2000);
    await lists.rows("Invoices", "Unpaid").first().click();
    await view.sheet.waitFor();
    await view.button("Payments").click();
    await lists.press("Add Payment");
    await view.payments.getByRole("textbox", { name: "Amount" }).fill("100");
    await settledAt(page, "main");
    const paying = await timeAfterInput(page, "[role=dialog] tbody tr", () => page.keyboard.press("Enter"));
    report({ name: "A payment on a membership's bill", value: paying, goal: 300 });
    await lists.close();

    for (const key of ["packageSummary", "planSummary", "billsReport", "activeMembersSummary"])
      await open(`/reports/${key}`, 1000);
    const allTime = await timeAfterInput(page, FILLED_LIST, () => choose(page, page, "Period", "All Time"));
    report({ name: "The active members of All Time", value: allTime, goal: 1000 });
  }, "club");

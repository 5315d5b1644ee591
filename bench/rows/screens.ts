import { WALK_IN_PARTY_ID } from "#shared/records/parties.ts";
import type { Row } from "../support/figures.ts";
import { openFresh, REPORT_LINK, withProgram } from "../support/program.ts";

const otherScreens = [
  "/voucher/sales_overview",
  "/voucher/purchase_overview",
  "/catalog/overview",
  "/parties/overView",
  // The party with the longest history.
  `/parties/allparties/view/${WALK_IN_PARTY_ID}`,
];

/** What the user waits for a report or an overview as it first opens. The goals are those of the operations behind it. */
export const screens: Row = (report) =>
  withProgram(async ({ page }) => {
    await openFresh(page, "/reports", `main ${REPORT_LINK}`);
    const links = page.locator(`main ${REPORT_LINK}`);
    const reportPaths = await links.evaluateAll((all: HTMLAnchorElement[]) => all.map(({ hash }) => hash.slice(1)));
    for (const path of [...reportPaths, ...otherScreens]) {
      report({ name: `Open ${path}`, value: await openFresh(page, path, `main:not(:has(${REPORT_LINK}))`) });
    }
  });

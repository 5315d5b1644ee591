/*
 * Opens the reports as a user would and compares what the screen shows with what the export saves.
 * The first test walks through all linked reports on sample data and then checks the GSTR-1 return
 * in detail; the others use a nearly empty business, where expenses or a staff member's rights are
 * all that matter. Checks for absent things come after a sign that the page has finished loading,
 * since they would otherwise pass too early.
 */
import { join } from "node:path";
import { sumMoney } from "#shared/values/money.ts";
import { storeExpenses } from "#testing/expenses.ts";
import { choose, chooseFromMenu } from "./pages/controls.ts";
import { ReportPage } from "./pages/reports.ts";
import { AccountMenu } from "./pages/signIn.ts";
import { dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { changeAccounts } from "./support/localServer.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

const GSTIN = "33CCCCC0000C1Z5";

test.describe("on the sample data", () => {
  test.use({ sampleData: true, settings: { gstin: GSTIN } });

  test("every report of the books shows rows and saves them, and GSTR-1 saves its return", async ({ page, api }) => {
    const report = new ReportPage(page);
    await openScreen(page, "/reports");
    // The locator is evaluated anew at each use, so it still works after the loop has left this
    // page and returned. The names are read once, before the first report opens.
    const links = page.getByRole("region", { name: /^(Favourite|GST|Transactions|Item|Party)$/ }).getByRole("link");
    await expect(links).toHaveCount(20);

    const saveAsExcel = () => chooseFromMenu(page, "Export", "Export as Excel");
    for (const name of await links.allInnerTexts()) {
      await test.step(name, async () => {
        await openScreen(page, "/reports");
        await links.getByText(name, { exact: true }).click();
        await expect(report.exportButton).toBeVisible();
        const period = page.getByRole("combobox", { name: "Period" });
        // This report must already stand at "All Time", so it is checked and not set.
        if (name === "Party Wise Outstanding") await expect(period).toHaveValue("All Time");
        else if (await period.isVisible()) await choose(page, "Period", "All Time");
        if (name === "Stock Detail Report") {
          // The report stays empty until a product is chosen. Taking the name from a purchase line
          // ensures that this product has stock movements to show.
          const [line] = await dataOf(api.getGSTPurchaseReport({}));
          await report.choose("Select Product", line?.product_name ?? "");
        }
        if (name === "Party Statement (Ledger)") {
          const [bill] = await dataOf(api.getSalesSummary({}));
          await report.choose("Select Party", bill?.partyName ?? "");
        }
        await expect(report.rows.first()).toBeVisible();
        // GSTR-1 offers its formats in a menu, so it needs its own way to start the download.
        const file = await report.download(name === "GSTR-1 (Sales)" ? saveAsExcel : undefined);
        expect(file.name).toMatch(/\.csv$/);
        // Catches missing values that were turned into text on their way into the file.
        expect(file.text).not.toMatch(/undefined|NaN|null/);
      });
    }

    await openScreen(page, "/reports/gstSales");
    await choose(page, "Period", "All Time");
    await report.openTab("GSTR-1 (Sales)");
    await expect(page.getByRole("combobox", { name: "Period" })).toHaveValue("All Time");
    expect((await report.download(saveAsExcel)).text).toContain("TAXABLE VALUE");
    const saveAsJson = () => chooseFromMenu(page, "Export", "Export as JSON");
    await chooseFromMenu(page, "View Options", "GST Portal View");
    for (const section of ["B2B", "B2CL", "B2CS", "CDNR", "CDNUR", "EXEMP", "HSN"]) {
      await report.openTab(section);
      // The table must have finished loading first, as no alert is present while it is still busy.
      await expect(page.getByRole("table", { name: section })).toHaveAttribute("aria-busy", "false");
      await expect(page.getByRole("tabpanel").getByRole("alert")).toHaveCount(0);
    }
    // HSN was the last section opened in the loop, and the file has to name that view and the
    // chosen period.
    expect((await report.download(saveAsExcel)).text).toMatch(/^FILTERS:,View: HSN,Period: all-time,/);
    // A return needs a definite period, so "All Time" is turned down with a message before any
    // file is made.
    await saveAsJson();
    await expect(page.getByText("Choose the period of the return")).toBeVisible();

    await choose(page, "Period", "Last Month");
    const { name, text } = await report.download(() => report.exportJsonDespite("These are sample bills"));
    expect(name).toMatch(/^GSTR-1_sales_report_JSON_.+\.json$/);
    const file = JSON.parse(text);
    expect(file).toMatchObject({ gstin: GSTIN, fp: expect.stringMatching(/^\d{6}$/) });
    // The file's HSN lines, for business and other customers together, must add up to the total on
    // the screen. The Indian format groups digits as in 1,23,456; if it leaves out trailing zeros,
    // the shorter text is still found within the figure.
    const filed = sumMoney([...file.hsn.hsn_b2b, ...file.hsn.hsn_b2c].map(({ txval }) => txval));
    await expect(report.figure("Total Taxable Value:")).toContainText(filed.toLocaleString("en-IN"));
  });
});

test("expenses join the day book and the profit, and a failed read of them holds the export", async ({
  page,
  server,
  business,
}) => {
  // The amount is in paise: 250 times 1010 is 252,500 paise, the ₹ 2,525.00 expected in both
  // reports.
  const tea = { purpose: "Tea", paise: 1010, spent_at: new Date().toISOString() };
  storeExpenses(join(server.dataDir, "server"), business.tenantId, Array(250).fill(tea));
  const report = new ReportPage(page);
  const includeExpenses = page.getByRole("button", { name: "Include expenses" });

  await openScreen(page, "/reports/dayBook");
  await expect(page.getByText("No DayBook Report found.")).toBeVisible();
  await choose(page, "Period", "Custom");
  await expect(page.getByText("Select dates")).toBeVisible();
  await expect(report.exportButton).toBeDisabled();
  await choose(page, "Period", "All Time");
  await includeExpenses.click();
  await expect(report.figure("Net Amount")).toContainText("-₹ 2,525.00");
  // The 250 expenses take one line each, and two further lines complete the file.
  expect((await report.download()).text.split("\n")).toHaveLength(252);
  await page.getByRole("button", { name: "Reset" }).click();
  await expect(page.getByRole("combobox", { name: "Period" })).toHaveValue("This Week");
  // Reset returns the period to "This Week" but leaves the choice to include expenses as it was.
  await expect(includeExpenses).toHaveAttribute("aria-pressed", "true");

  await report.openTab("Profit And Loss Report");
  await choose(page, "Period", "All Time");
  // Requests for expenses fail from here on, so it has to be set up before the button asks for
  // them. A profit without them would be wrong, which is why the export is held back.
  await page.route("**/expenses?*", (route) => route.abort());
  await includeExpenses.click();
  await expect(page.getByText("Unable to load expenses for this report.")).toBeVisible();
  await expect(report.exportButton).toBeDisabled();
  // The requests must get through again before Retry is pressed.
  await page.unrouteAll();
  await page.getByRole("button", { name: "Retry" }).click();
  await expect(report.figure("Total Net Profit / Loss:")).toContainText("-₹ 2,525.00");
  // The file writes 2525.00 without the grouping comma of the screen, and the minus sign stands
  // after the currency sign.
  expect((await report.download()).text).toMatch(/\nExpenses\(-\),₹ 2525\.00\nNet Profit,₹ -2525\.00$/);
});

test("staff open reports only with the right to, and never see expenses", async ({
  openTerminal,
  server,
  business,
}) => {
  await addStaff(server, business, ["reports"]);
  const terminal = await openTerminal();
  const { page } = terminal;
  const menuGroup = page.getByRole("navigation").getByText("Reports", { exact: true });
  await enterBusiness(page, server, STAFF_PHONE);
  await expect(menuGroup).toBeVisible();
  await openScreen(page, "/reports/dayBook");
  await expect(page.getByText("No DayBook Report found.")).toBeVisible();
  await expect(page.getByRole("button", { name: "Include expenses" })).toBeDisabled();

  // Takes away every right of the staff directly in the accounts. The restart below makes the
  // terminal start with the new state.
  changeAccounts(server, (accounts) => accounts.run("UPDATE memberships SET permissions = '[]' WHERE role = 'staff'"));
  await terminal.restart();
  // Shows that the business has opened, so the missing menu group is not just a page still
  // loading.
  await expect(new AccountMenu(page).toggle).toBeVisible();
  await expect(menuGroup).toHaveCount(0);
  // Typing an address must not open a report either, and the one in capitals shows that the
  // spelling of the path makes no difference.
  for (const path of ["/reports", "/reports/profitAndLoss", "/REPORTS/gstr1sales"]) {
    await openScreen(page, path);
    await expect(page).toHaveURL(/dashboard/);
  }
});

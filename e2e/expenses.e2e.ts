/*
 * Drives the expenses screen in a browser and checks the rows, the summary figures, the edit
 * history and the reports that include expenses. The first test follows one expense from entry to
 * filters, among 120 older ones written straight into the server's data, and changes it behind an
 * open dialog to provoke a conflict. The second cuts off answers or requests on the network and
 * checks that a repeated save neither doubles an expense nor hides what was stored. Steps build on
 * one another, so the counts and sums depend on their order.
 */
import { join } from "node:path";
import type { ExpenseListAnswer } from "#shared/records/index.ts";
import { storeExpenses } from "#testing/expenses.ts";
import { button, choose, chooseFromMenu, press } from "./pages/controls.ts";
import { ReportPage } from "./pages/reports.ts";
import { expect, holdCalls, openScreen, test } from "./support/business.ts";
import { typeBlindly } from "./support/scanner.ts";

test("an expense is added, edited, read in its history and counted everywhere", async ({ page, server, business }) => {
  const { owner, tenantId } = business;
  // Each is 1000 paise, that is ₹ 10, so 120 of them make ₹ 1,200. Their date in 2020 keeps them
  // out of the period that is on show at first.
  const tea = { purpose: "Tea", paise: 1000, spent_at: "2020-01-06T04:00:00.000Z", payment_mode: "upi" };
  storeExpenses(join(server.dataDir, "server"), tenantId, Array(120).fill(tea));
  const report = new ReportPage(page);
  const form = page.getByRole("dialog", { name: /^(Add|Edit) expense$/ });
  const details = page.getByRole("dialog", { name: /^Expense details/ });
  const save = () => press(form, "Save expense");
  const chooseAction = (name: string) => chooseFromMenu(details, "More expense actions", name);

  await page.getByRole("navigation").getByText("Expenses").click();
  await expect(report.figure("Average expense")).toContainText("N/ANo expense");
  await press(page, "Add Expense");
  // The save is pressed while this tab is open, and the message about the missing purpose still
  // has to be visible.
  await form.getByRole("tab", { name: "Additional Information" }).click();
  await save();
  await expect(form.getByText("Enter purpose.")).toBeVisible();
  await form.getByLabel("Purpose").fill("Shop rent");
  await expect(form.getByLabel("Amount")).toHaveAccessibleDescription(/Enter a bill with GST as a purchase/);
  await form.getByLabel("Amount").fill("4500");
  await form.getByLabel("Time: Hour").click();
  // The Backspace removes the 0 of 1:20 and the 5 takes its place, which gives the 1:25 AM
  // expected in the row below.
  await typeBlindly(page, "1:20[Backspace]5 am");
  await form.getByLabel("Category").click();
  // A category made from inside the form has to be the chosen one afterwards, without being picked
  // again; the row shows it.
  await page.getByRole("option", { name: "Create Category" }).click();
  await page.getByLabel("Category Name").fill("Premises");
  await press(page, "Save");
  await choose(form, "Payee (optional)", "Others");
  await form.getByLabel("Payee name").fill("Ravi");
  await save();
  await expect(report.rows).toHaveText([/1:25 AM.*PremisesShop rentRaviCash₹ 4,500.00/]);

  await report.rows.click();
  await press(details, "Edit");
  await form.getByLabel("Amount").fill("5000.5");
  await choose(form, "Payee (optional)", "Meena Raman");
  await save();
  // The sum and the count are neighbouring texts without a space: ₹ 5,000.5 and then 1 expenses.
  await expect(report.figure("This Month")).toContainText("₹ 5,000.51 expenses");
  await page.getByLabel("Filter: Payee").fill("meena");
  await report.rows.filter({ hasText: "Meena Raman" }).click();
  await chooseAction("Edit History");
  await expect(page.getByRole("table", { name: "Edit History" }).locator("td div")).toHaveText([
    "Amount changed from 4500 to 5000.5 edited by Meena Raman",
    "Payee changed from Ravi to Meena Raman edited by Meena Raman",
  ]);
  await page.keyboard.press("Escape");

  // The dialog is opened before the call below changes the same expense, so it holds an outdated
  // version when it saves.
  await press(details, "Edit");
  const [rent] = (await owner.call<ExpenseListAnswer>("GET expenses")).data;
  // Sent with the version just read, so this change goes through and the amount becomes 6000.
  await owner.call(`PATCH expenses/${rent?.id}`, { ...rent, amount: 6000, expected_version: rent?.version });
  await form.getByLabel("Amount").fill("1");
  await save();
  await expect(form.getByRole("alert")).toContainText("Refresh the list");
  // The refused save must leave the typed amount in place.
  await expect(form.getByLabel("Amount")).toHaveValue("1");
  await press(form, "Cancel");
  await press(page, "Discard changes");

  await press(page, "Reset");
  await choose(page, "Expense date range", "All Time");
  // The rent of 6,000 and the teas of 1,200 make 7,200, followed by the count of 121.
  await expect(report.figure("All Time")).toContainText("₹ 7,200121 expenses");
  await expect(page.getByText("1 – 10 / 121")).toBeVisible();
  await page.getByLabel("Filter: Payee").fill("meena");
  await expect(report.figure("All Time")).toContainText("₹ 6,0001 expenses");
  await page.getByLabel("Filter: Payee").clear();
  await page.getByLabel("Filter: Payment mode").click();
  for (const name of ["Upi", "Cash"]) await page.getByRole("option", { name }).click();
  await expect(report.figure("All Time")).toContainText("₹ 1,200120 expenses");
  await page.keyboard.press("Escape");
  await report.rows.first().click();
  await chooseAction("Delete");
  await press(page, "Yes, Delete!");
  // One tea of ₹ 10 less: 1,200 becomes 1,190, and 120 becomes 119.
  await expect(report.figure("All Time")).toContainText("₹ 1,190119 expenses");

  // A Refresh that had to wait for the server reads the period that is on show by then.
  const answerProbes = await holdCalls(page, "is-server-reachable");
  await page.reload();
  await press(page, "Refresh expenses");
  await choose(page, "Expense date range", "All Time");
  // The 119 teas that are left and the rent.
  await expect(report.figure("All Time")).toContainText("120 expenses");
  answerProbes();
  await expect(button(page, "Refresh expenses")).toBeVisible();
  // Checked again after the held answer was let go: a refresh that read the period from before the
  // change would have replaced this figure.
  await expect(report.figure("All Time")).toContainText("120 expenses");

  // Both reports end at minus the rent alone. The teas of 2020 lie outside their period, or the
  // figure would be larger.
  for (const [path, figure] of Object.entries({ dayBook: "Net Amount", profitAndLoss: "Total Net Profit / Loss:" })) {
    await openScreen(page, `/reports/${path}`);
    await press(page, "Include expenses");
    await expect(report.figure(figure)).toContainText("-₹ 6,000.00");
  }
});

test("a save whose answer was lost enters nothing twice, and a correction is told what is stored", async ({ page }) => {
  const { rows } = new ReportPage(page);
  const form = page.getByRole("dialog", { name: "Add expense" });
  const save = () => press(form, "Save expense");
  const enter = async (purpose: string) => {
    await press(page, "Add Expense");
    await form.getByLabel("Purpose").fill(purpose);
    await form.getByLabel("Amount").fill("500");
    // The request is passed on to the server and its answer then dropped, so the expense is stored
    // while the page sees a network error. It happens once, and the next save gets through.
    await page.route("**/expenses", (route) => route.fetch().then(() => route.abort()), { times: 1 });
    await save();
    await expect(form.getByRole("alert")).toContainText("Network Error");
  };
  await page.getByRole("navigation").getByText("Expenses").click();
  await enter("Rent");
  // The same content saved again must lead to one row, not two.
  await save();
  await expect(rows).toHaveText([/Rent.*₹ 500.00/]);

  await enter("Tea");
  // The repeated save now differs from what was stored. It may neither count as the first one nor
  // add a second, so the form says so and locks its button.
  await form.getByLabel("Amount").fill("5000");
  await save();
  await expect(form.getByRole("alert")).toContainText("The first save went through");
  await expect(form.getByRole("button", { name: "Save expense" })).toBeDisabled();
  await press(form, "Cancel");
  await expect(rows).toHaveText([/Tea.*₹ 500.00/, /Rent.*₹ 500.00/]);

  await enter("Milk");
  // Giving up does not undo the save that reached the server, so the list must show the expense
  // all the same.
  await press(form, "Cancel");
  await press(page, "Discard changes");
  await expect(rows.first()).toContainText("Milk");

  const edit = page.getByRole("dialog", { name: "Edit expense" });
  await rows.first().click();
  await press(page.getByRole("dialog"), "Edit");
  await edit.getByLabel("Amount").fill("650");
  // The pattern ends in an id, so it catches the call for a single expense and not the one for the
  // list.
  await page.route(/expenses\/\d+$/, (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await press(edit, "Save expense");
  await expect(edit.getByRole("alert")).toContainText("Network Error");
  await expect(rows.first()).toContainText("₹ 650.00");
  // Repeating one's own correction is accepted, unlike the save in the first test, which came
  // after someone else's change.
  await press(edit, "Save expense");
  await expect(edit).toBeHidden();

  // A dialog that Back has closed still says that its save failed.
  await rows.first().click();
  await press(page.getByRole("dialog"), "Edit");
  await edit.getByLabel("Amount").fill("700");
  // Holds the request open until the dialog is gone. Resolved any earlier, the failure would
  // appear in the dialog and prove nothing about Back.
  const line = Promise.withResolvers<void>();
  await page.route(/expenses\/\d+$/, (route) => line.promise.then(() => route.abort()), { times: 1 });
  await press(edit, "Save expense");
  await page.goBack();
  await expect(edit).toBeHidden();
  line.resolve();
  await expect(page.getByRole("alert").filter({ hasText: "Network Error" })).toBeVisible();
});

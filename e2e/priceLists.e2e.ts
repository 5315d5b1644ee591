/*
 * Drives price lists through the browser and checks them by the totals they produce on bills. The
 * first test takes one list through failed reads, form errors, editing, deletion and a lost save
 * response, so its steps share one page and depend on running in order. The second keeps a counter
 * open while the owner's API calls add a list and change the settings. The last applies a list to
 * a package and its plans, and compares what the screen shows with the entries the API returns.
 */
import { addDays, today } from "#shared/time/dates.ts";
import { saveSettings } from "#testing/server.ts";
import { fill, press, rowsOf } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { expect, openScreen, test } from "./support/business.ts";
import { addCustomer, addGoods } from "./support/records.ts";
import { typeBlindly } from "./support/scanner.ts";

test("a price list lowers a bill's line until it is deleted", async ({ page, api }) => {
  await addCustomer(api, "Anil", "9000000001", { place_of_supply: 33 });
  await addGoods(page, [
    ["Rice", "R1", 200],
    ["Soap", "S1", 50],
  ]);
  const field = (name: string) => page.getByRole("textbox", { name });
  // A locator is looked up afresh at each use, so this one constant still works after the list is
  // edited, deleted and created again.
  const row = page.getByRole("table", { name: "Price Lists" }).getByRole("row", { name: /Pongal/ });

  // Makes and saves a real bill for one Rice and one Soap, 250.00 before any discount. It ends
  // back on the price list screen because the steps that follow click `row` or a button there.
  async function expectBillTotal(total: string) {
    const bill = new VoucherForm(page);
    await bill.open("sales_invoice");
    await bill.chooseParty("Anil");
    await bill.addLine({ item: "Rice" });
    await bill.addLine({ item: "Soap" });
    await expect(bill.total).toContainText(total);
    await bill.save();
    await openScreen(page, "/catalog/priceList");
  }

  await test.step("a read that has failed once is made again", async () => {
    // Only the first request is aborted. The error and then the empty-list message can both appear
    // only if the page asks again without being told to.
    await page.route("**/price-lists", (route) => route.abort(), { times: 1 });
    await openScreen(page, "/catalog/priceList");
    await expect(page.getByText("Error while fetching price list. Please try again later.")).toBeVisible();
    await expect(page.getByText("No Price List found. Please create a new Price List.")).toBeVisible();
  });

  await test.step("a list needs its goods and its rate, and dates in order", async () => {
    await press(page, "Create Price List");
    await expect(page.getByRole("heading", { name: "Create Price List" })).toBeVisible();
    await field("Name").fill("Pongal");
    await field("Code").fill("PG");
    await field("Discount Rate").fill("10");
    // Enter submits the form while no goods are chosen, which brings up the error tied to the
    // search box.
    await page.keyboard.press("Enter");
    await expect(page.getByRole("searchbox")).toHaveAccessibleDescription("Add at least one item");
    // Emptying the rate sets up the missing-rate error below, and leaves the field blank for the
    // keys typed into it later.
    await field("Discount Rate").clear();
    await page.getByRole("searchbox").focus();
    // The same item is entered twice, and Rice must still be ticked; a plain toggle would have
    // unticked it the second time.
    await typeBlindly(page, "rice[Enter]rice[Enter]");
    await expect(page.getByRole("checkbox", { name: "Rice" })).toBeChecked();
    await page.getByRole("switch", { name: "Enable Time-based Discount" }).check();
    // Starting in two days and ending tomorrow puts the dates in the wrong order. Moving only the
    // start to today later makes the range valid and has it cover the bill made in this step.
    await field("Start Date").fill(addDays(today(), 2));
    await field("End Date").fill(addDays(today(), 1));
    await press(page, "Save");
    await expect(page.getByText("Discount rate is required")).toBeVisible();
    await expect(page.getByText("End date cannot be before the start date")).toBeVisible();
    await field("Start Date").fill(today());
    await field("Discount Rate").pressSequentially("100");
    await press(page, "Save");
    await expect(page.getByText("The rate must be less than 100%")).toBeVisible();
    await field("Discount Rate").fill("10");
    await press(page, "Save");
    await expect(row).toContainText("10%");
    // Only Rice is on the list: 200 less 10% is 180, plus 50 for Soap gives 230.
    await expectBillTotal("230.00");
  });

  await test.step("an edit holds from the next bill", async () => {
    await row.click();
    await expect(page.getByRole("table", { name: "Applied Products" })).toContainText("RiceR1");
    await press(page, "Edit");
    await expect(page.getByRole("checkbox", { name: "Rice" })).toBeChecked();
    await page.getByRole("checkbox", { name: "Soap" }).check();
    await field("Discount Rate").fill("20");
    await page.keyboard.press("Enter");
    await expect(row).toContainText("20%");
    // Both goods now get 20% off: 160 for Rice plus 40 for Soap gives 200.
    await expectBillTotal("200.00");
  });

  await row.click();
  await press(page, "Delete");
  await press(page, "Yes, Delete!");
  await expect(page.getByText("No Price List found. Please create a new Price List.")).toBeVisible();
  await expectBillTotal("250.00");

  await test.step("a list that is corrected after a lost answer is not entered twice", async () => {
    await press(page, "Create Price List");
    await fill(page, { Name: "Pongal", Code: "PG", "Discount Rate": "10" });
    await page.getByRole("checkbox", { name: "Rice" }).check();
    // `route.fetch()` lets the request reach the server before the browser's copy is aborted, so
    // the list is stored while the page sees only a network error.
    await page.route("**/products/price-list", (route) => route.fetch().then(() => route.abort()), { times: 1 });
    await press(page, "Save");
    await expect(page.getByText("Network Error")).toBeVisible();
    await fill(page, { "Discount Rate": "20" });
    await press(page, "Save");
    await expect(page.getByText("The first save went through")).toBeVisible();
    // The rate stays at 10%, from the save that reached the server, although the second attempt
    // sent 20%.
    await expect(row).toContainText("10%");
  });
});

test("a counter that stays open sells by the price lists and settings of another desk", async ({ page, business }) => {
  const [rice] = await addGoods(page, [["Rice", "R1", 200]]);
  const counter = new CounterPage(page);
  // The clock goes in before the counter opens, so timers the page sets are under the test's
  // control.
  await page.clock.install();
  await counter.open();
  // That clock also gives the keys their times, so a scan would not be told from typing.
  await counter.search.fill("R1");
  await counter.press("Enter");
  await expect(counter.figure("TOTAL")).toContainText("200.00");

  const items = [{ product_id: rice?.id }];
  const offer = { name: "Pongal", code: "PG", type: "product", discount_rate: 10, is_time_based: 0, items };
  await business.owner.call("POST products/price-list", offer);
  await saveSettings(business, { business_name: "Kaveri and Sons", language: "hi" });
  // Jumps five minutes ahead without waiting. The line already on the bill must then be repriced,
  // 200 less 10% giving 180, with no reload or new entry.
  await page.clock.fastForward("05:00");
  await expect(counter.figure("TOTAL")).toContainText("180.00");
  await counter.press("F5", "Control+s");
  await expect(counter.printDialog).toContainText("Kaveri and Sons");

  // A new language would have drawn the counter anew.
  await counter.press("Escape");
  await counter.leave();
  // The Hindi label is looked for only after leaving the counter, since the language was changed
  // while a bill was open.
  await expect(page.getByRole("navigation").getByText("रिपोर्ट", { exact: true })).toBeVisible();
});

test.describe("in a club", () => {
  test.use({ flavor: "vestramolin", sampleData: true });

  test("a price list applies to a package and the plans ticked under it", async ({ page, business }) => {
    const box = (name: string) => page.getByRole("checkbox", { name, exact: true });
    const row = rowsOf(page, "Price Lists").filter({ hasText: "Students" });
    // Reads the stored entries anew at each call. Unlike the locator assertions it does not retry,
    // so the screen has to show that a save is finished before it is called.
    const entries = async () => (await business.owner.call("GET products/price-list-items")).data;

    await openScreen(page, "/catalog/priceList/create");
    await page.getByRole("radiogroup", { name: "Type" }).getByText("Package").click();
    await fill(page, { Name: "Students", Code: "STU", "Discount Rate": "15" });
    await box("Monthly").check();
    await box("Annual").check();
    // The package was never clicked; ticking its plans is enough to tick it.
    await expect(box("Gym Membership")).toBeChecked();
    await page.getByRole("button", { name: "Save" }).click();
    await row.click();
    await expect(rowsOf(page, "Applied Products")).toHaveText([/Gym Membership/]);
    // An array pattern must match in length too, so this demands exactly one entry, holding both
    // plans, rather than one entry per plan.
    expect(await entries()).toMatchObject([{ plan_id: { length: 2 }, price_list: { type: "package" } }]);

    await page.getByRole("button", { name: "Edit" }).click();
    await expect(box("Annual")).toBeChecked();
    await expect(box("Quarterly")).not.toBeChecked();
    // Unticking the package drops the plans ticked under it, and ticking it again does not bring
    // them back, so the saved entry ends with an empty `plan_id`.
    await box("Gym Membership").uncheck();
    await box("Gym Membership").check();
    await page.getByRole("button", { name: "Save" }).click();
    await expect(row).toBeVisible();
    expect(await entries()).toMatchObject([{ plan_id: [] }]);
  });
});

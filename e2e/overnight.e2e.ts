/*
 * Keeps screens and forms open while the clock passes midnight and checks which dates follow the
 * new day. Untouched dates and relative periods move on, while a typed or picked date stays. The
 * clock runs forward through the whole test, so each part starts on the day where the part before
 * it ended.
 */
import { localDay } from "#shared/time/dates.ts";
import { choose, fill, press } from "./pages/controls.ts";
import { PaymentPages } from "./pages/parties.ts";
import { dataOf, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";

test.use({ flavor: "vestramolin", startsAt: "2027-03-31T23:50" });

test("what stays open overnight moves on with the day, but for what was chosen", async ({
  page,
  api,
  business,
  workbench: { clock },
}) => {
  await addCustomer(api, "Asha", "9000000001", { opening_balance: 1000 });
  await openScreen(page, "/reports/gstr1Sales");
  await choose(page, "Period", "Last Month");
  await expect(page.getByText("01 Feb 2027 – 28 Feb 2027")).toBeVisible();
  // Fifteen minutes on, it is April, so "Last Month" has to turn from February into March without
  // being chosen again.
  await clock.moveTo("2027-04-01T00:05");
  await expect(page.getByText("01 Mar 2027 – 31 Mar 2027")).toBeVisible();

  const storedDays = async () => (await dataOf(api.getPayment({}))).map(({ payment_date }) => payment_date);
  const payments = new PaymentPages(page);
  await payments.start("payment_in", "Asha", "100");
  // The payment was begun on 1 April and its date not touched, so it is stored under the day of
  // saving.
  await clock.moveTo("2027-04-02T08:00");
  await press(page, "Save");
  await expect(payments.rows).toHaveCount(1);
  expect(await storedDays()).toEqual(["2027-04-02"]);
  await payments.start("payment_in", "Asha", "200");
  await page.getByLabel("Payment Date").fill("02/04/27");
  await clock.moveTo("2027-04-03T08:00");
  // Within ten seconds the page notices the new day, under a date that is still being typed.
  await page.waitForTimeout(10_500);
  await press(page, "Save");
  await expect(payments.rows).toHaveCount(2);
  // The typed 2 April holds although it was saved on the 3rd; a date that followed the clock would
  // give 2027-04-03.
  expect(await storedDays()).toEqual(["2027-04-02", "2027-04-02"]);

  // A refused date stays refused, also when the form is drawn again on the new day.
  await payments.start("payment_in", "Asha", "300");
  const date = page.getByLabel("Payment Date");
  await date.fill("5/3");
  await page.keyboard.press("Tab");
  await clock.moveTo("2027-04-04T07:00");
  await fill(page, { "Reference Number": "7" });
  await press(page, "Save");
  await expect(date).toHaveValue("5/3");
  await date.fill("01/04/2027");
  await press(page, "Save");
  await expect(payments.rows).toHaveCount(3);
  expect(await storedDays()).toContain("2027-04-01");

  await openScreen(page, "/expenses");
  await press(page, "Add Expense");
  await clock.moveTo("2027-04-04T08:00");
  await fill(page.getByRole("dialog"), { Purpose: "Tea", Amount: "10" });
  await press(page, "Save expense");
  await expect(page.getByText("Expense saved successfully")).toBeVisible();
  const expenses = await business.owner.call<{ data: { spent_at: string }[] }>("GET expenses");
  expect(expenses.data.map(({ spent_at }) => localDay(spent_at))).toEqual(["2027-04-04"]);

  // A membership may have begun up to 31 days before its sale.
  await openScreen(page, "/subscription/createSubscription");
  await press(page, "Today");
  // From the picked 4 April to 6 May is 32 days, one too many. The picked day does not move on, so
  // the form asks for a start date again.
  await clock.moveTo("2027-05-06T08:00");
  await press(page, "Save");
  await expect(page.getByText("Start date is required")).toBeVisible();
});

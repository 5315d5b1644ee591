/*
 * Drives staff accounts, bill numbers, leave and attendance from two sides: the owner's page, and
 * an invited user who works at a second terminal or takes turns at the owner's. Sales are made on
 * a page and may wait there, while bills are counted on the server, and the gap between the two is
 * what the storage failures bring out. The steps within a test build on one another, so a count or
 * row checked late depends on what was done earlier.
 */
import type { Page } from "@playwright/test";
import type { VoucherRow } from "#shared/records/index.ts";
import { addDays, formatDate, today } from "#shared/time/dates.ts";
import { productForm } from "#testing/books.ts";
import { OWNER_PHONE, pulled } from "#testing/server.ts";
import { choose, figure, press, rowOf } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { NotificationsPage } from "./pages/notifications.ts";
import { ReportPage } from "./pages/reports.ts";
import { AccountMenu, SignInPage, signInHeading } from "./pages/signIn.ts";
import { StaffListPage } from "./pages/staff.ts";
import {
  allPushed,
  apiOf,
  atOnce,
  type Business,
  dataOf,
  enterBusiness,
  expect,
  firstSyncEnded,
  openScreen,
  test,
} from "./support/business.ts";
import type { LocalServer } from "./support/localServer.ts";
import { breakStorage, inviteStaff, memberClient, STAFF_PHONE } from "./support/staff.ts";

const TEA = "8901000000011";

const cellsOf = (page: Page, text: string) => rowOf(page, text).getByRole("cell");
/**
 * Asks the server and not a page, so a sale still waiting on its terminal is not counted.
 */
const billNumbers = async (business: Business) =>
  (await pulled<VoucherRow>(business, "vouchers")).map((bill) => bill.voucher_number);

/**
 * Waits for the push because a second terminal can get the product only from the server, and
 * because a test may break the server's storage next.
 */
async function stockTea(page: Page): Promise<void> {
  await dataOf(apiOf(page).createProduct({ products: { ...productForm("Assam tea", 50), code: TEA } }));
  await allPushed(page);
}

/**
 * Does not wait for the push, so it also works while the server cannot store the bill.
 */
async function sellTea(page: Page): Promise<void> {
  const counter = new CounterPage(page);
  await counter.open();
  await counter.sell([TEA]);
}

/**
 * For a page that has been through `enterBusiness` before: the tour is not skipped again, as only
 * a new terminal shows it.
 */
async function signInAgain(page: Page, server: LocalServer, phone: string): Promise<void> {
  await new SignInPage(page, server).signIn(phone);
  await expect(new AccountMenu(page).toggle).toBeVisible();
  await firstSyncEnded(page);
}

test("an invited user works under their role, and loses no sale by being put out", async ({
  page,
  server,
  business,
  openTerminal,
}) => {
  const list = new StaffListPage(page);
  await stockTea(page);
  await list.open();
  // Two refusals come first, a number that is too short and then the owner's own, which is already
  // taken.
  await list.invite("Ravi", "900", "admin");
  await expect(list.dialog).toContainText("Enter a 10-digit mobile number");
  await list.invite("Ravi", OWNER_PHONE, "admin");
  await expect(list.dialog).toContainText("Staff number already exists.");
  await list.invite("Ravi", "9000000002", "admin");
  await expect(list.dialog).toBeHidden();
  await list.invite("Asha", STAFF_PHONE, "staff");
  await expect(page.locator("tbody tr")).toHaveText([/2Ravi9000000002adminActive/, /3Asha9000000001staffActive/]);
  // The owner counts here but has no row above: three users, two rows.
  await expect(figure(page, "Total Users")).toContainText("3");

  const { page: staffPage } = await openTerminal();
  await enterBusiness(staffPage, server, STAFF_PHONE);
  await sellTea(staffPage);
  await allPushed(staffPage);
  const guarded = ["/reports/staffLeaveSummary", "/setting/business", "/setting/user", "/shared/Leaverequests"];
  for (const path of [...guarded, "/shared/Leavesummary", "/shared/Attendance"]) {
    // Leaves the dashboard before each attempt. Otherwise the URL check would pass at once on the
    // dashboard where the previous refusal ended.
    await openScreen(staffPage, "/shared/my-notifications");
    await staffPage.evaluate((hash) => location.assign(hash), `#${path}`);
    await expect(staffPage, path).toHaveURL(/dashboard/);
  }
  const asha = await memberClient(server, business);
  // A function, because the same client asks again after the role has changed: the server itself
  // must refuse first and then allow, whatever the page shows.
  const serverAnswers = async () => [
    (await asha.request("GET tenant-users/get-staff-leave-summary-reports")).status,
    (await asha.request("PUT update-business-setting", { businessData: [] })).status,
    (await asha.request("GET tenant-users/all-leave-requests?userId=1")).status,
  ];
  expect(await serverAnswers()).toEqual([403, 403, 403]);

  await openScreen(staffPage, "/shared/my-notifications");
  // The role changes while her page is open and no new sign-in follows, so the menu and the
  // guarded screens must open up in the running page.
  await list.change("Asha", "Role", "admin");
  await openScreen(staffPage, "/dashboard/sales");
  await expect(staffPage.getByRole("navigation").getByText("Manage Staffs")).toBeVisible();
  for (const path of guarded) await openScreen(staffPage, path);
  expect(await serverAnswers()).toEqual([200, 200, 200]);

  // From here until `mendStorage` the server cannot keep her second sale, which stays on her
  // terminal while she is put out.
  const mendStorage = breakStorage(server, business);
  await sellTea(staffPage);
  await list.change("Asha", "Status", "Inactive");
  // Polls every 50 ms for at most 30 seconds, less than the five minutes between a terminal's own
  // enquiries, so only an announcement from the server can pass this in time.
  await expect(signInHeading(staffPage)).toBeVisible(atOnce);
  await expect(staffPage.getByText("The user has been deactivated.")).toBeVisible();
  mendStorage();
  // Only the first sale is there. The second must survive on the terminal until she may sign in
  // again, which brings the count to 2 below.
  expect(await billNumbers(business)).toHaveLength(1);

  await list.change("Asha", "Status", "Active");
  await signInAgain(staffPage, server, STAFF_PHONE);
  await expect.poll(() => billNumbers(business)).toHaveLength(2);

  await rowOf(page, "Asha").getByRole("button", { name: "Delete" }).click();
  await press(page, "Yes, Delete!");
  await expect(page.locator("tbody tr")).toHaveCount(1);
  await expect(signInHeading(staffPage)).toBeVisible();
});

test("users who take turns at one machine never repeat a number, though the server lacks some bills", async ({
  page,
  server,
  business,
}) => {
  // Changes the user on the same page, so whatever the terminal has stored stays in place for the
  // next one.
  async function handOverTo(phone: string) {
    await page.getByRole("link", { name: "Dashboard" }).click();
    const account = new AccountMenu(page);
    await account.choose("Logout");
    await account.confirmLogout();
    await signInAgain(page, server, phone);
  }

  // The invitation and the product must both reach the server before its storage breaks.
  await inviteStaff(business);
  await stockTea(page);
  const mendStorage = breakStorage(server, business);
  await sellTea(page);
  await handOverTo(STAFF_PHONE);
  // The owner's bill is still unsent when the next user signs in, and the terminal says so.
  const warning = page.locator("host-layer").getByRole("dialog").filter({ hasText: "have not reached the server" });
  await press(warning, "OK");
  await sellTea(page);
  await handOverTo(OWNER_PHONE);
  // Two bills, one from each user, are waiting by now. The next two sales are made with storage
  // working, so four must arrive in the end.
  mendStorage();
  await sellTea(page);
  await handOverTo(STAFF_PHONE);
  await sellTea(page);
  await handOverTo(OWNER_PHONE);

  await expect.poll(() => billNumbers(business)).toHaveLength(4);
  const numbers = await billNumbers(business);
  // A set drops duplicates, so a size of 4 means that no number was given twice. All four share
  // the /A1 series, where a count begun afresh for each user would collide.
  expect(new Set(numbers).size).toBe(4);
  for (const number of numbers) expect(number).toMatch(/\/A1\d+$/);
});

test.describe("with two days of leave a year", () => {
  // Three days will be approved against these two, which leaves a balance of 0 and 1 day of lost
  // pay on the screens below.
  test.use({ flavor: "vestramolin", settings: { allowed_leaves: 2 } });

  test("leave beyond the balance, and a day's sessions, read the same on every screen", async ({
    page,
    server,
    business,
    openTerminal,
    workbench: { clock },
  }) => {
    await inviteStaff(business);
    const { page: staffPage } = await openTerminal();
    await enterBusiness(staffPage, server, STAFF_PHONE);
    const year = today().slice(0, 4);
    const form = staffPage.getByRole("dialog", { name: "Create Leave Request" });

    // Fills the form by keyboard and stops after Save, so the caller can expect either a refusal
    // or a confirmation. `days` is given for a range and left out for a single day; "01-03" is
    // typed as 03/01 and the two-digit year.
    async function askFor(from: string, to: string, days?: string) {
      await press(staffPage, "Create Leave Request");
      await form.getByLabel("Leave From").focus();
      for (const day of [from, to]) {
        await staffPage.keyboard.type(formatDate(`${year}-${day}`, "DD/MM/YY"));
        // Enter leads to what is missing, and would save a single day.
        await staffPage.keyboard.press(days ? "Enter" : "Tab");
      }
      // Which field comes next depends on the days.
      await expect(
        form.getByRole(days ? "textbox" : "combobox", { name: days ? "Leave Days" : "Duration" }),
      ).toBeFocused();
      // Typed into whatever has the focus, which is why the focus is checked first.
      if (days) await staffPage.keyboard.type(days);
      await form.getByLabel("Reason").fill(days ? "Sister's wedding" : "Dentist");
      await form.getByRole("button", { name: "Save" }).click();
    }

    // Opened before any request exists, so the rows expected later must appear without a reload.
    await openScreen(page, "/setting/user/leave-requests");
    await expect(page.getByText("No leave requests found.")).toBeVisible();
    await new AccountMenu(staffPage).choose("My Attendance");
    await staffPage.getByRole("tab", { name: "Leave Requests" }).click();
    // 1 to 3 January is three days, both ends included, so an entry of 2 is refused.
    await askFor("01-01", "01-03", "2");
    await expect(form).toContainText("You must enter 3 day(s) based on selected dates");
    await form.getByLabel("Leave Days").fill("3");
    await form.getByLabel("Leave Days").press("Enter");
    await press(staffPage, "Confirm");
    await expect(rowOf(staffPage, "wedding")).toContainText("Pending");
    // A toast stays for as long as the pointer rests on it.
    const notice = new NotificationsPage(page).toast(`New leave request by Asha for 01 Jan ${year} – 03 Jan ${year}`);
    await notice.hover();
    await askFor("02-02", "02-02");
    await press(staffPage, "Confirm");

    // The open list has heard of both, and the notice brings the older one to the top.
    await expect(page.locator("tbody tr")).toHaveText([/Dentist/, /wedding/]);
    await notice.click();
    await expect(page.locator("tbody tr")).toHaveText([/wedding/, /Dentist/]);
    await expect(rowOf(page, "wedding")).toHaveAttribute("aria-current", "true");
    await rowOf(page, "wedding").getByRole("button", { name: "Approve" }).click();
    await press(page, "Yes");
    await expect(rowOf(page, "wedding")).toContainText("Approved");

    await expect(
      new NotificationsPage(staffPage).toast(`has been approved. 01 Jan ${year} – 03 Jan ${year}`),
    ).toBeVisible();
    await expect(rowOf(staffPage, "wedding")).toContainText("Meena RamanApproved");
    // The balance stops at 0 and does not fall to -1; the day in excess shows up as loss of pay
    // instead. The dentist's day is still pending and changes neither figure.
    await expect(figure(staffPage, "Leave Balance")).toContainText("0days");
    await expect(figure(staffPage, "Loss of Pay (LOP)")).toContainText("1days");
    await openScreen(page, "/setting/user/leave-summary");
    // The 4 is the three approved days plus the pending one.
    await expect(cellsOf(page, "Asha")).toHaveText(["Asha", "2", "4", "3", "0", "1", "0", "1"]);
    const report = new ReportPage(page);
    await openScreen(page, "/shared/Leavesummary");
    await choose(page, "Period", "This Year");
    // The last cell is the length of the year in days, leap year or not.
    await expect(cellsOf(page, "Asha")).toHaveText(["Asha", "2", "0", "3", "0", "1", "4", "1", /^36[56]$/]);
    await openScreen(page, "/reports/staffLeaveSummary");
    await choose(page, "Period", "This Year");
    await expect(rowOf(page, "Asha")).toContainText(`01 Jan ${year} to 03 Jan ${year}`);
    expect((await report.download()).text).toContain(`,Asha,3,01 Jan ${year} to 03 Jan ${year}`);

    const asha = await memberClient(server, business);
    // The order makes two sessions on one day: the first is closed, the second still running.
    for (const type of ["Check In", "Check Out", "Check In"]) {
      await asha.call("POST tenant-users/staff-attendance", { type, location: "Front desk" });
    }
    await staffPage.getByRole("tab", { name: "Attendance" }).click();
    await expect(staffPage.locator("tbody tr")).toHaveText([/Checked Out/, /RunningChecked In/]);
    await report.openTab("Staff Attendance Summary");
    // Two sessions still count as one day present, hence 1 of 1 and 100%. The seconds are left
    // open, as they depend on how fast the calls ran.
    await expect(cellsOf(page, "Asha")).toHaveText([/^\d+$/, "Asha", "1", "1", "0", "0", "100%", /^00:00:\d\d$/]);
    for (const path of ["/setting/user", "/setting/user/attendance"]) {
      await openScreen(page, path);
      // The owner is counted too and has not checked in: two in total, one present, one absent.
      await expect(page.getByRole("group", { name: /^(Total.*|Present|Absent)$/ })).toHaveText([/2$/, /1$/, /1$/]);
    }

    const checkIn = page.getByRole("article", { name: "Asha - Session 2" }).getByRole("group", { name: "Check In" });
    await checkIn.getByRole("button", { name: "No check-in notes" }).click();
    await checkIn.getByLabel("Notes").fill("Back from the bank");
    // Fails only the first save. The second click sends the note without typing it again, so the
    // form must have kept it.
    await page.route("**/staff-update-attendance", (route) => route.abort(), { times: 1 });
    await checkIn.getByRole("button", { name: "Save" }).click();
    await expect(checkIn).toContainText("Network Error");
    await checkIn.getByRole("button", { name: "Save" }).click();
    await expect(checkIn.getByRole("button", { name: "Back from the bank" })).toBeVisible();
    await choose(page, "Select User", "Meena Raman");
    await expect(page.getByRole("main")).toContainText("RoleOwnerStatusAbsent");

    await page.route("**/get-all-staff-attendance-details*", (route) => route.abort(), { times: 1 });
    await page.locator("[data-day][aria-pressed=false]").first().click();
    await expect(page.getByRole("main").getByRole("alert")).toContainText("Network Error");
    // When a day fails to load, the figure shows a dash, not a zero or the number of the day
    // before.
    await expect(figure(page, "Absent")).toHaveText("Absent—");

    // The screen stays open overnight: its menu entry leads back to today, which it then follows by itself.
    const chosenDay = page.locator("[data-day][aria-pressed=true]");
    await page.getByRole("link", { name: "Attendance Calendar" }).click();
    await expect(chosenDay).toHaveAttribute("data-day", today());
    // Moves the test's own clock as well, so `today()` in the next check already gives the new
    // day.
    await clock.moveTo(`${addDays(today(), 1)}T08:00`);
    await choose(page, "Select User", "Meena Raman");
    await expect(chosenDay).toHaveAttribute("data-day", today());

    await openScreen(page, "/setting/holiday");
    const day = addDays(today(), 2);
    await press(page, "Create Holiday");
    await page.getByRole("dialog").getByLabel("Name:").fill("Founder's day");
    await page.getByRole("dialog").getByLabel("Date").fill(formatDate(day));
    // Enter submits the form, so it is pressed only once the date is filled in too.
    await page.getByRole("dialog").getByLabel("Name:").press("Enter");
    await expect(rowOf(page, "Founder's day")).toContainText(day);
  });
});

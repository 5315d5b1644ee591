/*
 * Runs a club through July and August on two terminals, office and desk, and checks at the end
 * that both show figures worked out beforehand. Each step uses the members, bills and payments
 * that earlier steps left, so the steps cannot be reordered or run alone. The server is stopped
 * twice on the way, and the waits with `synchronised` give one terminal's entries time to reach
 * the other. Finally closeTheBooks runs on both pages, tests the totals against the constants, and
 * hands back report lines that must be equal.
 */
import type { Page } from "@playwright/test";
import { addBlock, studioFields } from "#testing/bookings.ts";
import { csvOf } from "#testing/imports.ts";
import { ReservationForm } from "./pages/bookings.ts";
import { CheckInDialog } from "./pages/checkIn.ts";
import { button, choose, chooseFromMenu, pickByKeys, press, rowOf } from "./pages/controls.ts";
import { ImportPanel } from "./pages/imports.ts";
import { ClubLists } from "./pages/members.ts";
import { MembershipForm } from "./pages/membershipForm.ts";
import { PartyListPage } from "./pages/parties.ts";
import { ReportPage } from "./pages/reports.ts";
import { StaffListPage } from "./pages/staff.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import {
  allPushed,
  apiOf,
  type Business,
  dataOf,
  enterBusiness,
  expect,
  openScreen,
  synchronised,
  test,
} from "./support/business.ts";
import { addCustomer, addGym } from "./support/records.ts";
import { inviteStaff, STAFF_PHONE } from "./support/staff.ts";

/*
 * The books on 31 August, worked by hand. GST is 18%, and 5% on memberships once the plan is corrected in August.
 *
 *           taxable   billed     paid
 *  1 July    1,000    1,180    1,180   Kiran, imported
 *              900    1,062      500   Latha, imported at a tenth off; pending, so never renewed. She leaves, and owes the rest
 *  5 July    1,000    1,180    1,180   Rohit, the lead
 * 20 July        0        0        0   Rohit's seat, free for a member
 *              800      944      944   two seats for Bela Traders, registered in another state
 *  5 August  1,000    1,050        0   Kiran's renewal
 *            1,000    1,050    1,050   Rohit's renewal
 *             -800     -944     -944   Bela Traders cancel
 *                             -2,500   the rent
 */
const balances = { Kiran: "1,050.00", Latha: "562.00", Rohit: "0.00", "Bela Traders": "0.00" };
/**
 * July's net is 1,180 + 500 + 1,180 + 944 = 3,804, August's 1,050 - 944 - 2,500 = -2,394. The nine
 * entries are five bills, the free seat's included, and four payments; the six are two renewals, a
 * payment, the credit note, its refund and the rent. HSN nets the other sections: 2,900 + 800 =
 * 3,700, then 2,000 - 800 = 1,200. The period names fit only while the clock stands in August.
 */
const months = [
  { period: "Last Month", net: "₹ 3,804.00", entries: 9, taxable: { B2B: "800", B2CS: "2,900", HSN: "3,700" } },
  { period: "This Month", net: "-₹ 2,394.00", entries: 6, taxable: { B2CS: "2,000", CDNR: "800", HSN: "1,200" } },
];

/** A monthly plan of 1,000 and a studio with seats of 400, both before GST; a firm that books; a member of staff. */
async function openClub(page: Page, business: Business) {
  const api = apiOf(page);
  // With the tax on top, a month costs 1,000 + 18% = 1,180. The id answered here is needed again
  // in August, to change the plan's tax.
  const plan = await addGym(api, { code: "MON", sale_price: 1000, tax_code: "GST_18", is_tax_included: 0 });
  await addCustomer(api, "Bela Traders", "9840000009", { gstin: "29AAGCB1286Q1Z3", place_of_supply: 29 });
  await addBlock(business.owner, { ...studioFields, seat_price: 400 });
  await inviteStaff(business);
  await allPushed(page);
  await page.reload();
  return plan;
}

const membershipOf = (page: Page, member: string) => new ClubLists(page).open("Memberships", member);

/** Opens the bill that a member has yet to pay. */
async function openBill(page: Page, member: string): Promise<void> {
  const lists = new ClubLists(page);
  await lists.openRecord("Memberships", member, "Invoice History");
  // A click demands exactly one match, so the member may have only one unpaid bill at this moment.
  // That holds for Rohit in August because his July bill is settled by then.
  await lists.rows("Invoice History").filter({ hasText: "Unpaid" }).click();
}

/**
 * Leaves the reservation unsaved, so that the caller can check the price in the summary first and
 * then save it.
 */
async function bookSeats(page: Page, party: string, day: string, seats: string[]): Promise<ReservationForm> {
  const form = new ReservationForm(page);
  await openScreen(page, "/reservation/index");
  await press(page, "Create Reservation");
  await form.pickParty(party);
  await form.pickPlace(day, "Spin Studio", "06:00 AM");
  await form.pickSeats(...seats);
  return form;
}

/** Checks the closing figures, and answers the lines of the reports as this terminal shows them. */
async function closeTheBooks(page: Page): Promise<string[][]> {
  const [parties, report] = [new PartyListPage(page), new ReportPage(page)];
  const lines: string[][] = [];
  // Sorting takes the order of the rows out of the comparison between terminals. The read does not
  // wait for rows to appear, so each call comes after an expectation that does wait.
  const keepLines = async () => lines.push((await report.rows.allTextContents()).sort());

  await openScreen(page, "/parties/allparties");
  // What is still owed is Kiran's 1,050 and Latha's 562, together 1,612.
  await expect(report.figure("To Collect")).toContainText("₹ 1,612", synchronised);
  for (const [name, balance] of Object.entries(balances)) {
    const ledger = await parties.openDetails("customer", name, "Ledger(Statement)");
    await expect(ledger.getByRole("row", { name: "Closing Balance" }), name).toContainText(`₹ ${balance}`);
    await page.keyboard.press("Escape");
  }

  await openScreen(page, "/reports/dayBook");
  // Without expenses the rent would be left out, and August would come to 1,050 - 944 = 106 with
  // five entries.
  await press(page, "Include expenses");
  for (const { period, net, entries } of months) {
    await choose(page, "Period", period);
    await expect(report.figure("Net Amount")).toHaveText(`Net Amount${net}`);
    await expect(report.rows).toHaveCount(entries);
    await keepLines();
  }

  await openScreen(page, "/reports/gstr1Sales");
  await chooseFromMenu(page, "View Options", "GST Portal View");
  for (const { period, taxable } of months) {
    await choose(page, "Period", period);
    for (const [section, value] of Object.entries(taxable)) {
      await report.openTab(section);
      await expect(report.figure("Total Taxable Value:"), `${period}, ${section}`).toContainText(`₹ ${value}`);
      await keepLines();
    }
  }
  return lines;
}

test.use({ flavor: "vestramolin", startsAt: "2027-07-01T10:00" });

test("after two months of a club, both terminals show the books that were worked by hand", async ({
  page: office,
  terminal,
  server,
  business,
  openTerminal,
  workbench: { clock },
}) => {
  const { id: planId } = await openClub(office, business);
  const desk = (await openTerminal()).page;
  await enterBusiness(desk, server, STAFF_PHONE);
  const [atOffice, atDesk] = [new VoucherView(office), new VoucherView(desk)];

  await test.step("1 July: two members come in by import", async () => {
    const panel = new ImportPanel(terminal);
    await openScreen(office, "/setting/membership_import_export");
    // Both are charged 1,000 at 18%. The 10 in Latha's row takes a tenth off, which gives 900 +
    // 162 = 1,062, and her "no" leaves the bill open, while Kiran's "yes" settles his.
    const rows = [
      "901,2027-07-01,Kiran,9840000001,,,,1000,18,,yes",
      "902,2027-07-01,Latha,9840000002,,,,1000,18,10,no",
    ];
    await panel.check(csvOf("membership", rows));
    await panel.proceed();
    // It would lie over the buttons of the screens below for half a minute.
    for (const page of [office, desk]) await press(page, "Dismiss notice");
    await expect(await new ClubLists(desk).open("Memberships")).toHaveCount(2, synchronised);
  });

  await test.step("5 July: a lead is converted, and without the server both terminals take money", async () => {
    await clock.moveTo("2027-07-05T18:00");
    const { enquiry_form_url } = await business.owner.call("POST subscription-enquiry/enquiry-url");
    const body = new URLSearchParams({ name: "Rohit", mobile: "9840000003" });
    await fetch(String(enquiry_form_url), { method: "POST", body });
    await openScreen(office, "/enquiry/index");
    await rowOf(office, "Rohit").click();
    await chooseFromMenu(office, "Actions", "Convert to Party");
    await expect(rowOf(office, "Rohit")).toContainText("Converted");

    await server.stop();
    const form = new MembershipForm(office);
    await form.open();
    await pickByKeys(office, "Rohit");
    await form.pickPlan("Gym", "Monthly");
    await expect(form.balance).toContainText("1,180.00");
    await form.saveButton.click();
    await atOffice.payOff();

    await openBill(desk, "Latha");
    await atDesk.button("Payments").click();
    await atDesk.addPayment(500);
    await desk.keyboard.press("Escape");

    await server.start();
    // A change of screen makes a terminal look for its server at once.
    for (const row of await Promise.all([office, desk].map((page) => membershipOf(page, "Rohit")))) {
      // Rohit's membership was sold at the office with the server down, so his row at the desk
      // shows that the sale travelled once the server was back.
      await expect(row).toContainText("Active", synchronised);
    }
  });

  await test.step("20 July: the desk checks the new member in, and books seats for him and for a firm", async () => {
    await clock.moveTo("2027-07-20T07:00");
    const checkIn = new CheckInDialog(desk);
    await openScreen(desk, "/dashboard/subscription");
    await checkIn.open();
    await checkIn.choose("Rohit");
    await checkIn.button("Check In").click();
    await expect(desk.getByText("Rohit checked in successfully")).toBeVisible();
    await openScreen(office, "/member/attendance");
    await expect(office.getByRole("button", { name: /^20.Jul.2027 Present 1/ })).toBeVisible();

    const free = await bookSeats(desk, "Rohit", "2027-07-21", ["A1"]);
    await expect(free.summary).toContainText("TOTAL:₹ 0.00");
    await free.save(1);
    // Booked in July for a day in August: the 944 falls in July's books, and the seats are still
    // to come when the firm cancels on 5 August.
    const paid = await bookSeats(desk, "Bela Traders", "2027-08-10", ["A1", "A2"]);
    // Two seats of 400 make 800, and 18% of that is 144, charged as IGST because the firm is
    // registered in another state.
    await expect(paid.summary).toContainText(/IGST:₹ 144.00.*TOTAL:₹ 944.00/);
    await paid.markPaid();
    await paid.save(2);
  });

  await test.step("5 August: the server, switched on in the morning, renews two, and one of them pays", async () => {
    const subProduct = { name: "Monthly", tax_code: "GST_5" };
    await dataOf(apiOf(office).editSubscriptionProduct({ id: planId, subProduct }));
    // The server does the renewing, so it must have the new rate before it stops. Otherwise the
    // August bills would be 1,180 instead of 1,050.
    await allPushed(office);
    await server.stop();
    // The clock passes 1 August, when Kiran's month is up, with the server off. His renewal is
    // therefore made on the 5th, beside Rohit's.
    await clock.moveTo("2027-08-05T09:00");
    await server.start();
    await expect(await membershipOf(desk, "Rohit")).toContainText("Unpaid", synchronised);
    await openBill(desk, "Rohit");
    await atDesk.payOff();
    // The pattern is case-sensitive, so the Paid in it does not match Unpaid.
    await expect(await membershipOf(office, "Rohit")).toContainText(/Active.*Paid/, synchronised);
  });

  await test.step("the firm cancels and is refunded, and the rent is paid", async () => {
    await openScreen(office, "/reservation/invoice/2");
    await atOffice.button("Cancel").click();
    await press(office, "Yes, Cancel");
    await expect(atOffice.header).toContainText("Cancelled");
    const notes = new VoucherList(office);
    await notes.open("credit_note");
    await notes.rows.filter({ hasText: "Bela Traders" }).click();
    await atOffice.payOff();

    await openScreen(office, "/expenses");
    await press(office, "Add Expense");
    await office.getByRole("dialog").getByLabel("Purpose").fill("Rent");
    await office.getByRole("dialog").getByLabel("Amount").fill("2500");
    await press(office, "Save expense");
    await expect(rowOf(office, "Rent")).toContainText("₹ 2,500.00");
    await allPushed(office);
  });

  await test.step("31 August: both show the same books", async () => {
    await clock.moveTo("2027-08-31T20:00");
    const lists = new ClubLists(office);
    await lists.openRecord("Memberships", "Latha");
    await lists.press("Cancel Subscription");
    // Cancelling does not clear the debt: 1,062 - 500 = 562 stays in her ledger, and August gets
    // no further entry.
    await expect(lists.dialog).toContainText("The membership ends now. Still to pay: ₹ 562.00.");
    await lists.press("Cancel");
    await expect(lists.dialog).toContainText("Cancelled");
    // Staff read no reports. The desk keeps its books when its user becomes an admin.
    const staff = new StaffListPage(office);
    await staff.open();
    await staff.change("Asha", "Role", "admin");
    await openScreen(desk, "/dashboard/subscription");
    // Waits until the new role has reached the desk, as the reports are opened there next.
    await expect(button(desk, "Reports")).toBeVisible();

    const [ofOffice, ofDesk] = await Promise.all([closeTheBooks(office), closeTheBooks(desk)]);
    // Each side holds eight lists, two from the day book and six from the GST sections, so a
    // difference in a single line is caught even where the totals agree.
    expect(ofDesk).toEqual(ofOffice);
  });
});

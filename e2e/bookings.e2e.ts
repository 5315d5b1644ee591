/*
 * Drives bookings through the browser, from setting up blocks to cancelling and refunding, and
 * checks that the results reach another terminal through the server. The first test is one long
 * story: its steps share the page, the calendar, form and view objects and the records made so
 * far, so they must run in order, and the counts of vouchers and reservations build on the earlier
 * steps. The second runs on the sample data, where changes made through the owner's calls stand
 * for another desk at work while the form is open.
 */
import type { Page } from "@playwright/test";
import type { Reservation } from "#shared/records/bookings.ts";
import type { PaymentRow } from "#shared/records/index.ts";
import { addDays, formatDate, localDay, today } from "#shared/time/dates.ts";
import { addBlock, book, courtFields, readBlock, studioFields } from "#testing/bookings.ts";
import { TEST_START } from "#testing/clock/shiftDate.ts";
import { pulled } from "#testing/server.ts";
import { viewPath } from "#ui/vouchers/families.ts";
import { BlocksPage, ReservationCalendar, ReservationForm } from "./pages/bookings.ts";
import { choose, press } from "./pages/controls.ts";
import { PartyDialog } from "./pages/parties.ts";
import { ReportPage } from "./pages/reports.ts";
import { VoucherView } from "./pages/vouchers.ts";
import { allPushed, apiOf, atOnce, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { picturesPrintedBy, scanPicture } from "./support/paper.ts";
import { addCustomer } from "./support/records.ts";
import { typeBlindly } from "./support/scanner.ts";
import { breakStorage } from "./support/staff.ts";

test.use({ flavor: "vestramolin" });

/**
 * Each of the days, two to four after the start, has one part to play: seats are booked on the
 * first, the second is a holiday with its own prices, and on the third the studio is closed.
 */
const [bookedDay, holiday, closedDay] = [2, 3, 4].map((days) => addDays(localDay(TEST_START), days)) as [
  string,
  string,
  string,
];

/**
 * Makes a block with seats and one without, each through the forms, with the slots, maintenance
 * and price rules on which the later steps count. It needs a business without blocks, as the empty
 * list is checked first.
 */
async function setUpBlocks(page: Page): Promise<void> {
  const blocks = new BlocksPage(page);
  await openScreen(page, "/block/index");
  await expect(page.getByText("No blocks found. Please create a block.")).toBeVisible();

  await blocks.open("Create");
  await blocks.fill({ Name: "Spin Studio", Rows: "2", Columns: "4", "Seat Price": "500" });
  await choose(blocks.dialog, "Tax: Seat Price", "Without Tax");
  await choose(blocks.dialog, "GST Tax Rate(%)", "GST @ 18%");
  await blocks.submit("Create Block");
  await blocks.open("Generate Slots");
  await blocks.submit("Continue");
  await expect(blocks.rows).toContainText(["09:00 AM - 11:00 AM", "11:00 AM", "01:00 PM", "03:00 PM - 05:00 PM"]);

  await blocks.open("New Maintenance", "Maintenance");
  await blocks.fill({ "Start Date": closedDay });
  await blocks.fill({ "End Date": closedDay, Notes: "New bikes" });
  // Closing all day costs 8 seats at 500 in each of 4 slots, which is 16,000 before tax.
  await expect(blocks.dialog).toContainText("₹ 16,000");
  await blocks.submit();
  await expect(blocks.rows).toContainText(["₹ 16,000.00"]);

  await blocks.open("Create");
  await blocks.dialog.getByText("No Seats").click();
  await blocks.fill({ Name: "Court", "Price / Slot": "600", "Per Person Cost (optional)": "150" });
  await choose(blocks.dialog, "GST Tax Rate(%)", "GST @ 18%");
  await blocks.submit("Create Block");
  await expect(page.getByRole("heading", { name: "Court" })).toBeVisible();
  await blocks.open("Generate Slots");
  // The run breaks off when an answer is lost, and goes on from there.
  await page.route("**/slots", (route) => route.fetch().then(() => route.abort()), { times: 1 });
  await blocks.dialog.getByRole("button", { name: "Continue" }).click();
  await expect(blocks.dialog).toContainText("Network Error");
  // The server has already handled the request whose answer was dropped, so this second run must
  // cope with slots that are there.
  await blocks.submit("Continue");
  await blocks.open("Create Slot", "Slots");
  await blocks.dialog.getByLabel("Start Time: Hour").click();
  // From 04:30 PM it would overlap the slot that ends at 05:00 PM, so it is refused.
  await typeBlindly(page, "0430p[Enter]0630p[Enter]");
  await expect(blocks.dialog).toContainText("Slot is already present for this time.");
  // Only the start is typed again; the end of 06:30 PM has stayed in the form.
  await typeBlindly(page, "0500p[Enter]");
  await expect(blocks.dialog).toBeHidden();
  await expect(blocks.rows.last()).toContainText("05:00 PM - 06:30 PM");

  // The first rule names no slot and so holds for all; the second gives one slot a price of its
  // own, which wins there on a holiday.
  for (const [price, slot] of [["800"], ["1000.50", "05:00 PM - 06:30 PM"]] as const) {
    await blocks.open("Create Price Rule", "Price Rules");
    if (slot) await blocks.dialog.getByText(slot).click();
    await choose(blocks.dialog, "Rule Type", "Holidays");
    await blocks.fill({ Price: price });
    await blocks.submit();
  }
  await expect(blocks.rows).toContainText(["All slots", "₹ 1,000.50"]);
}

test("blocks are set up, booked, printed, cancelled and refunded, and a second terminal agrees", async ({
  page,
  business,
  server,
  openTerminal,
  workbench: { clock },
}) => {
  await business.owner.call("POST holiday/", { name: "Pongal", date: holiday });
  await setUpBlocks(page);
  const second = (await openTerminal()).page;
  await enterBusiness(second, server);
  const [calendar, form, view] = [new ReservationCalendar(page), new ReservationForm(page), new VoucherView(page)];
  // Read from the second terminal, so a voucher counts only once it has been pushed by the first
  // and pulled by the other.
  const vouchersThere = async () => (await dataOf(apiOf(second).getSalesOrder({}))).data;

  await test.step("seats, from the calendar, for a party that is made on the spot", async () => {
    await calendar.open(closedDay);
    // The studio's 4 slots are closed, while the court keeps its 5: the 4 generated ones and the
    // one from 05:00 PM.
    await expect(page.getByText("Maintenance (4)")).toBeVisible();
    await expect(page.getByText("Available (5)")).toBeVisible();
    await calendar.open(bookedDay);
    await calendar.cell("Spin Studio 9:00 AM").getByRole("button", { name: "Book" }).click();
    await form.party.fill("Asha Nair");
    await page.getByRole("option", { name: 'Add "Asha Nair"' }).click();
    const party = new PartyDialog(page);
    await party.root.getByLabel(/^(Mobile|Phone)/).fill("9000000001");
    // The party's first push fails, so the booking has to send it on its way again.
    const mendStorage = breakStorage(server, business, "new.type = 'party'");
    await party.save();
    await form.pickSeats("B2", "A3");
    await form.summary.getByRole("textbox", { name: "DISCOUNT", exact: true }).fill("10");
    // Two seats at 500 less 10% leave 900; CGST of 9% is 81, the other half of the 18% is as much
    // again, and so the total is 1,062.
    await expect(form.summary).toContainText(/CGST:₹ 81.00.*TOTAL:₹ 1,062.00/);
    await form.saveButton.click();
    await expect(page.getByText("Please mark as fully paid to confirm this reservation")).toBeVisible();
    await form.markPaid();
    // Tab moves on to the payment mode, where typing the first letters picks the card without the
    // mouse.
    for (const key of ["Tab", "c", "a", "r"]) await page.keyboard.press(key);
    await expect(form.summary.getByRole("combobox", { name: "Payment Mode" })).toHaveValue("CARD");
    // Mended just before the save, since the booking cannot go through while the server refuses
    // its party.
    mendStorage();
    await form.save(1);
    await expect.poll(vouchersThere, atOnce).toHaveLength(1);
    await expect(view.sheet).toContainText(
      /Spin Studio.*Gross Value.*1000.00.*Discount.*100.00.*Taxable Value.*900.00/,
    );

    await view.button("Ticket View").click();
    const ticket = page.getByRole("dialog");
    // Seats come out in order, A3 before B2, though they were picked the other way round.
    await expect(ticket).toContainText(/Asha Nair.*Spin Studio.*2 - A3,.?B2.*09:00 AM - 11:00 AM.*₹ 1,062.00/);
    const pages = await picturesPrintedBy(page, () => ticket.getByRole("button", { name: "Print PDF" }).click());
    expect([pages.length, await scanPicture(pages[0])]).toEqual([1, ["QRCode NO- 1"]]);
    await page.keyboard.press("Escape");
  });

  await test.step("two slots on a holiday, at a discount, on a fresh draft", async () => {
    await calendar.open(holiday);
    await calendar.cell("Court 3:00 PM").getByRole("button", { name: "Book" }).click();
    await expect(form.party).toHaveValue("");
    await form.pickParty("Asha Nair");
    // Past the search among the slots, and past the one of two radio buttons that is not chosen.
    await typeBlindly(page, "[Enter][Enter][Enter]");
    await expect(form.summary.getByRole("combobox", { name: "Discount Type" })).toBeFocused();
    // The draft is left for another screen and taken up again, to show that the party and the slot
    // survive.
    await page.getByRole("link", { name: "Blocks" }).click();
    await press(page, "Continue editing");
    await choose(form.summary, "Discount Type", "Amount");
    const discount = form.summary.getByRole("textbox", { name: "DISCOUNT", exact: true });
    // Refused while it is above the price, but never cut: the choices that follow may cost more.
    await discount.fill("900");
    // One slot on a holiday costs 800, so 900 is too much.
    await expect(discount).toHaveAttribute("aria-invalid", "true");
    // Two clicks take the slot off and put it back, so the price passes through zero without the
    // typed discount being lost.
    for (const _ of ["off", "on"]) await form.slot("03:00 PM").click();
    await form.saveButton.click();
    await expect(discount).toBeFocused();
    await form.pickParty("Asha");
    await form.slot("05:00 PM").click();
    await expect(page.getByText("05:00 PM - 06:30 PM : ₹ 1,000.5 (Holidays price applied)")).toBeVisible();
    // Both slots together cost 800 + 1,000.50 = 1,800.50, so the same 900 is now allowed.
    await expect(discount).toHaveValue("900.00");
    await expect(discount).not.toHaveAttribute("aria-invalid");
    await discount.fill("100.25");
    await form.markPaid();
    await form.save(2);
    await expect(view.sheet).toContainText("1,700.25");
  });

  await test.step("a cancellation, and its refund on the credit note", async () => {
    await view.button("Cancel").click();
    await page.getByRole("button", { name: "Yes, Cancel" }).click();
    await expect(view.header).toContainText("Cancelled");
    // The two invoices and the credit note that the cancellation made.
    await expect.poll(vouchersThere, atOnce).toHaveLength(3);
    const note = (await vouchersThere()).find(({ type }) => type === "credit_note");
    await openScreen(page, viewPath("credit_note", Number(note?.id)));
    await expect(view.sheet).toContainText(new RegExp(`Reservation Date.*${formatDate(holiday, "DD-MM-YYYY")}`));
    await expect(view.button("Edit")).toBeDisabled();
    await view.payOff();
    await expect(view.header).toContainText(/(?<!Un)Paid/i);
    await allPushed(page);

    const there = apiOf(second);
    // The refund was pushed above, so the balance is back at zero: both invoices were paid, and
    // the credit note has been paid out.
    await expect.poll(() => dataOf(there.getPartyBalance(Number(note?.party_id))), atOnce).toBe(0);
    const dayBook = await dataOf(there.getDayBookReport({ startDate: today(), endDate: today(), reportType: "" }));
    // Two invoices, a credit note and a payment for each of the three.
    expect(dayBook).toHaveLength(6);
  });

  await test.step("the calendar, the list, the reports and the set-up show what is left", async () => {
    await calendar.open(bookedDay);
    // The studio's 8 seats less A3 and B2.
    await expect(calendar.cell("Spin Studio 9:00 AM")).toContainText("Tot: 8Bkd: 2Avl: 6");
    await calendar.cell("Spin Studio 9:00 AM").getByRole("button", { name: "Reservation Slot Details" }).click();
    await expect(page.getByRole("dialog").getByRole("row", { name: /1 Asha Nair 2 ₹ 1,062.00 Booked/ })).toBeVisible();
    await page.keyboard.press("Escape");
    await page.getByRole("tab", { name: "List View" }).click();
    await expect(page.locator("tbody tr")).toContainText([/Cancelled.*03:00 PM - 05:00 PM, 05:00 PM/, /Booked/]);

    // The reports go by the booked day, and their pickers offer no day after today.
    await clock.moveTo(`${closedDay}T12:00`);
    const report = new ReportPage(page);
    await openScreen(page, "/reports/slotReservationSummary");
    await choose(page, "Period", "Last 7 Days");
    // The cancelled reservation no longer counts for the court, neither in number nor in money.
    await expect(report.rows).toHaveText(["Court0₹ 0.00", "Spin Studio1₹ 1,062.00"]);
    expect((await report.download()).text).toMatch(/Period: last7Days.*TOTAL RESERVATIONS.*Spin Studio,1,1062.00/s);
    await report.openTab("Slot Reservation Revenue");
    await choose(page, "Period", "Last 7 Days");
    // The 4 closed slots are valued with tax, 16,000 plus 18%, and the 41 are the 1 booked and the
    // 40 others.
    await expect(report.rows).toContainText(["(41)", "(1)₹ 1,062.00", "(40)", "(4)₹ 18,880.00", "₹ 1,062.00"]);

    const blocks = new BlocksPage(page);
    await openScreen(page, "/block/index");
    await blocks.select("Spin Studio");
    await expect(blocks.rows.first().getByRole("button", { name: "Edit" })).toBeDisabled();
    await blocks.open("Edit Block");
    // The field can be changed, but saving is refused, because the studio has been booked.
    await blocks.fill({ Rows: "3" });
    await blocks.dialog.getByRole("button", { name: "Save" }).click();
    await expect(blocks.dialog).toContainText("This block has reservations and cannot be edited or deleted.");
  });

  await test.step("per person, and as a whole for free, with a discount that was typed before", async () => {
    await addBlock(business.owner, { ...courtFields, name: "Lawn", block_price: 0 });
    await addCustomer(apiOf(page), "Ashok", "9000000002");
    await openScreen(page, "/reservation/index");
    await page.getByRole("button", { name: "Create Reservation" }).click();
    await form.pickParty("Ashok");
    const day = addDays(closedDay, 1);
    // Picking the party leaves the focus in the date, so the day is typed without a click.
    await page.keyboard.type(formatDate(day, "DD/MM/YYYY"));
    const discount = form.summary.getByRole("textbox", { name: "DISCOUNT", exact: true });
    await discount.fill("500");
    await form.saveButton.click();
    await expect(discount, "as 500% are refused").toBeFocused();
    // Going to a rate and back must not touch the number, which was refused as 500% but is valid
    // as an amount.
    for (const type of ["Amount", "Rate", "Amount"]) await choose(form.summary, "Discount Type", type);
    await form.pickParty("Asha Nair");
    await expect(discount).toHaveValue("500.00");
    await choose(page, "BLOCK", "Lawn");
    await form.slot("06:00 AM").click();
    await expect(page.getByLabel("RESERVATION DATE")).toHaveValue(formatDate(day, "DD MMM YYYY"));
    await page.getByLabel("Per Person").check();
    // The first digit alone would cost less than the discount.
    await page.getByLabel("Persons").pressSequentially("12");
    // Twelve persons at 150 come to 1,800, less the 500; one person alone would cost only 150.
    await expect(form.summary).toContainText("TOTAL:₹ 1,300.00");
    await page.getByLabel("Whole Block").check();
    // The whole block costs nothing, yet the 500 typed before must not stop the save.
    await form.save(3);
  });
});

test.describe("on the sample data", () => {
  // The blocks keep their tax, which is no longer offered.
  test.use({ sampleData: true, settings: { tax: ["GST_5"], default_tax: "GST_5" } });

  test("a member books free, a seat that another desk took is let go, and a lost payment is taken once", async ({
    page,
    api,
    business,
  }) => {
    const { owner } = business;
    const hall = await addBlock(owner, { ...studioFields, name: "Hall" });
    // The member must have a running membership, as the automatic discount depends on it.
    const membership = (await pulled<{ party_id: number; status: string }>(business, "subscriptions")).find(
      ({ status }) => status === "active",
    );
    const member = await dataOf(api.getPartyById(Number(membership?.party_id)));
    const [form, view] = [new ReservationForm(page), new VoucherView(page)];

    await openScreen(page, "/reservation/index");
    await page.getByRole("button", { name: "Create Reservation" }).click();
    await form.pickParty(member.name);
    await form.pickPlace(bookedDay, "Hall", "06:00 AM");
    await form.pickSeats("A1");
    await expect(form.summary).toContainText(/Membership discount auto applied.*TOTAL:₹ 0.00/);
    await page.getByRole("button", { name: "Clear" }).first().click();
    // Without the membership's discount the seat costs 500 plus 18%.
    await expect(form.summary).toContainText("TOTAL:₹ 590.00");

    await form.markPaid();
    const setPrice = (seat_price: number) =>
      owner.call(`PUT blocks/${hall.id}`, { ...studioFields, name: "Hall", seat_price });
    await setPrice(600);
    await expect(page.getByText("The price has changed.")).toBeVisible();
    await expect(form.summary).toContainText("TOTAL:₹ 708.00");
    // A mark set for 590 must not pass for a payment of 708, so the change of price takes it off.
    await expect(form.summary.getByLabel("Mark as Paid")).not.toBeChecked();
    await setPrice(500);
    await expect(form.summary).toContainText("TOTAL:₹ 590.00");
    // Picking the member again brings back the discount that was cleared, as the 100% on the
    // invoice shows below.
    await form.pickParty(member.name);

    // This goes straight to the server, behind the open form, and takes the seat that the form
    // still holds.
    const taken = await book(owner, hall, member, { day: bookedDay, mode: "card" });
    await form.saveButton.click();
    await expect(page.getByText("This seat is not available")).toBeVisible();
    await form.pickSeats("A2");
    // One and not two: the seat that was lost has left the choice.
    await expect(page.getByRole("button", { name: "Select Seats (1)" })).toBeVisible();
    // The next number after the other desk's booking: the refused save used none up.
    await form.save(taken.id + 1);
    await expect(view.header).toContainText("Paid");
    const { reservation } = await owner.call<{ reservation: Reservation }>(`GET reservation/invoice/${taken.id + 1}`);
    await openScreen(page, viewPath("sales_invoice", reservation.voucher_id));
    await expect(view.sheet).toContainText(/\w Discount \(100%\)/);

    const payments = await pulled<PaymentRow>(business, "payments?limit=1000");
    // The other desk's booking is the one paid 590 by card, as the member's own was free; without
    // this payment it falls back to unpaid.
    await dataOf(api.deletePayment(Number(payments.find(({ amount, mode }) => amount === 590 && mode === "card")?.id)));
    await allPushed(page);
    await openScreen(page, `/reservation/invoice/${taken.id}`);
    await expect(view.header).toContainText("Unpaid");
    await view.button("Payments").click();
    const dialog = page.getByRole("dialog");
    await dialog.getByRole("button", { name: "Add Payment" }).click();
    await dialog.getByLabel("Mark as received").check();
    await page.keyboard.press("Enter");
    await expect(dialog).toBeHidden();
    await view.button("Payments").click();
    // One payment settles the whole amount, and no button is left to take it again.
    await expect(dialog).toContainText("Balance Amount₹ 0.00");
    await expect(dialog.getByRole("button", { name: "Add Payment" })).toBeHidden();
    await page.keyboard.press("Escape");

    await openScreen(page, "/slot/index");
    await page.getByRole("row", { name: "Hall 06:00 AM" }).click();
    await expect(dialog).toContainText("Available Seats6");
    await expect(dialog.locator("tbody tr")).toHaveCount(2);
    await page.keyboard.press("Escape");

    const blocks = new BlocksPage(page);
    const { id } = await addBlock(owner, { ...studioFields, name: "Annexe" }, 0);
    await openScreen(page, `/block/details/${id}`);
    await blocks.open("Edit");
    await blocks.fill({ Rows: "0" });
    await expect(dialog).toContainText("Enter a whole number from 1 to 25");
    await blocks.fill({ Rows: "4" });
    await blocks.submit();
    await expect(page.getByText("Seats: 12")).toBeVisible();
    await blocks.open("Edit Block");
    await blocks.fill({ "Seat Price": "550" });
    await blocks.submit();
    // Only the price was edited, and the settings offer just 5% by now, yet the block must come
    // back with 18%.
    expect((await readBlock(owner, id)).tax_code).toBe("GST_18");
    await page.getByRole("button", { name: "Delete" }).first().click();
    await page.getByRole("button", { name: "Yes, Delete" }).click();
    await expect(page.getByRole("navigation", { name: "Blocks" }).getByRole("button")).toHaveCount(3);

    // The answer to a booking is lost, and the clerk takes another seat: the first one holds, and is the only one.
    await openScreen(page, "/reservation/index");
    await page.getByRole("button", { name: "Create Reservation" }).click();
    await form.pickParty(member.name);
    await form.pickPlace(bookedDay, "Hall", "07:00 AM");
    await form.pickSeats("A1");
    await form.markPaid();
    // Only the first answer is dropped; the server has stored the booking by then, and the second
    // save hears of it.
    await page.route("**/reservation/party", (route) => route.fetch().then(() => route.abort()), { times: 1 });
    await form.saveButton.click();
    await expect(page.getByText("Network Error")).toBeVisible();
    await form.pickSeats("A2");
    await form.saveButton.click();
    await expect(page.getByText("The first save went through")).toBeVisible();
    await expect(form.saveButton).toBeHidden();
  });
});

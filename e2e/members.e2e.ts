/*
 * Runs a club's memberships through sale, payment, cancellation and renewal, on the screens and by
 * direct calls. Both tests begin with openGym, which stores a package, its monthly plan and the
 * paying party. The first follows two single members; its steps depend on their order, since the
 * server is stopped halfway and the payments, reports and refused cancellation are checked without
 * it before it starts again for a second terminal. The second sells one membership to a group of
 * two and checks visits, cards, the long bill, the renewal after a server restart and the exported
 * reports.
 */
import { createCanvas } from "@napi-rs/canvas";
import type { Page } from "@playwright/test";
import type { SubscriptionProductPayload } from "#shared/records/index.ts";
import { addDays, formatDate, today } from "#shared/time/dates.ts";
import { saleOf } from "#testing/membershipSale.ts";
import { pdfPages } from "#testing/pdfPages.ts";
import { acceptCrop, choose, downloadedBy } from "./pages/controls.ts";
import { ClubLists } from "./pages/members.ts";
import { NotificationsPage } from "./pages/notifications.ts";
import { PartyListPage } from "./pages/parties.ts";
import { ReportPage } from "./pages/reports.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import {
  type Api,
  allPushed,
  apiOf,
  dataOf,
  enterBusiness,
  expect,
  openScreen,
  synchronised,
  test,
} from "./support/business.ts";
import { picturesPrintedBy, scanPicture } from "./support/paper.ts";
import { addClubProduct, addCustomer, addMember } from "./support/records.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

test.use({
  flavor: "vestramolin",
  settings: { due_days: "5", color1: "#1a237e", color2: "#00897b", textColor: "#ffffff", is_membership_notify: 1 },
});

/** A monthly plan of 1,180 with GST, and a party to sell it to. */
async function openGym(api: Api) {
  // Fields of the caller come after the tax code and can replace it. The helper is handed back as
  // well, so that the second test's add-ons are taxed like the plan.
  const add = (fields: SubscriptionProductPayload) => addClubProduct(api, { tax_code: "GST_18", ...fields });
  const gym = await add({ name: "Gym, Pool", code: "GYM" });
  const monthly = { name: "Monthly", code: "MON", sale_price: 1000, parent_product: gym.id, sub_type: "plan" };
  const plan = await add({ ...monthly, plan: { interval: 1, interval_unit: "month" } });
  return { gym, plan, add, party: await addCustomer(api, "Nair Family", "9840000001") };
}

function portrait() {
  const canvas = createCanvas(300, 400);
  // Object.assign returns the drawing context it has just given a colour, so the rectangle can be
  // drawn in the same expression.
  Object.assign(canvas.getContext("2d"), { fillStyle: "#d9480f" }).fillRect(0, 0, 300, 400);
  return { name: "asha.png", mimeType: "image/png", buffer: canvas.toBuffer("image/png") };
}

/**
 * Fills the two fields and leaves the dialog open, so a test can add more before it saves.
 */
async function startMember(page: Page, name: string, mobile: string) {
  await page.getByRole("button", { name: "Create Member" }).click();
  await page.getByLabel("Member Name").fill(name);
  await page.getByLabel("Mobile Number").fill(mobile);
}

test("a member joins, pays in parts without the server, and is cancelled and taken back", async ({
  page,
  api,
  server,
  business,
  openTerminal,
}) => {
  const [lists, view, report] = [new ClubLists(page), new VoucherView(page), new ReportPage(page)];
  const club = await openGym(api);
  // Power Yoga is there to mislead: it contains the word typed below, yet "yoga" has to pick the
  // plan Yoga.
  for (const title of ["Power Yoga", "Yoga", "Strength"]) {
    const plan_days = [{ day_title: "Monday", training_plan_items: [{ name: "Warm-up" }] }];
    await dataOf(api.createTrainingPlan({ trainer_id: 1, title, type: "workout", is_dynamic: true, plan_days }));
  }

  await test.step("a member is made with a photo and two plans, and their mobile number is not given twice", async () => {
    const members = await lists.open("Members");
    await startMember(page, "Asha Nair", "9840000001");
    await lists.dialog.locator("input[type=file]").setInputFiles(portrait());
    await acceptCrop(page);
    await expect(page.getByRole("button", { name: "Remove" })).toBeVisible();
    await page.getByLabel("Weight", { exact: true }).fill("61.5");
    await page.getByRole("combobox", { name: "Select Training Plans" }).focus();
    // Enter takes the plan and stays in the form. Alt+Enter takes it and saves as well, which is
    // why no Save is pressed before the member is looked for in the list.
    for (const [plan, key] of [
      ["yoga", "Enter"],
      ["stre", "Alt+Enter"],
    ] as const) {
      await page.keyboard.type(plan);
      await page.keyboard.press(key);
    }
    await expect(members).toHaveText([/Asha Nair.*MBR\/.*61\.5 kg/]);

    await startMember(page, "Ravi Nair", "9840000001");
    await lists.press("Save");
    await expect(lists.dialog).toContainText("Phone number already exists");
    // dispatchEvent returns false when a listener cancelled the event, so false means that a
    // reload with the form unsaved would be held up by the browser's question.
    const mayReload = await page.evaluate(() => dispatchEvent(new Event("beforeunload", { cancelable: true })));
    expect(mayReload).toBe(false);
    await page.getByLabel("Mobile Number").fill("9840000002");
    await lists.press("Save");
    await expect(members).toHaveCount(2);
  });

  // The later member comes first in the list, which fixes the order of the two names here.
  const [ravi, asha] = await dataOf(api.getMember());
  const plans = await dataOf(api.getTrainingPlanbyMember({ memberId: Number(asha?.id) }));
  expect(plans.map(({ title }) => title).sort()).toEqual(["Strength", "Yoga"]);

  await test.step("progress is recorded and corrected, and a member without a membership can be deleted", async () => {
    await lists.openRecord("Members", "Ravi", "Member Progress");
    await lists.press("Add");
    await page.getByLabel("Height (cm)").fill("172");
    await page.getByRole("textbox", { name: "Weight (kg)" }).fill("80");
    await lists.press("Save");
    await page.getByRole("article").getByRole("button", { name: "Edit" }).click();
    await page.getByRole("textbox", { name: "Weight (kg)" }).fill("78.5");
    await lists.press("Save");
    await expect(page.getByRole("article")).toContainText("78.5 kg");
    // The member must be on the server before the deletion, and the deletion too before the
    // restore below, or the recycle bin would have nothing to bring back.
    await allPushed(page);
    await lists.openTab("Details");
    await lists.press("Delete", "Yes, Delete!");
    await expect(lists.rows("Members")).toHaveCount(1);
  });

  await test.step("the recycle bin brings a member back", async () => {
    await allPushed(page);
    await business.owner.call(`POST subscriptions-members/member-restore/${ravi?.id}`);
    await expect(lists.rows("Members")).toHaveCount(2);
  });

  expect(asha?.photo).toMatch(/^data:image\/png/);
  // saleOf takes the member under the key ravi, so the other member's id is passed there. The sale
  // is pushed before the server stops, and the next two steps work from what the terminal holds.
  await dataOf(api.createSubscription({ subscription: saleOf({ ...club, ravi: { id: Number(asha?.id) } }) }));
  await allPushed(page);
  await server.stop();

  await test.step("the bill is paid in two parts, one of them corrected", async () => {
    await lists.openRecord("Memberships", "Pending", "Invoice History");
    await lists.rows("Invoice History").click();
    await view.button("Payments").click();
    await view.addPayment(500);
    // The correction replaces the payment instead of adding to it: 1,180 less 400 leaves 780, not
    // 280.
    await lists.press("Edit");
    await view.payments.getByRole("textbox", { name: "Amount" }).fill("400");
    await page.keyboard.press("Enter");
    await expect(report.figure("Balance Amount")).toContainText("780.00");

    await lists.press("Add Payment");
    // One more than the 780 still open, and so refused. Marking the bill as received then pays the
    // remaining 780 in place of the typed 781.
    await view.payments.getByRole("textbox", { name: "Amount" }).fill("781");
    await page.keyboard.press("Enter");
    await expect(page.getByRole("alert").getByText("Amount exceeds the remaining balance.").last()).toBeVisible();
    await view.payments.getByRole("checkbox", { name: "Mark as received" }).check();
    await lists.press("Add Payment");
    await expect(lists.rows("Received Payments")).toHaveText([/400\.00/, /780\.00/]);
    // Both payments were numbered without the server, and the two numbers must still differ.
    const numbers = await lists.rows("Received Payments").locator("td:nth-child(2)").allInnerTexts();
    expect(new Set(numbers).size).toBe(2);
    await lists.close();
    await expect(view.sheet).toContainText(/Gym, Pool/);
    await expect(view.sheet).toContainText("Asha Nair");
  });

  await test.step("the membership is active, cannot be cancelled without the server, and all figures agree", async () => {
    await view.button("View Subscription").click();
    await expect(lists.dialog).toContainText(/Active.*Last Paid On/);
    await lists.press("Open member details");
    await expect(page.getByRole("region", { name: "Member Info" })).toBeVisible();
    await lists.press("Delete");
    await expect(page.getByText("This member is linked to a subscription and cannot be deleted.")).toBeVisible();
    await lists.press("Close");
    await lists.close();
    await expect(lists.rows("Memberships")).toHaveText([/Asha Nair.*Active.*15\/01\/27.*1,180\.00Paid/]);
    await expect(await lists.open("Invoices")).toHaveText([/1,180\.00.*1,180\.00Paid/]);
    expect((await report.download()).text).toMatch(/^ID,Date,Member.*\n\d+,[\d-]+,Asha Nair,.*,1180,1180,Paid,/);

    const [membership] = (await dataOf(api.getSubscriptionData({}))).data;
    await openScreen(page, `/subscription/subscriptionDetail/${membership?.id}`);
    await view.button("Cancel Subscription").click();
    await expect(page.getByText("Error submitting subscription")).toBeVisible();

    const ledger = await new PartyListPage(page).openDetails("customer", "Nair Family", "Ledger(Statement)");
    // The ledger is the paying party's, not the member's: 1,180 billed less 400 and 780 received
    // is nothing.
    await expect(ledger.getByRole("row", { name: "Closing Balance" })).toContainText("₹ 0.00");
    await lists.close();
    await openScreen(page, "/reports/planSummary");
    // Cell texts run together here, so the end of the pattern is the amount 1,180.00 followed by
    // 0%.
    await expect(report.rows).toHaveText([/Monthly1100₹ 1,180\.000%/]);
  });

  await test.step("a second terminal shows the same, and follows a cancellation, and its sale is announced", async () => {
    await server.start();
    await allPushed(page);
    // This sign-in is given the subscription right alone, and the member's Delete button must be
    // missing on the second terminal.
    await addStaff(server, business, ["subscription"]);
    const desk = new ClubLists((await openTerminal()).page);
    await enterBusiness(desk.page, server, STAFF_PHONE);
    const there = await desk.open("Memberships");
    await expect(there).toHaveText([/Asha Nair.*Active.*1,180\.00Paid/]);

    await lists.openRecord("Memberships", "Active");
    await lists.press("Cancel Subscription", "Cancel");
    await expect(there).toContainText("Cancelled");
    await lists.press("Reactive");
    await expect(lists.dialog).toContainText(/No bill comes until \d\d-\d\d-\d{4}\./);
    // The opened dialog has a button with the same name as the one that led to it, so the search
    // is narrowed to the dialog.
    await page
      .getByRole("dialog", { name: "Reactivate Subscription" })
      .getByRole("button", { name: "Reactive" })
      .click();
    await expect(there).toContainText("Active");
    await desk.openRecord("Memberships", "Active");
    const cycle = (on: ClubLists) => on.dialog.getByRole("region", { name: "Billing Cycle" });
    // The other terminal's text is read once, and this one is retried until it equals it.
    // useInnerText makes the check read the page as innerText does; the default textContent could
    // differ in line breaks and spaces.
    await expect(cycle(lists)).toHaveText(await cycle(desk).innerText(), { useInnerText: true });

    await desk.press("Open member details");
    await expect(desk.page.getByRole("img", { name: "Member Photo" })).toBeVisible();
    await expect(desk.page.getByRole("button", { name: "Delete" })).toHaveCount(0);

    await lists.close();
    // The page is moved to another list first, so the memberships seen afterwards were opened by
    // the click on the notification.
    await lists.open("Members");
    // Begins in a week with 200 of 1,180 paid, which the next step needs for a membership that has
    // not started.
    const subscription = saleOf(
      { ...club, ravi: { id: Number(ravi?.id) } },
      {
        paid_amount: 200,
        start_date: addDays(today(), 7),
      },
    );
    await dataOf(apiOf(desk.page).createSubscription({ subscription }));
    await new NotificationsPage(page).toast("New membership").click();
    await expect(lists.rows("Memberships")).toHaveText([/Ravi Nair/, /Asha Nair/]);
  });

  await test.step("one that has yet to begin is cancelled, owes nothing and cannot be reactivated", async () => {
    await lists.openRecord("Memberships", "Ravi Nair");
    await lists.press("Cancel Subscription", "Cancel");
    await expect(lists.dialog).toContainText("Cancelled");
    await expect(lists.dialog.getByRole("button", { name: "Reactive" })).toHaveCount(0, synchronised);
    await lists.close();
    // Cancelled before its start, the sale is taken back by a credit note. Of its 1,180, 980
    // settles the unpaid rest of the bill, which therefore reads Paid, and the 200 already
    // received stays open on the note.
    await expect(lists.rows("Memberships", "Ravi Nair")).toContainText("Paid");

    const notes = new VoucherList(page);
    await notes.open("credit_note");
    await notes.rows.click();
    await view.button("Payments").click();
    await expect(report.figure("Balance Amount")).toContainText("₹ 200.00");
    await expect(lists.rows("Received Payments")).toHaveText([/Set off: SI.*₹ 980.00/]);
  });
});

test("a group has its cards, its visits, its renewal, its printed bill and its reports", async ({
  page,
  api,
  server,
  business,
}) => {
  const [lists, view, report] = [new ClubLists(page), new VoucherView(page), new ReportPage(page)];
  const club = await openGym(api);
  const ravi = await addMember(api, "Ravi Nair", "9840000011", "MBR/1");
  const uma = await addMember(api, "Uma Nair", "9840000012", "MBR/2");
  const extras = [];
  // Each add-on costs 118 with GST, so thirty come to 3,540, and with the plan's 1,180 the bill is
  // the 4,720 paid below. Thirty-one lines also make it too long for one page.
  for (let serial = 1; serial <= 30; serial++) {
    const extra = {
      name: `Class ${serial}`,
      code: `C${serial}`,
      sale_price: 100,
      parent_product: club.gym.id,
      sub_type: "addon",
    };
    extras.push(await club.add({ ...extra, addon: { type: "one-time", interval_unit: "month" } }));
  }
  const group = { member_id: null, group_members: [ravi.id, uma.id], products: [club.plan, ...extras] };
  // Started 31 days ago, so the first month is over and a renewal is due.
  const subscription = saleOf({ ...club, ravi }, { ...group, start_date: addDays(today(), -31), paid_amount: 4720 });
  const sold = await dataOf(api.createSubscription({ subscription }));
  await allPushed(page);
  // The second visit runs past midnight and has to count as 30 minutes, from 23:40 to 00:10, not
  // as a negative time.
  for (const [member, time, time_out] of [
    [ravi, "06:00:00", "07:30:00"],
    [uma, "23:40:00", "00:10:00"],
  ] as const) {
    const visit = { member_id: member.id, subscription_id: sold.id, attendance_date: today(), time, time_out };
    await business.owner.call("POST subscriptions/attendance", visit);
  }

  await test.step("each member has their own visits, and a card whose code reads back", async () => {
    const card = page.getByRole("img", { name: "Membership card", exact: true });
    // The card is a data URL; what follows the comma is the base64 picture, which is decoded and
    // scanned.
    const codeOfCard = async () =>
      scanPicture(Buffer.from(String((await card.getAttribute("src"))?.split(",")[1]), "base64"));
    await lists.openRecord("Memberships", "Ravi Nair 9840000011 +1 more", "Attendance");
    await expect(report.figure("Avg Hours")).toContainText("1 hr 30 min");
    await expect.poll(codeOfCard).toEqual(["QRCode MBR/1"]);
    await choose(lists.dialog, "Select Member", "Uma Nair");
    await expect(report.figure("Avg Hours")).toHaveText(/Hours30 min/);
    await expect.poll(codeOfCard).toEqual(["QRCode MBR/2"]);

    await lists.close();
    // The new number has to leave the card alone until Regenerate is confirmed.
    await dataOf(api.editMember({ id: uma.id, member: { member_id: "MBR/22" } }));
    await allPushed(page);
    await lists.openRecord("Memberships", "Ravi Nair 9840000011 +1 more", "Attendance");
    await choose(lists.dialog, "Select Member", "Uma Nair");
    await expect.poll(codeOfCard, "a card stays as it was drawn").toEqual(["QRCode MBR/2"]);
    await lists.press("Regenerate", "Yes");
    await expect.poll(codeOfCard).toEqual(["QRCode MBR/22"]);
    expect(await pdfPages(await downloadedBy(lists.dialog.getByRole("button", { name: "Download" })))).toHaveLength(1);
    const [printed] = await picturesPrintedBy(page, () => lists.press("Print"));
    expect(await scanPicture(printed)).toEqual(["QRCode MBR/22"]);
    await lists.close();

    await lists.openRecord("Members", "Uma Nair", "Attendance");
    await choose(lists.dialog, "Select Subscription", sold.subscription_number);
    await expect(report.figure("Entries")).toHaveText("Entries1");
    await lists.close();
    await openScreen(page, "/member/attendance");
    await page.getByRole("button", { name: `${formatDate(today())} Present 2 Absent 0` }).click();
    await expect(lists.rows("Attendance")).toHaveText([/Ravi.*1 hr 30 mins/, /Uma.*11:40 PM12:10 AM30 mins/]);
  });

  await test.step("the long first bill names package and members, and goes on over further pages", async () => {
    await openScreen(page, `/subscription/invoiceHistory/${sold.subscription_voucher?.voucher_id}`);
    for (const layout of ["Theme1", "Theme2", "Default"]) {
      await choose(page, "Layout", layout);
      await expect(page.getByRole("region", { name: "Member", exact: true })).toContainText(/Ravi Nair\s+Uma Nair/);
      await expect(page.getByRole("article").getByText("Package - Gym, Pool")).toHaveCount(31);
      await expect(page.getByRole("article")).toContainText("FOUR THOUSAND SEVEN HUNDRED TWENTY RUPEES ONLY");
    }
    expect((await picturesPrintedBy(page, () => view.button("Print PDF").click())).length).toBeGreaterThan(1);
  });

  await test.step("after the server's renewal the list no longer reads Paid", async () => {
    // The renewal is expected after the server starts anew; its bill of 1,180 is not yet paid,
    // which turns the group's Paid into Unpaid.
    await server.stop();
    await server.start();
    const row = await lists.open("Memberships");
    await expect(row).toContainText("Unpaid", synchronised);
    await page.getByRole("button", { name: "Include past dues" }).click();
    await lists.openRecord("Members", "Uma Nair", "Subscription");
    await expect(lists.rows("Subscription")).toContainText("Unpaid");
    await lists.close();
  });

  await test.step("each report exports", async () => {
    // The renewal shows in the totals: the plan was billed twice, 2,360, while the one-time
    // add-ons count once, which gives 4,720 and 1,180, or 5,900, for the package. In the bills
    // report 590 is half of 1,180, for a group of two.
    const files: [tab: string, content: RegExp][] = [
      ["Package Summary", /^Package,Plan,Addon,Subscriptions,Revenue\n"Gym, Pool",Monthly,"Class 1, .*",1,₹ 5900$/],
      ["Plan Summary", /\nMonthly,1,1,,,2360,$/],
      ["Attendance Summary", /\nMBR\/1,Ravi Nair,1.5,01:30:00\nMBR\/22,Uma Nair,0.5,00:30:00$/],
      ["Day Wise Attendance Summary", /,Ravi Nair,1 h 30 min\n.*,Uma Nair,30 min$/],
      [
        "Active Members Summary",
        /"Status: active",""(,""){3}\n.*\n"Gym, Pool","Ravi Nair",.*"pre due"\n"Gym, Pool","Uma Nair"/,
      ],
      ["Bills Report", /\n"Gym, Pool","Monthly","Ravi Nair",.*"590","\d+","Upcoming"/],
    ];
    await openScreen(page, "/reports/packageSummary");
    for (const [index, [tab, content]] of files.entries()) {
      await report.openTab(tab);
      // The last two tabs are set to the whole time span; the first four are read with the period
      // they open with.
      if (index > 3) await choose(page, "Period", "All Time");
      // A download before the rows are there could hold an empty report.
      await expect(report.rows.first()).toBeVisible();
      expect((await report.download()).text, tab).toMatch(content);
    }
  });
});

/*
 * Walks through the screens of two editions, billing and club, and saves screenshots of them under
 * docs/pictures. A picture needs its screen filled and settled first, so the steps enter orders,
 * sales and bookings, wait for a part of the screen that shows its data has come, and then take
 * the shot. The clock is set late in a month, and the periods and dates chosen further down depend
 * on it.
 */
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { addBlock, book, courtFields, studioFields } from "#testing/bookings.ts";
import { saleOf } from "#testing/membershipSale.ts";
import { ReservationCalendar } from "../pages/bookings.ts";
import { button, choose, chooseFromMenu, pickByKeys } from "../pages/controls.ts";
import { CounterPage } from "../pages/counter.ts";
import { MembershipForm } from "../pages/membershipForm.ts";
import { ReportPage } from "../pages/reports.ts";
import { VoucherForm } from "../pages/voucherForm.ts";
import { VoucherList, VoucherView } from "../pages/vouchers.ts";
import { allPushed, dataOf, expect, openScreen, test } from "../support/business.ts";
import { addCustomer, addMember } from "../support/records.ts";

/**
 * Clicking the heading takes focus and pointer off the control that was used last. The wait lets
 * loaders, busy parts and alerts go, so that none of them ends up in the picture.
 */
async function take(page: Page, name: string): Promise<void> {
  await page.getByRole("heading", { level: 1 }).click();
  await expect(page.locator(".mantine-Loader-root, [aria-busy=true], [role=alert]")).toHaveCount(0);
  await page.screenshot({ path: join(import.meta.dirname, `../../docs/pictures/${name}.png`), animations: "disabled" });
}

test.use({
  sampleData: true,
  // Late in a month, so that the charts are full, and before the evening's slots.
  startsAt: "2026-11-26T16:00",
  settings: {
    bank: "Cauvery Bank",
    branch_name: "Mylapore",
    account_number: "50100234567891",
    ifsc_code: "CAUV0001234",
    terms_and_conditions: "Payment is due within 30 days.",
    invoice_theme: 7,
    invoice_color: "professional_indigo",
  },
});

test("the pictures of the billing edition", async ({ page, api }) => {
  const [form, list, view] = [new VoucherForm(page), new VoucherList(page), new VoucherView(page)];
  const [counter, report] = [new CounterPage(page), new ReportPage(page)];

  await form.open("sales_invoice");
  await form.chooseParty("Annapurna Caterers");
  const order = { "Basmati Rice": 12, "Groundnut Oil": 20, "Dishwash Liquid": 10 };
  for (const [item, quantity] of Object.entries(order)) await form.addLine({ item, quantity });
  await form.amount.fill("5000");
  await take(page, "invoice-form");

  // Saving answers the number, by which the invoice is then found in the list.
  const number = await form.save();
  await list.open("sales_invoice");
  await list.row(number).click();
  await expect(view.sheet).toContainText("Annapurna Caterers");
  await take(page, "invoice-view");

  const basket = /Atta|Assam Tea|Cookies|Detergent|LED Bulb|Cashew/;
  const codes = (await dataOf(api.getProducts())).data
    .filter(({ name }) => basket.test(name))
    .map(({ code }) => `${code}`);
  await counter.open();
  // The first two codes are scanned once more, which gives these goods a quantity of 2.
  await counter.scan(...codes, ...codes.slice(0, 2));
  await counter.chooseCustomer("Priya Nair");
  await counter.press("F7");
  await take(page, "point-of-sale");
  await counter.save();

  await openScreen(page, "/reports/gstr1Sales");
  await choose(page, "Period", "Last Month");
  await chooseFromMenu(page, "View Options", "GST Portal View");
  await expect(report.figure("Total Taxable Value:")).toBeVisible();
  await expect(report.rows.first()).toBeVisible();
  await take(page, "gstr1");

  await openScreen(page, "/dashboard/sales");
  await expect(page.getByRole("heading", { name: "Dashboard" })).toBeVisible();
  await choose(page, "Period", "Last Month");
  // Counted from 0, so at least 21 bars have to be in the chart before the shot.
  await expect(page.locator(".recharts-bar-rectangle").nth(20)).toBeAttached();
  await take(page, "dashboard");
});

test.describe(() => {
  // An option given here replaces the outer one whole, so the bank details and the theme above do
  // not hold for the club, while sampleData and startsAt still do.
  test.use({ flavor: "vestramolin", settings: { business_name: "Kaveri Fitness" } });

  test("the pictures of the club", async ({ page, api, business }) => {
    const products = await dataOf(api.getSubscriptionProducts());
    // Looked up by code in a fixed order, the gym first and its plan second. Either may be
    // undefined, which the check below turns into a plain error.
    const [gym, plan] = ["DEMOGYM", "DEMOGYM3"].map((code) => products.find((product) => product.code === code));
    const party = await addCustomer(api, "Meera Iyer", "9000000001");
    if (!gym || !plan) throw new Error("The sample data has no package");
    // Three members are billed to one party. The index ends both the phone number and the member
    // code, M0 to M2, so that no two members are alike.
    for (const [index, member_name] of ["Meera", "Arjun", "Kavya"].entries()) {
      const member = await addMember(api, member_name, `900000001${index}`, `M${index}`);
      const sale = saleOf({ gym, plan, party, ravi: member });
      await dataOf(
        api.createSubscription({ subscription: { ...sale, start_date: "2026-11-26", paid_amount: sale.grand_total } }),
      );
    }
    // Comes before the reload, so that the dashboard is not read again while sales are still on
    // their way.
    await allPushed(page);
    await page.reload();
    await expect(page.locator(".recharts-bar-rectangle").first()).toBeAttached();
    await expect(page.getByRole("button", { name: "Total Slots" })).toBeVisible();
    await take(page, "club-dashboard");

    // The day after the one on which the clock starts, so its slots are still ahead.
    const day = "2026-11-27";
    const blocks = [
      { fields: { ...studioFields, name: "Yoga" }, slotCount: 6, booked: [0, 1, 4] },
      { fields: { ...courtFields, name: "Squash" }, slotCount: 8, booked: [0, 2, 3, 6] },
      { fields: { ...courtFields, name: "Tennis" }, slotCount: 7, booked: [1, 5] },
    ];
    for (const { fields, slotCount, booked } of blocks) {
      const block = await addBlock(business.owner, fields, slotCount);
      // The numbers in booked are positions among the slots of the block: 0, 1 and 4 of the six
      // yoga slots are taken, and three stay free. Each slot becomes a booking of its own.
      for (const { id } of block.block_slots.filter((_, index) => booked.includes(index))) {
        await book(business.owner, block, party, { day, slotIds: [id] });
      }
    }
    await page.reload();
    await new ReservationCalendar(page).open(day);
    await expect(button(page, "Book").first()).toBeVisible();
    await take(page, "booking-calendar");

    const form = new MembershipForm(page);
    await form.open();
    await pickByKeys(page, "Priya Nair");
    await form.pickPlan("Gym Membership", "Quarterly");
    for (const [name, item] of Object.entries({ "+ Add Addon": "Locker", "+ Add Setup Fees": "Joining Fee" })) {
      await page.getByRole("button", { name }).press("Enter");
      await pickByKeys(page, item);
    }
    await take(page, "membership-sale");
  });
});

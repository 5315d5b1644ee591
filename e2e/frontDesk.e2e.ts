/*
 * Plays a day at the desk of a club: members check in and out, the dashboard counts them, and a
 * staff member without rights does the same from a second terminal. openClub sets up the
 * memberships, and one test then runs through steps that build on each other. The visits of one
 * step are the open, closed or overlapping visits of the next, and the page's clock stays where
 * the last step set it. The server is stopped at the very end, since the earlier steps need it.
 */
import type { Page } from "@playwright/test";
import { serverAwayMessage } from "#shared/errors.ts";
import type { AttendanceDays } from "#shared/records/index.ts";
import { addDays, today } from "#shared/time/dates.ts";
import { saleOf } from "#testing/membershipSale.ts";
import { saveSettings } from "#testing/server.ts";
import { CheckInDialog } from "./pages/checkIn.ts";
import { figure } from "./pages/controls.ts";
import { allPushed, apiOf, dataOf, enterBusiness, expect, test } from "./support/business.ts";
import { addCustomer, addMember, addMembership } from "./support/records.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

/**
 * Three memberships of ₹ 500: Uma's unpaid, a paid one of hers and Ravi's since yesterday, and Ravi's from tomorrow on with
 * ₹ 200 paid.
 */
async function openClub(page: Page) {
  const api = apiOf(page);
  const party = await addCustomer(api, "Uma", "9000000002");
  const { owner: gym, plan, member: uma, membership: unpaid } = await addMembership(page, party.id);
  const ravi = await addMember(api, "Ravi", "9000000003", "M2");
  // The sales made here share gym, plan, party and Ravi; terms holds what sets one apart.
  const sell = (terms: Parameters<typeof saleOf>[1]) =>
    dataOf(api.createSubscription({ subscription: saleOf({ gym, plan, party, ravi }, terms) }));
  // One membership for two people, so member_id is null and both are listed in group_members. It
  // starts yesterday so that it covers the visit that begins before midnight.
  const group = await sell({
    member_id: null,
    group_members: [uma.id, ravi.id],
    start_date: addDays(today(), -1),
    paid_amount: 500,
  });
  const partPaid = await sell({ paid_amount: 200, start_date: addDays(today(), 1) });
  // The test goes on to cancel one of these memberships by a call to the server, so they have to
  // be there first.
  await allPushed(page);
  return { uma, ravi, unpaid, group, partPaid };
}

test.use({ flavor: "vestramolin" });

test("members check in and out, and the club's dashboard counts them", async ({
  page,
  server,
  business,
  openTerminal,
}) => {
  const { uma, ravi, unpaid, group, partPaid } = await openClub(page);
  // The cancellation goes straight to the server, past the page, which is therefore reloaded
  // before its figures are read.
  await business.owner.call(`DELETE subscriptions/subscription-cancell/${partPaid.id}`);
  await page.reload();
  const [day, dayBefore] = [today(), addDays(today(), -1)];
  const dialog = new CheckInDialog(page);
  // Without exact, a region would match if its name merely contained the word.
  const todayCards = page.getByRole("region", { name: "Today", exact: true });

  await test.step("the figures of the month", async () => {
    // Collected is 500 + 200 = 700. Billed is 500 + 500 + 200 = 1,200, as the cancelled membership
    // counts with just the ₹ 200 paid on it. That leaves 500 pending, and 700 of 1,200 is the
    // 58.33% below.
    const figures = {
      "Membership revenue": "₹ 700↑ ₹ 700",
      "Active Members": "1↑ 1",
      "Renewals Due": "1₹ 500",
      "New Members": "3↑ 3",
      Active: "1",
      New: "3",
      Cancelled: "1",
      Billed: "₹ 1,200",
      Collected: "₹ 700",
      Pending: "₹ 500",
    };
    for (const [name, shown] of Object.entries(figures)) {
      // A plain string has to match the whole text, so label and value are joined: "Active1"
      // cannot be met by the card "Active Members".
      await expect(figure(page, name)).toHaveText(name + shown);
    }
    await expect(page.getByText("58.33%")).toBeVisible();
    await expect(todayCards).toContainText("You’ve earned ₹ 700.00 in revenue.");
    await expect(todayCards).toContainText("You have 1 bill(s) due worth ₹ 500.00.");
    await expect(todayCards).toContainText("No check-ins recorded so far.");
  });

  await test.step("two of one group come and go separately, one across midnight", async () => {
    // The two visits overlap, so a check-out that closed the wrong member's visit would show in
    // the report.
    const steps = [
      [`${dayBefore}T23:30`, "Uma", "Check In", "checked in"],
      [`${day}T00:10`, "Ravi", "Check In", "checked in"],
      [`${day}T00:20`, "Uma", "Check Out", "checked out"],
      [`${day}T01:00`, "Ravi", "Check Out", "checked out"],
    ] as const;
    for (const [moment, name, action, outcome] of steps) {
      await page.clock.setFixedTime(new Date(moment));
      await dialog.open();
      await dialog.choose(name, String(group.subscription_number));
      // The second click must not record a second visit. The report below would show it, because
      // toMatchObject also compares the length of arrays.
      await dialog.button(action).dblclick();
      await expect(page.getByText(`${name} ${outcome} successfully`)).toBeVisible();
    }
    const { data } = await business.owner.call<AttendanceDays>("GET subscriptions/get-attendance-reports-by-date");
    // Uma stays from 23:30 to 00:20 and Ravi from 00:10 to 01:00, 50 minutes each, and hours holds
    // that 50. A visit belongs to the day it began, so Uma's counts for yesterday and today's card
    // shows one member.
    expect(data).toMatchObject([
      { date: dayBefore, attendances: [{ member_id: uma.id, hours: 50 }] },
      { date: day, attendances: [{ member_id: ravi.id, hours: 50 }] },
    ]);
    await expect(todayCards).toContainText("1 member(s) checked in.");
  });

  await test.step("with auto checkout, Check Out shows only for a visit that was left open", async () => {
    // The clock still stands at 01:00, so this visit is 20 minutes old and the limit of one hour
    // has not closed it.
    const visit = { member_id: uma.id, subscription_id: group.id, attendance_date: day, time: "00:40:00" };
    await business.owner.call("POST subscriptions/attendance", visit);
    await saveSettings(business, { auto_checkout_enable: 1, auto_checkout_hours: 1 });
    await page.reload();
    await dialog.open();
    await expect(dialog.root).toContainText("checked out after 1h 0m.");
    await dialog.choose("Ravi", String(group.subscription_number));
    // Waiting for Check In first makes sure that the dialog has dealt with Ravi before the absence
    // of Check Out is tested.
    await expect(dialog.button("Check In")).toBeEnabled();
    await expect(dialog.button("Check Out")).toBeHidden();
    await dialog.choose("Uma", String(group.subscription_number));
    await dialog.button("Check Out").click();
    await expect(page.getByText("Uma checked out successfully")).toBeVisible();
  });

  await test.step("staff see only the check-in and the slots, and need no right for them", async () => {
    await addStaff(server, business, []);
    const desk = (await openTerminal()).page;
    const closed = { id: 1, block_id: 1, start_time: "18:00", end_time: "19:00", forcedStatus: "Closed" };
    // Set up before the business is entered, so that the first request for slots is caught too.
    // The real answer keeps its status and headers, and its body becomes the one closed slot.
    await desk.route("**/slots?day=*", async (route) =>
      route.fulfill({ response: await route.fetch(), json: { slots: [closed] } }),
    );
    await enterBusiness(desk, server, STAFF_PHONE);
    // A list has to match in number and order, so a further section on the staff's dashboard would
    // fail here.
    await expect(desk.getByRole("heading", { level: 2 })).toHaveText([
      "Membership Attendance",
      "Today's Slot Overview",
    ]);
    await desk.getByRole("button", { name: "Booked" }).click();
    await expect(desk.getByRole("dialog", { name: "Today's Slots" })).toContainText("No Booked Slots");
    await desk.keyboard.press("Escape");
    await desk.getByRole("button", { name: "Total Slots" }).click();
    await expect(desk.getByRole("dialog", { name: "Today's Slots" })).toContainText("Closed6:00 PM");
    await desk.keyboard.press("Escape");

    // 00:30 lies within Ravi's visit from 00:10 to 01:00, so a new check-in is refused. He is
    // picked by M2, the member number from openClub.
    await desk.clock.setFixedTime(new Date(`${day}T00:30`));
    const atDesk = new CheckInDialog(desk);
    await atDesk.open();
    await atDesk.choose("M2", String(group.subscription_number));
    await atDesk.button("Check In").click();
    await expect(desk.getByText("Ravi already has an attendance record for this time period.")).toBeVisible();
  });

  await test.step("a pending or cancelled membership is refused, and so is any without the server", async () => {
    await page.getByRole("button", { name: "Quick Add" }).click();
    await page.getByRole("menuitem", { name: "Manual Attendance" }).click();
    // Ravi's membership is also part paid and starts tomorrow, but the reason expected is the
    // cancellation.
    for (const [name, { subscription_number }, reason] of [
      ["Uma", unpaid, /Balance Amount₹ 500.00.*Payment is pending/],
      ["Ravi", partPaid, "has been cancelled"],
    ] as const) {
      await dialog.choose(name, String(subscription_number));
      await expect(dialog.root).toContainText(reason);
      await expect(dialog.button("Check In")).toBeDisabled();
    }
    await server.stop();
    // This membership was accepted in the earlier steps, so the stopped server is what makes the
    // difference.
    await dialog.choose("Uma", String(group.subscription_number));
    await expect(dialog.root).toContainText(serverAwayMessage);
    await dialog.button("Close").click();
    await page.getByRole("button", { name: "Refresh" }).click();
    await expect(todayCards).toContainText("Check-ins could not be loaded.");
  });
});

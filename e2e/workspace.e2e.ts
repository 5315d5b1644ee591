/*
 * Tests what surrounds the daily screens: notifications, updates, diagnostics, the sidebar,
 * loading failures, remote sign-out and staff rights. Conditions that a browser cannot produce by
 * itself are brought about from outside, by writing the terminal's data files, sending events over
 * its socket, stopping the server or changing the accounts. Such a change takes effect when
 * something reads it, so it is followed by a start, a restart or a reload before the screen is
 * checked.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Page, WebSocketRoute } from "@playwright/test";
import type { EventChannel, EventPayload } from "#shared/bridge/events.ts";
import { serverAwayMessage } from "#shared/errors.ts";
import type { Permission } from "#shared/permissions.ts";
import { saleOrder } from "#testing/vouchers.ts";
import { button, choose, press } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { NotificationsPage } from "./pages/notifications.ts";
import { AccountMenu, signInHeading } from "./pages/signIn.ts";
import { allPushed, apiOf, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { changeAccounts } from "./support/localServer.ts";
import { addGoods } from "./support/records.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

function writeDataFile(dataDir: string, path: string, content: object): void {
  const file = join(dataDir, "vorn", path);
  // A fresh terminal may not have made this folder yet; recursive also makes it no error when the
  // folder exists.
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(content));
}

/** Lets a test send the page events in the back end's name: the browser host has no updater that would. */
async function tapBridge(page: Page) {
  let socket: WebSocketRoute | undefined;
  // Playwright routes just the sockets opened after this call, so the page is reloaded below. With
  // no message handlers set, connectToServer passes traffic on both ways, and the test's events
  // merely join it.
  await page.routeWebSocket(/./, (route) => {
    route.connectToServer();
    // Each new connection replaces the last, so publish still reaches the page after a terminal
    // restart.
    socket = route;
  });
  await page.reload();
  await expect(new AccountMenu(page).toggle).toBeVisible();
  // The payload is typed as a rest tuple, so a channel without one, such as update-not-available,
  // is published by its name alone. With no connection yet, the event is silently dropped.
  return <C extends EventChannel>(channel: C, ...[payload]: EventPayload<C>) =>
    socket?.send(JSON.stringify({ id: -1, name: "publish", argument: { channel, payload } }));
}

test.describe("with notices of new vouchers switched on", () => {
  test.use({ settings: { is_order_notify: "1" } });

  // Two terminals of one business are open: page watches, and counter does the work. Nothing on
  // page is reloaded before the restart, so what appears there has come by itself.
  test("another terminal's work reaches the open list, a toast, the badge and the centre", async ({
    page,
    terminal,
    openTerminal,
    server,
  }) => {
    const counter = (await openTerminal()).page;
    await enterBusiness(counter, server);
    const sell = (voucher_number: string) =>
      dataOf(
        apiOf(counter).saveSalesOrder({ saleOrder: saleOrder({ voucher_number, party: { name: "Asha Traders" } }) }),
      );
    const notifications = new NotificationsPage(page);

    await openScreen(page, "/setting/category");
    await expect(page.getByRole("table", { name: "Categories" })).toBeVisible();
    await apiOf(counter).createCategory({ category: { name: "Spices", type: "product" } });
    await expect(page.getByRole("row", { name: "Spices" })).toBeVisible();

    await sell("INV/1");
    await expect(notifications.toast("#INV/1 • Asha Traders • ₹1,000.00")).toBeVisible();
    await expect(notifications.badge).toHaveText("1");
    await sell("INV/2");
    await expect(notifications.badge).toHaveText("2");
    // Opening the toast reads that one notice, so the badge falls from 2 to 1. The counter has no
    // badge, since its own vouchers are not announced to it.
    await notifications.toast("#INV/2").click();
    await expect(notifications.badge).toHaveText("1");
    await expect(new NotificationsPage(counter).badge).toHaveCount(0);

    // The restart shows that the history and what was read are kept: INV/1 is the one notice still
    // unread, so the press below finds a single match.
    await terminal.restart();
    await notifications.open();
    await expect(notifications.rows).toHaveText([/#INV\/2/, /#INV\/1/]);
    await press(page, "New voucher, unread");
    await expect(notifications.badge).toHaveCount(0);
  });
});

test("the centre pages, filters, clears and restores a long history, also offline", async ({
  page,
  terminal,
  server,
  business,
}) => {
  const notifications = new NotificationsPage(page);
  // Entries are stored with a business and a user, so the signed-in user's id is needed for the
  // centre to show them.
  const userId = String((await dataOf(apiOf(page).getUserDetails()))[0]?.user);
  // Every tenth of the 31 entries is a summary: 0, 10, 20 and 30, four in all. Entries 0 to 2 are
  // unread, which makes a badge of 3 with one unread summary. They lie seven hours apart, newest
  // first, so the order is certain.
  const entries = Array.from({ length: 31 }, (_, index) => {
    const created_at = new Date(Date.now() - index * 7 * 3_600_000).toISOString();
    const about =
      index % 10 === 0
        ? { type: "sales_summary", title: "Yesterday's Summary", message: "Sales: ₹18,420.00 · Payments: ₹9,300.00" }
        : { type: "low_stock", title: "Low Stock Alert", message: `Toor Dal 1 kg • ${index} PCS left` };
    const account = { tenant_id: String(business.tenantId), user_id: userId };
    return {
      id: `event-${index}`,
      ...account,
      ...about,
      created_at,
      received_at: created_at,
      read_at: index > 2 ? created_at : null,
    };
  });
  // The file is planted while the terminal is stopped, so that the next start reads it.
  await terminal.stop();
  writeDataFile(terminal.dataDir, "notifications/notification_history.json", { version: 1, notifications: entries });
  await terminal.start();

  await notifications.open();
  // A page holds 30 entries, so 31 is the smallest history that needs the button.
  await expect(notifications.rows).toHaveCount(30);
  await press(page, "Show more notifications");
  await expect(notifications.rows).toHaveCount(31);

  await server.stop();
  await choose(page, "Notification type", "Summary");
  await expect(notifications.rows).toHaveCount(4);
  await press(page, "Yesterday's Summary, unread");
  // The summary's screen needs the server. A failed opening leaves the entry unread, and the badge
  // stays at 3.
  await expect(page.getByText(serverAwayMessage)).toBeVisible();
  await expect(notifications.badge).toHaveText("3");

  await press(page, "Clear all");
  // Clearing covers the whole history of 31 although the filter shows four. Undo brings it back
  // with the filter still set, hence four rows again.
  await expect(page.getByRole("dialog")).toContainText("clear all 31 notifications?");
  await press(page, "Yes");
  await expect(page.getByText("No notifications")).toBeVisible();
  await press(page, "Undo");
  await expect(notifications.rows).toHaveCount(4);

  await server.start();
  await press(page, "Yesterday's Summary, unread");
  await expect(page).toHaveURL(/dashboard\/sales/);
  // With the server back the same entry opens, and now it counts as read: 3 becomes 2.
  await expect(notifications.badge).toHaveText("2");
});

test("a failed check for updates blocks nothing, and a pending update leads to the restart", async ({
  page,
  terminal,
  server,
}) => {
  // The goods are added while the server runs; the offline bill further down sells this Tea by its
  // code 101 for 20.
  await addGoods(page, [["Tea", "101", 20]]);
  const publish = await tapBridge(page);
  const dialog = page.getByRole("dialog", { name: "App Update" });
  publish("update-error", { message: "No route to host" });
  await expect(page.getByText("No route to host")).toBeVisible();
  // A failed check is told in passing and must not raise the dialog.
  await expect(dialog).toHaveCount(0);

  // The update is required but not downloaded, the case in which the dialog could hold up billing.
  const pending = { required: true, downloaded: false, version: "2.0.0", releaseName: null, releaseDate: null };
  publish("update-available", pending);
  await expect(dialog).toContainText("Version 2.0.0");
  // Escape must not keep the dialog from showing the count that follows.
  await page.keyboard.press("Escape");
  publish("update-sync-blocked", { pendingCount: 3 });
  await expect(dialog).toContainText("3 item(s) are still pending in sync queue.");
  // It cannot be had now, so billing goes on until the feed answers again.
  await press(page, "Later");
  await expect(dialog).toHaveCount(0);
  publish("update-available", pending);
  publish("update-sync-blocked", { pendingCount: 3 });
  await press(page, "Force Sync");
  // The count of 3 comes from the event alone, while Force Sync works on the real queue and
  // reports success.
  await expect(dialog).toContainText("All pending items have been synced successfully");
  await expect(dialog).not.toContainText("Update Failed");
  // The percentage is shown without its fraction, so 42.4 reads as 42%.
  publish("download-progress", { percent: 42.4, bytesPerSecond: 1, transferred: 1, total: 1 });
  await expect(dialog).toContainText("42% downloaded");

  await test.step("who puts the update off after a start without the internet bills, and the bill is sent", async () => {
    await server.stop();
    // The terminal remembers a pending update in this file, so the dialog comes up after the
    // restart with no event sent and no server to ask.
    writeDataFile(terminal.dataDir, "data/pendingUpdate.json", pending);
    await terminal.restart();
    await expect(dialog).toContainText("New Update Available");
    publish("update-error", { message: "No route to host" });
    await press(page, "Later");
    const counter = new CounterPage(page);
    await counter.open();
    expect(await counter.sell(["101"])).toMatch(/GRAND TOTAL\s+20\.00/);

    await server.start();
    await allPushed(page);
    // Later holds just until the feed answers again: the same update reopens the dialog, and word
    // that there is none closes it.
    publish("update-available", pending);
    await expect(dialog).toContainText("Version 2.0.0");
    publish("update-not-available");
    await expect(dialog).toHaveCount(0);
  });

  // A page reload is enough here, so the file is read again for each page and not just when the
  // terminal starts.
  writeDataFile(terminal.dataDir, "data/pendingUpdate.json", { ...pending, downloaded: true });
  await page.reload();
  await expect(dialog).toContainText("Update Ready to Install");
});

test("the diagnostic pages show the logs and the queue, and write only what the server takes", async ({
  page,
  terminal,
  server,
  api,
}) => {
  await terminal.chooseMenu("Help", "About");
  // The terminal runs on the same machine as the test, so the test's own platform name is the one
  // to expect.
  await expect(page.getByRole("dialog", { name: "About" })).toContainText(process.platform);
  await page.keyboard.press("Escape");

  await openScreen(page, "/setting/report-issue");
  await press(page, "Submit Report");
  await expect(page.getByText("Please describe the issue before submitting")).toBeVisible();
  await page.getByLabel("Report an Issue").fill("The receipt printer cuts the last line.");
  await press(page, "Submit Report");
  await expect(page.getByText("This server passes no reports on.")).toBeVisible();
  // The server refused the report, so the text must still be there to be sent again or copied.
  await expect(page.getByLabel("Report an Issue")).toHaveValue("The receipt printer cuts the last line.");

  await page.keyboard.press("Alt+Shift+D");
  // The unsent report counts as a change, so the shortcut has to get past this question before it
  // leaves the page.
  await press(page, "Discard changes");
  await page.getByRole("searchbox").fill("[boot]");
  await expect(page.getByRole("row", { name: /\d\d\/\d\d\/\d{4} .* [AP]M \[boot\] name=/ })).toBeVisible();
  await expect(page.getByRole("combobox", { name: "Date" })).toHaveValue(/^\d\d-\d\d-\d{4}$/);

  await page.getByRole("link", { name: "Notifications" }).click();
  const whatsApp = page.getByRole("switch");
  await whatsApp.click();
  await expect(page.getByText("Notification Settings Updated Successfully")).toBeVisible();
  await server.stop();
  // The first click was stored and left the switch on. This one cannot be, so the switch must
  // return to on and not show a setting the server never took.
  await whatsApp.click();
  await expect(page.getByText(serverAwayMessage)).toBeVisible();
  await expect(whatsApp).toBeChecked();

  // With the server stopped the new category cannot be pushed, which is what puts a row in the
  // queue.
  await api.createCategory({ category: { name: "Spices", type: "product" } });
  await page.getByRole("link", { name: "Sync Queue" }).click();
  await expect(page.getByRole("row", { name: "category" })).toBeVisible();
});

test("the sidebar stays as the user left it, and a counter only borrows its width", async ({ page }) => {
  const quickAdd = button(page, "Quick Add");
  await openScreen(page, "/touch-pos");
  // The counter takes the sidebar's room while it is open. Leaving it must bring the sidebar back,
  // since the user did not close it.
  await expect(quickAdd).toBeHidden();
  await page.getByRole("link", { name: "Dashboard" }).click();
  await expect(quickAdd).toBeVisible();

  await button(page, "Toggle Sidebar").click();
  await page.getByRole("link", { name: "Expenses" }).click();
  // Waiting for the new heading first ensures the sidebar is judged on the next screen and not on
  // the one being left.
  await expect(page.getByRole("heading", { name: "Expenses", level: 1 })).toBeVisible();
  await expect(quickAdd).toBeHidden();
});

test("a settings page stops waiting for a server that has gone", async ({ page, server }) => {
  // A handler that does nothing leaves the request without an answer, so the page goes on loading
  // for as long as the server lives.
  await page.route("**/setting", () => {});
  // The wait is set up before the screen opens, as a request made earlier than that would be
  // missed.
  const asked = page.waitForRequest("**/setting");
  await openScreen(page, "/setting/business");
  await asked;
  await expect(page.getByText("Loading settings…")).toBeVisible();
  await server.stop();
  await expect(page.getByLabel("Business Name")).toBeEnabled();
});

test("a screen that cannot be loaded gives way to the crash screen", async ({ page }) => {
  // The screen's script is fetched when the screen is first opened; aborting that request stands
  // for a load that fails.
  await page.route("**/NotificationCenter*.js", (route) => route.abort());
  await new NotificationsPage(page).open();
  await expect(page.getByRole("heading", { name: "App Crashed" })).toBeVisible();
});

test("a terminal that is signed out from afar returns to the sign-in at once", async ({ page, business, api }) => {
  // Signing out from afar needs a terminal that is linked to the server, so the test waits for
  // that state before it takes the terminal's id and has the owner end its session.
  await expect.poll(() => page.evaluate("ele.getAppStatus()")).toMatchObject({ status: "sync-ready" });
  const [config] = await dataOf(api.getSettingsConfig());
  await business.owner.call("POST auth/logout-device", [{ id: config?.terminal_id }]);
  await expect(signInHeading(page)).toBeVisible();
});

test("a right that is withdrawn closes its screens to the address, the shortcut and Quick Add", async ({
  openTerminal,
  server,
  business,
}) => {
  await addStaff(server, business, ["parties", "catalog", "voucher", "reports", "setting"]);
  const terminal = await openTerminal();
  const { page } = terminal;
  await enterBusiness(page, server, STAFF_PHONE);

  async function leaveOnly(permissions: Permission[]) {
    // The rights are changed in the accounts themselves, for every staff member, and the restart
    // makes the terminal take them up. Waiting for the account menu ensures the app is ready for
    // the next step.
    const change = "UPDATE memberships SET permissions = ? WHERE role = 'staff'";
    changeAccounts(server, (accounts) => accounts.run(change, JSON.stringify(permissions)));
    await terminal.restart();
    await expect(new AccountMenu(page).toggle).toBeVisible();
  }
  // One address or more from each area the rights cover. With no rights left, each of them must
  // lead to the dashboard.
  const screens = [
    "/voucher/sales_invoice",
    "/voucher/purchase_invoice/create",
    "/voucher/payment_in",
    "/pos",
    "/touch-pos",
    "/parties/customer",
    "/catalog/products",
    "/reports/gstr1Sales",
    "/setting/business",
    "/shared/notifications",
  ];

  await test.step("with the rights, also from a screen that has the whole window", async () => {
    await openScreen(page, "/shared/queue");
    await expect(page.getByRole("navigation", { name: "Dev Mode" })).toBeVisible();
    await page.keyboard.press("Alt+I");
    await expect(page).toHaveURL(/payment_in\/create/);
    await press(page, "Quick Add");
    await expect(page.getByRole("menuitem", { name: /^Create / })).toHaveCount(12);
  });

  await test.step("with one of them", async () => {
    await leaveOnly(["parties"]);
    await press(page, "Quick Add");
    await expect(page.getByRole("menuitem", { name: /^Create / })).toHaveText(["Create Party"]);
    // Escape closes the Quick Add menu, then three shortcuts are tried. Just one dialog may be
    // open afterwards, the party's with its GSTIN, and the address must not have moved.
    for (const keys of ["Escape", "Alt+M", "Alt+S", "Alt+Y"]) await page.keyboard.press(keys);
    await expect(page.getByRole("dialog")).toHaveText([/GSTIN/]);
    await expect(page).toHaveURL(/dashboard/);
  });

  await leaveOnly([]);
  await expect(button(page, "Quick Add")).toHaveCount(0);
  for (const path of screens) {
    await openScreen(page, path);
    await expect(page).toHaveURL(/dashboard/);
  }
  await new NotificationsPage(page).open();
  await expect(page.getByRole("tab", { name: "Approved" })).toBeVisible();

  // Nine letters are tried before Shift+D, and that last one alone may act. It opens the developer
  // pages, with three links left.
  for (const key of [..."SCPRQIOMY", "Shift+D"]) await page.keyboard.press(`Alt+${key}`);
  await expect(page.getByRole("navigation", { name: "Dev Mode" }).getByRole("link")).toHaveText([
    "Sync Queue",
    "Error Logs",
    "Info Logs",
  ]);
  await expect(page.getByRole("dialog")).toHaveCount(0);
  // Going back must land on the notifications. Had one of the nine letters opened a screen, that
  // screen would be the previous entry instead.
  await page.goBack();
  await expect(page).toHaveURL(/my-notifications/);
});

/*
 * Checks what stays reachable, and what is lost, when the user changes business, renames or
 * deletes one, logs out, locks the screen or loses their rights. Page objects do the clicking,
 * while `api`, `configOf` and the accounts of the server are used to prepare a state or to look
 * behind the screen. Several tests first break something on purpose, such as a database path, the
 * server's storage or the stored tenant, so the order of preparing, acting and mending matters in
 * them.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { OWNER_PHONE } from "#testing/server.ts";
import { press } from "./pages/controls.ts";
import { AccountMenu, SignInPage, signInHeading } from "./pages/signIn.ts";
import {
  apiOf,
  createBusiness,
  dataOf,
  enterBusiness,
  expect,
  firstSyncEnded,
  openScreen,
  test,
} from "./support/business.ts";
import { changeAccounts } from "./support/localServer.ts";
import { addStaff, breakStorage, STAFF_PHONE } from "./support/staff.ts";

/**
 * Reads the first settings row afresh at each call, so after a switch it tells which business is
 * open now. It is undefined when there is no row, hence the `?.` at the callers.
 */
const configOf = async (page: Page) => (await dataOf(apiOf(page).getSettingsConfig()))[0];

/** A switch is turned down while a synchronisation runs, and the user is asked to click again. */
async function switchTo(page: Page, name: string, outcome: () => Promise<void>): Promise<void> {
  // The whole block is repeated until it passes. `outcome` has to fail by itself within a short
  // time, because no new click is made before it does; the callers therefore give it five seconds.
  await expect(async () => {
    // Closes whatever a refused attempt has left open, so that the menu can be used again.
    await page.keyboard.press("Escape");
    await new AccountMenu(page).choose(name);
    await outcome();
  }).toPass();
}

test("a second business shows nothing of the first, and a failed switch stays in the open one", async ({
  page,
  api,
  business,
  server,
  terminal,
  flavor,
}) => {
  const account = new AccountMenu(page);
  const snacks = page.getByRole("cell", { name: "Snacks" });
  await dataOf(api.createCategory({ category: { name: "Snacks", type: "product" } }));
  await openScreen(page, "/setting/category");
  await expect(snacks).toBeVisible();

  const broken = await createBusiness(server, { flavor, business_name: "Broken Books" });
  // A directory takes the place of the database file of Broken Books, so opening that business
  // must fail. `mkdirSync` is not recursive here: the user's folder has to exist already, which it
  // does as the first business is open.
  const folder = join(terminal.dataDir, "vorn", "data", `u${(await configOf(page))?.user}`);
  mkdirSync(join(folder, `ZT${broken.tenantId}.vrn`));

  await account.choose("Manage Account");
  await page.getByRole("link", { name: "+ New Business" }).click();
  await expect(page.getByLabel("Name", { exact: true })).toHaveCount(0);
  await new SignInPage(page, server).createBusiness("Second Shop");
  await page.getByRole("button", { name: "No, start fresh" }).click();
  await expect(account.toggle).toContainText("Second Shop");
  await firstSyncEnded(page);
  await openScreen(page, "/setting/category");
  // A table that is still loading has no Snacks either, so the count below proves something only
  // once the table is no longer busy.
  await expect(page.getByRole("table")).toHaveAttribute("aria-busy", "false");
  await expect(snacks).toHaveCount(0);
  await expect(page.getByRole("main")).toContainText("Second Shop");

  // Goes back to the first business before the failing switch, because only its category and
  // tenant id are known here and can show afterwards that it is still open.
  await switchTo(page, "Kaveri Stores", () => expect(account.toggle).toContainText("Kaveri Stores", { timeout: 5000 }));
  const failure = page.getByRole("alert").filter({ hasText: "Error while" });
  await switchTo(page, "Broken Books", () => expect(failure).toBeVisible({ timeout: 5000 }));

  // The failed switch must leave no half-changed state: the menu, the stored settings and the
  // listed data are each checked for the first business.
  await expect(account.toggle).toContainText("Kaveri Stores");
  expect((await configOf(page))?.tenant_id).toBe(business.tenantId);
  await openScreen(page, "/setting/category");
  await expect(snacks).toBeVisible();
  // Synchronisation runs again.
  await dataOf(api.createCategory({ category: { name: "Drinks", type: "product" } }));
  // An empty queue means that Drinks has been sent. Sending goes on after the call has returned,
  // so the queue is polled.
  await expect.poll(() => dataOf(api.getSyncQueue())).toEqual([]);

  await openScreen(page, "/setting/business");
  const city = page.getByRole("textbox", { name: "City" });
  // The city is typed but not saved, so choosing another business has to ask first, and staying
  // must keep the text.
  await city.fill("Salem");
  await account.choose("Second Shop");
  await press(page, "Continue editing");
  await expect(city).toHaveValue("Salem");
});

test("the portal renames, switches and deletes; a message from elsewhere does nothing", async ({
  page,
  server,
  flavor,
}) => {
  const account = new AccountMenu(page);
  // Looks the card up by its present name. After the renaming, a locator for Anand Mart finds
  // nothing, so the later steps ask for Anand Bazaar.
  const card = (name: string) => page.frameLocator("iframe").getByRole("region", { name });
  await createBusiness(server, { flavor, business_name: "Anand Mart" });
  await account.choose("Manage Account");

  await card("Anand Mart").getByRole("button", { name: "Rename" }).click();
  // The page posts this to itself, whereas the portal lives in the iframe. Had it been obeyed, the
  // question about logging out would be open when the dialogs are counted below; the portal's own
  // Logout button does bring it up at the end.
  await page.evaluate(() => postMessage({ action: "logout" }, "*"));
  await card("Anand Mart").getByLabel("New name").fill("Anand Bazaar");
  await card("Anand Mart").getByRole("button", { name: "Save" }).click();
  await expect(card("Anand Bazaar")).toBeVisible();
  await expect(page.getByRole("dialog")).toHaveCount(0);

  await expect(async () => {
    // On a repeated attempt the earlier click may have worked and the portal be gone, so the
    // button is clicked only if it is there. `isVisible` answers at once and does not wait.
    const change = card("Anand Bazaar").getByRole("button", { name: "Switch" });
    if (await change.isVisible()) await change.click();
    await expect(account.toggle).toContainText("Anand Bazaar", { timeout: 5000 });
  }).toPass();
  await firstSyncEnded(page);

  await account.choose("Manage Account");
  await card("Anand Bazaar").getByRole("button", { name: "Delete" }).click();
  await card("Anand Bazaar").getByLabel("Type its name").fill("Anand Bazaar");
  await card("Anand Bazaar").getByRole("button", { name: "Delete for good" }).click();
  // The deleted business was the open one, so the app has to move to one that is left.
  await expect(account.toggle).toContainText("Kaveri Stores");

  await account.choose("Manage Account");
  await page.frameLocator("iframe").getByRole("button", { name: "Logout" }).click();
  await expect(page.getByRole("dialog")).toContainText("Are you sure you want to log out?");
});

test("clearing the data and logging out warn of unsent changes; the latter withdraws the token and lasts over a restart", async ({
  page,
  api,
  business,
  server,
  terminal,
}) => {
  // Kept from before the logout, to be tried against the server afterwards.
  const token = (await configOf(page))?.token;
  const workerStatus = () => page.evaluate(() => Reflect.get(globalThis, "syncStatus").getActivityStatus());
  await expect.poll(workerStatus).toMatchObject({ ready: true });
  // The storage is broken only once the worker is ready, and the category is created after that.
  // It is therefore the one change that cannot be sent, which is the 1 in the warning.
  const mendStorage = breakStorage(server, business);
  await dataOf(api.createCategory({ category: { name: "Snacks", type: "product" } }));

  const loss = /Changes that have not reached the server will be lost: 1/;
  await terminal.chooseMenu("Settings", "Clear Local Data");
  // The question from the application menu appears in `host-layer`, the one from the settings
  // screen in the page itself. Both must give the same count, and both are answered with No, so
  // that the change is still pending for the logout.
  const question = page.locator("host-layer").getByRole("dialog", { name: "Confirmation" });
  await expect(question).toContainText(loss);
  await question.getByRole("button", { name: "No" }).click();
  await openScreen(page, "/setting/advance-settings");
  await page.getByRole("button", { name: "Clear", exact: true }).click();
  await expect(page.getByRole("dialog")).toContainText(loss);
  await page.getByRole("dialog").getByRole("button", { name: "No" }).click();

  await new AccountMenu(page).choose("Logout");
  await expect(page.getByRole("dialog")).toContainText("Sync data is still pending");
  await new AccountMenu(page).confirmLogout();
  // Mended before the token is tried, so that the 401 speaks of the token and not of the broken
  // storage.
  mendStorage();
  const answer = await fetch(`${server.url}authentication/get-tenants/1`, {
    headers: { Authorization: `Bearer ${token}` },
  });
  expect(answer.status).toBe(401);

  await terminal.restart();
  await openScreen(page, "/auth/create-business");
  await expect(signInHeading(page)).toBeVisible();
  await expect(new SignInPage(page, server).phone, "which has the business").toHaveValue(OWNER_PHONE);
});

test("only the PIN lifts the lock, and the page's storage holds neither PIN nor token in clear", async ({ page }) => {
  const locked = page.getByRole("heading", { name: "Locked" });
  const firstBox = page.getByLabel("PIN").first();
  await page.keyboard.press("Alt+L");
  await expect(firstBox).toBeFocused();
  // There is no PIN yet, so this sets one. The letter is dropped and 4711 remains, which is what
  // opens the lock at the end.
  await page.keyboard.type("47x11\n");
  await expect(locked).toBeVisible();

  await page.reload();
  await expect(firstBox).toBeFocused();
  await page.keyboard.type("471\n");
  await expect(page.getByRole("alert")).toHaveText("Please enter correct PIN.");
  await expect(firstBox, "for the right one").toBeFocused();
  await expect(firstBox).toHaveValue("");

  const stored = await page.evaluate(async () => {
    // Turns a database request into a promise. It listens for success only, so a failed request
    // would keep the test waiting until it times out.
    const answerOf = <Value>(request: IDBRequest<Value>) =>
      new Promise<Value>((resolve) => request.addEventListener("success", () => resolve(request.result)));
    const database = await answerOf(indexedDB.open("keyval-store"));
    const entries = await answerOf(database.transaction("keyval").objectStore("keyval").getAll());
    // `JSON.stringify` writes an `ArrayBuffer` as `{}`, which would hide a secret kept as bytes.
    // Decoding it to text makes such a secret findable.
    const asText = (_: string, value: unknown) =>
      value instanceof ArrayBuffer ? new TextDecoder().decode(value) : value;
    return JSON.stringify([entries, { ...localStorage }], asText);
  });
  // Shows that the lock's own entry was read; without it, the absence of the secrets below would
  // also hold for an empty store.
  expect(stored).toContain("cipher");
  // The PIN is looked for with its quotes, as the bare digits could turn up by chance within a
  // longer number.
  for (const secret of [(await configOf(page))?.token, '"4711"', "salt"]) expect(stored).not.toContain(secret);

  // With the alert goes the focus, but an Escape must still not close the lock.
  await page.getByRole("alert").getByRole("button", { name: "Close" }).click();
  // Pressed twice because a browser may let a page refuse the first Escape on a modal dialog and
  // still close it at the second.
  await page.keyboard.press("Escape");
  await page.keyboard.press("Escape");
  await expect(locked).toBeInViewport();
  await firstBox.focus();
  await page.keyboard.type("4711\n");
  await expect(locked).toBeHidden();
});

test("another device is signed out from the list, and this one cannot be", async ({ page, business }) => {
  // Registers the second device directly at the server, so no second terminal has to run.
  await business.owner.call("POST tenants/init-install", {
    device_id: "phone",
    device_name: "Back Office",
    device_type: "mobile",
  });
  await openScreen(page, "/setting/device");
  await expect(page.getByRole("row", { name: "This Device" }).getByRole("checkbox")).toBeDisabled();

  const other = page.getByRole("row", { name: "Back Office" });
  await other.getByRole("checkbox").check();
  await page.getByRole("button", { name: "Logout (1)" }).click();
  await page.getByRole("dialog").getByRole("button", { name: "Logout" }).click();
  await expect(other).toHaveCount(0);
  // The row had only been filtered out: without the filters the device is still listed, now with
  // No.
  await page.getByRole("button", { name: "Reset Filters" }).click();
  await expect(other.getByRole("cell", { name: "No", exact: true })).toBeVisible();
});

test("a staff member reaches only what their rights allow, and is put out when deactivated", async ({
  openTerminal,
  server,
  business,
}) => {
  await addStaff(server, business, ["parties"]);
  const terminal = await openTerminal();
  const { page } = terminal;
  await enterBusiness(page, server, STAFF_PHONE);

  await openScreen(page, "/setting/device");
  await expect(page).toHaveURL(/dashboard/);
  await expect(page.getByRole("navigation").getByText("Settings")).toHaveCount(0);

  // There is no WHERE, so each membership gets these rights, the owner's too. The running terminal
  // takes them up at its restart.
  changeAccounts(server, (accounts) => accounts.run(`UPDATE memberships SET permissions = '["setting"]'`));
  await terminal.restart();
  await expect(page.getByRole("navigation").getByText("Settings", { exact: true })).toBeVisible();

  // Stopped before the change, so that the deactivation is met while starting.
  await terminal.stop();
  changeAccounts(server, (accounts) => accounts.run("UPDATE memberships SET is_active = 0"));
  await terminal.start();
  await expect(page.getByText("The user has been deactivated.")).toBeVisible();
  await expect(signInHeading(page)).toBeVisible();
});

test("a database of another business is noticed, and leads back to the sign-in", async ({ page, api }) => {
  // The user id is read before the tenant is changed, as arguments are evaluated first. The
  // settings then name tenant 404, which the reload has to notice.
  await api.setCurrentTenant({ businessId: "elsewhere", userId: (await configOf(page))?.user });
  await api.saveSettingsConfig({ id: 1, tenant_id: 404 });
  await page.reload();
  await expect(page.getByRole("dialog")).toContainText("Invalid Settings, Please Login again.");
  await page.getByRole("button", { name: "Proceed to login" }).click();
  await expect(signInHeading(page)).toBeVisible();
});

test.describe("with sample data", () => {
  test.use({ sampleData: true });

  test("deleting it is reported as done only when it is gone", async ({ page, api }) => {
    const products = async () => (await dataOf(api.getProducts())).data;
    await openScreen(page, "/setting/sample-data");
    // Answers the first deletion with a refusal, without asking the server; `times: 1` lets the
    // second one through. The header is needed because the call crosses origins, and without it
    // the page would see a network error instead of the refusal.
    await page.route(
      "**/sample-data/delete",
      (route) => route.fulfill({ json: { success: false }, headers: { "Access-Control-Allow-Origin": "*" } }),
      { times: 1 },
    );
    const remove = async () => {
      await page.getByRole("button", { name: "Delete Sample Data" }).click();
      await page.getByRole("button", { name: "Yes, Delete" }).click();
    };
    await remove();
    await expect(page.getByText("Failed to delete sample data")).toBeVisible();
    expect(await products()).not.toEqual([]);

    await remove();
    await expect(page.getByText("Sample data deleted!")).toBeVisible();
    expect(await products()).toEqual([]);
  });
});

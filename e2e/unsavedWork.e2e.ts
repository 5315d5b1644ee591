/*
 * Types half-finished work into the counter, a party dialog, a note and a settings page, then
 * tries to get away from it by the lock, Back, Escape or a link. What was typed is then compared
 * with what the fields and tabs still show. Records are set up through the API, while the unsaved
 * input itself goes through the screen. Where a question comes up, the answer decides whether the
 * input stays, and a test that goes on has to answer it first.
 */
import type { Page } from "@playwright/test";
import { productForm } from "#testing/books.ts";
import { press } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { PartyDialog, PartyListPage } from "./pages/parties.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { dataOf, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";

const SOAP = "8901000000028";

const lockHeading = (page: Page) => page.getByRole("heading", { name: "Locked" });

/** Locks by keys alone, as a cashier who steps away does. */
async function lock(page: Page): Promise<void> {
  await page.keyboard.press("Alt+L");
  // Keys go to whatever has the focus, so the PIN is typed only once its field has it. Otherwise
  // the digits would land in the bill.
  await expect(page.getByLabel("PIN").first()).toBeFocused();
  await page.keyboard.type("4711\n");
  await expect(lockHeading(page)).toBeVisible();
}

async function unlock(page: Page): Promise<void> {
  // The focus is set by hand here, because the scans and keys tried on the locked screen may have
  // moved it.
  await page.getByLabel("PIN").first().focus();
  await page.keyboard.type("4711\n");
  await expect(lockHeading(page)).toBeHidden();
}

test("the lock leaves bills, receipts and dialogs as they were, and nothing gets past it", async ({ page, api }) => {
  await dataOf(api.createProduct({ products: { ...productForm("Neem soap", 50), code: SOAP, sale_price: 59 } }));
  const counter = new CounterPage(page);
  await counter.open();
  await counter.scan(SOAP);
  await counter.press("Control+n");
  // Two scans in the second bill make one line of two, 2 x 59 = 118, so the two tabs can be told
  // apart by their totals.
  await counter.scan(SOAP, SOAP);
  const bills = ["Walk-in 59.00", "Walk-in 118.00"];

  await lock(page);
  await counter.scan(SOAP);
  await counter.press("Control+w", "Control+s", "Escape", "Alt+s");
  // Back and a changed address are two ways out that need no key. After the unlock the address
  // must still end in pos.
  await page.goBack();
  await page.evaluate(() => location.assign("#/setting/device"));
  await unlock(page);
  await expect(counter.tabs).toHaveText(bills);
  await expect(page).toHaveURL(/pos$/);

  await counter.press("F5", "Control+s");
  await expect(counter.printDialog).toBeVisible();
  await lock(page);
  await counter.scan(SOAP);
  await counter.press("Escape");
  await unlock(page);
  await expect(counter.printDialog).toBeVisible();
  // The second tab is compared by its start alone, which leaves its amount open, while the first
  // must still read 59.00.
  await expect(counter.tabs).toHaveText(["Walk-in 59.00", /^Walk-in/]);
  await counter.press("Escape");

  await counter.press("Alt+y");
  const party = new PartyDialog(page).root;
  const partyName = party.getByLabel("Party Name");
  await party.getByLabel("Mobile Number").fill("9000000004");
  await partyName.fill("Meera Traders");
  // Escape here gives up the lock before a PIN is typed. The party dialog beneath must not take
  // that Escape for its own.
  await counter.press("Alt+L", "Escape");
  await lock(page);
  await unlock(page);
  await expect(partyName).toHaveValue("Meera Traders");
  // The Enter after the PIN must not have saved the party.
  await counter.press("Escape");
  await press(page, "Continue editing");
});

test("Back asks for a half-filled party, and then for the bills beneath it", async ({ page, api }) => {
  await dataOf(api.createProduct({ products: { ...productForm("Neem soap", 50), code: SOAP, sale_price: 59 } }));
  const counter = new CounterPage(page);
  // The menu leads there, since the router holds no move back to or from a typed address.
  await press(page, "Sales");
  await page.getByRole("link", { name: "Open POS" }).click();
  await expect(page).toHaveURL(/pos$/);
  await counter.open();
  await counter.scan(SOAP);
  await counter.press("Alt+y");
  const partyName = new PartyDialog(page).root.getByLabel("Party Name");
  await partyName.fill("Meera Traders");
  await page.goBack();
  // The two answers belong to two questions: the party may go, the bills may not. Refusing the
  // second cancels the whole move, so the party's name is still there as well.
  await press(page, "Discard changes", "Continue editing");
  await expect(partyName).toHaveValue("Meera Traders");
});

test("a menu, a legend, another tab and another settings page leave what was typed where it is", async ({
  page,
  api,
}) => {
  await addCustomer(api, "Asha", "9000000002");
  const form = new VoucherForm(page);
  await form.open("sales_invoice");
  await press(page, "More options");
  await expect(page.getByRole("menu")).toBeVisible();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("menu")).toBeHidden();
  await form.party.click();
  await expect(page.getByRole("listbox", { name: "PARTY" })).toBeVisible();
  const shortcuts = page.getByRole("dialog", { name: "Keyboard shortcuts" });
  await page.keyboard.press("Alt+k");
  await expect(shortcuts).toBeVisible();
  // It may not have taken the keyboard yet.
  await form.party.focus();
  // The focus is in the party field beneath the legend, yet Escape has to close the legend and
  // leave the form open.
  await page.keyboard.press("Escape");
  await expect(shortcuts).toBeHidden();
  await expect(form.party).toBeFocused();

  const details = await new PartyListPage(page).openDetails("customer", "Asha", "Notes");
  const note = details.getByRole("textbox", { name: "Enter your note" });
  await note.fill("Pays on Fridays");
  await details.getByRole("tab", { name: "Addresses" }).click();
  // The note is out of sight on the other tab by now, and Escape must still ask about it.
  await page.keyboard.press("Escape");
  await press(page, "Continue editing");
  await details.getByRole("tab", { name: "Notes" }).click();
  await expect(note).toHaveValue("Pays on Fridays");
  await page.keyboard.press("Escape");
  await press(page, "Discard changes");

  await openScreen(page, "/setting/business");
  const city = page.getByRole("textbox", { name: "City" });
  await city.fill("Salem");
  await page.getByRole("link", { name: "Units" }).click();
  await press(page, "Continue editing");
  await expect(city).toHaveValue("Salem");
  await press(page, "Save");
  await expect(page.getByText("Company Details Updated Successfully")).toBeVisible();
  // The same link asked a question while the city was unsaved. After the save it leads straight to
  // the units.
  await page.getByRole("link", { name: "Units" }).click();
  await expect(page.getByRole("heading", { name: "Units", exact: true })).toBeVisible();
});

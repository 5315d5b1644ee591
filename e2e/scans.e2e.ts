import type { Locator, Page } from "@playwright/test";
import { productForm } from "#testing/books.ts";
import { button, press } from "./pages/controls.ts";
import { CounterPage, TouchCounterPage } from "./pages/counter.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { dataOf, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";
import { scan } from "./support/scanner.ts";

const SOAP = "8901000000028";
/** No product has it, though a search for it finds the soap. */
const UNKNOWN = "890100000002";
const freeTexts = ["NOTES", "REFERENCE", "Reference Number"];

/** Every field of a screen that can be typed into, by a mark that outlasts the changes around it. */
async function fieldsOf(page: Page): Promise<Locator[]> {
  const fields = page.locator("main :is(input, select, textarea):enabled:visible:not([type=checkbox], [type=radio])");
  const count = await fields.evaluateAll((found) => {
    for (const [index, field] of found.entries()) field.setAttribute("data-tried", String(index));
    return found.length;
  });
  return Array.from({ length: count }, (_, index) => page.locator(`[data-tried="${index}"]`));
}

/**
 * On a bill with one soap, scans both codes into each field: the unknown one leaves it as it was, and the soap is sold
 * once more.
 */
async function scanIntoAll(page: Page, expectSold: (pieces: number) => Promise<void>): Promise<number> {
  let sold = 1;
  for (const field of await fieldsOf(page)) {
    const name = await field.evaluate((element) => element.ariaLabel ?? element.outerHTML);
    await test.step(name, async () => {
      await field.focus();
      const before = await field.inputValue();
      await scan(page, UNKNOWN);
      const isText = freeTexts.includes(name);
      await expect(field).toHaveValue(isText ? new RegExp(`^${before}${UNKNOWN}`) : before);
      if (isText) return;
      await scan(page, SOAP);
      sold += 1;
      await expectSold(sold);
    });
  }
  return sold;
}

test("a code that is scanned into any field sells its product or nothing", async ({ page, api }) => {
  const goods = [
    { ...productForm("Neem soap", 500), code: SOAP, sale_price: 59 },
    { ...productForm("Coke 500ml", 500), code: "1010", sale_price: 40 },
    { ...productForm("Sugar", 500), code: "SUGAR1", sale_price: 45 },
  ];
  for (const products of goods) await dataOf(api.createProduct({ products }));
  await addCustomer(api, "Asha", "9000000002", { place_of_supply: 33 });

  async function leave(by: string) {
    await press(page, by, "Discard changes");
    await expect(page.getByRole("heading", { name: "Sales", exact: true })).toBeVisible();
  }

  await test.step("the voucher form", async () => {
    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    await form.chooseParty("Asha");
    await form.cell(0, "Item").focus();
    await scan(page, SOAP);
    for (const column of ["HSN", "Discount"]) await page.getByRole("switch", { name: column }).check();
    for (const link of ["+ Add Notes", "+ Add Reference", "+Add Reference Number"])
      await page.getByRole("button", { name: link, exact: true }).click();
    await scanIntoAll(page, (pieces) => expect(form.cell(0, "Qty")).toHaveValue(String(pieces)));
    await expect(form.cell(1, "Item")).toHaveValue("");
    await expect(form.party).toHaveValue("Asha");

    // Letters choose from a list, though not those of a code.
    await button(page, "Edit").nth(1).click();
    const partyType = page.getByRole("combobox", { name: "Party Type" });
    await partyType.focus();
    await scan(page, "SUGAR1");
    await expect(page.getByText("Not added to the bill.")).toBeVisible();
    await expect(partyType).toHaveValue("Customer");
    await page.keyboard.press("Escape");

    // A scan takes what was typed ahead of it like any key that leaves the field.
    const date = page.getByLabel("VOUCHER DATE", { exact: true });
    await date.fill("10-12-26");
    await scan(page, SOAP);
    await expect(date).toHaveValue("10 Dec 2026");
    await form.cell(0, "Item").fill("");
    // As a keyboard that is set to Hindi writes it.
    await scan(page, "१०१०");
    await expect(form.cell(0, "Item")).toHaveValue("Coke 500ml 1010");
    await expect(form.total).toHaveText("₹ 40.00");
    await leave("Cancel");
  });

  await test.step("the keyboard counter", async () => {
    const counter = new CounterPage(page);
    await counter.open();
    await counter.scan("101", "500", SOAP);
    await counter.press("Alt+Shift+E", "Alt+d");
    const expectSold = (pieces: number) => expect(counter.figure("TOTAL")).toContainText((pieces * 59).toFixed(2));
    const sold = await scanIntoAll(page, expectSold);
    await counter.press("F2");
    await expect(page.getByPlaceholder("Search customer")).toBeFocused();
    await counter.scan(UNKNOWN, SOAP);
    await expectSold(sold + 1);
    await expect(page.getByPlaceholder("Search customer")).toBeHidden();
    // Otherwise the next counter may offer to go on with it.
    await counter.press("Control+w");
    await counter.leave();
  });

  await test.step("the touch counter", async () => {
    const counter = new TouchCounterPage(page);
    await counter.open();
    await counter.scan(SOAP);
    const expectSold = (pieces: number) => expect(counter.figure("TOTAL")).toContainText((pieces * 59).toFixed(2));
    await scanIntoAll(page, expectSold);
  });

  await test.step("the quick bill", async () => {
    await openScreen(page, "/pos");
    const search = page.getByRole("combobox", { name: /^Search by Item/ });
    await expect(search).toHaveAttribute("aria-busy", "false");
    await scan(page, "101", SOAP);
    const quantity = page.getByRole("textbox", { name: "Quantity" });
    await scanIntoAll(page, (pieces) => expect(quantity).toHaveValue(String(pieces)));
  });
});

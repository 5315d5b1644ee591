/*
 * Types, pastes and scans into the app's fields as a hurried person would, then checks what the
 * field shows, what is refused and what is stored. Small helpers put text in by key or by
 * clipboard, page objects lead to the fields, and most tests end by reading the records back
 * through the api. Refusals follow one pattern: a message appears, the text stays as typed, and
 * the focus returns to the field so that new text can replace it. Steps within a test share their
 * records, so later totals and balances include what earlier steps saved.
 */
import type { Locator, Page } from "@playwright/test";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { productForm } from "#testing/books.ts";
import { button, choose, fill, press } from "./pages/controls.ts";
import { CounterPage } from "./pages/counter.ts";
import { PartyDialog, partyField } from "./pages/parties.ts";
import { ProductForm } from "./pages/products.ts";
import { SettingsPage } from "./pages/settings.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { dataOf, expect, openScreen, test } from "./support/business.ts";
import { addCustomer, addGym } from "./support/records.ts";
import { scan, typeBlindly } from "./support/scanner.ts";

/**
 * Empties the field and then sends one key at a time, so that whatever the field does on each key
 * takes place. Setting the whole text with fill would pass that by.
 */
async function type(field: Locator, text: string): Promise<void> {
  await field.fill("");
  await field.pressSequentially(text);
}

/** Puts in the middle of a text afterwards. */
async function amend(field: Locator, text: string): Promise<void> {
  // The text carries two bars around the part that is added later. For "९८४|१२३|०००१" the outer
  // parts are typed first, the cursor goes left over the four characters of the end, and the three
  // middle ones are put in there.
  const [start, middle = "", end = ""] = text.split("|");
  await type(field, `${start}${end}`);
  for (const _ of end) await field.press("ArrowLeft");
  await field.pressSequentially(middle);
}

/** Through the clipboard, since a paste takes another way into a field than keys do. */
async function paste(field: Locator, text: string): Promise<void> {
  const page: Page = field.page();
  // The page may not write to the clipboard without this grant.
  await page.context().grantPermissions(["clipboard-read", "clipboard-write"]);
  await page.evaluate((copied) => navigator.clipboard.writeText(copied), text);
  await field.fill("");
  await field.press("Control+v");
}

test("phone numbers, amounts and codes are stored as they were typed or pasted", async ({ page, api }) => {
  await test.step("a party", async () => {
    const dialog = new PartyDialog(page);
    const field = (label: string) => dialog.root.getByLabel(label);
    await openScreen(page, "/parties/customer");
    await press(page, "Create Customer");
    await field("Party Name").fill("Asha");
    // Each row holds the way in, the text and what the field must show. A leading 0 or +91 before
    // ten digits is dropped, twelve digits without a prefix are not cut short, and Devanagari
    // digits become Latin ones. The last row is the one that gets saved.
    for (const [enter, text, shown] of [
      [type, "09840000001", "9840000001"],
      [type, "984000000123", "984000000123"],
      [amend, "९८४|१२३|०००१", "9841230001"],
      [paste, "+91 98400 00001", "9840000001"],
    ] as const) {
      await enter(field("Mobile Number"), text);
      await expect(field("Mobile Number")).toHaveValue(shown);
    }
    for (const enter of [paste, type]) {
      // Commas in the Indian grouping are taken out and the last zero goes, once Tab has left the
      // field: 12,34,567.50 becomes 1234567.5.
      await enter(field("Opening Balance"), "12,34,567.50");
      await field("Opening Balance").press("Tab");
      await expect(field("Opening Balance")).toHaveValue("1234567.5");
    }
    await dialog.save();
    const asha = unpackRows(await dataOf(api.getPartyRows())).find(({ name }) => name === "Asha");
    expect(asha?.phone_number).toBe("9840000001");
    // The balance is read back with its fraction, so nothing was rounded between the form and the
    // record.
    expect(await dataOf(api.getPartyBalance(Number(asha?.id)))).toBe(1234567.5);
  });

  await test.step("a product's stock", async () => {
    await dataOf(api.createProduct({ products: { ...productForm("Sugar", 10), code: "S1" } }));
    const form = new ProductForm(page);
    await openScreen(page, "/catalog/products");
    await page.getByRole("cell", { name: "Sugar", exact: true }).click();
    await press(page, "Edit");
    // A stock of 10 and the missing 2.5 make 12.5, so fractions have to survive the adjustment.
    await form.adjustStock(2.5, "Missing stock");
    await expect(form.field("Stock")).toHaveValue("12.5");
  });

  await test.step("a setting", async () => {
    const settings = new SettingsPage(page);
    await settings.open("Invoice Settings");
    await paste(page.getByLabel("Account Number"), "5010 0234 5678 9123");
    // Enter moves on to the next field. The words are then typed without a click, and they have to
    // arrive in the notes.
    await page.getByLabel("Branch Name").press("Enter");
    await page.keyboard.type("Thank you");
    expect(await settings.save("Bank Details Updated Successfully")).toMatchObject({
      account_number: "5010023456789123",
      notes: "Thank you",
    });
  });
});

test("a date is stored as it was typed, and a wrong one is not passed over", async ({ page, api }) => {
  await test.step("a lead", async () => {
    const dialog = page.getByRole("dialog", { name: "Create Lead" });
    await openScreen(page, "/enquiry/index");
    // As a quick typist does, who is at the second field before the dialog has settled.
    await page.evaluate(() => {
      const observer = new MutationObserver(() => {
        // The first input is skipped. As long as there is no second one, the observer keeps
        // watching; once it has given the focus, it stops, so that it cannot pull the focus back
        // later.
        const [, mobile] = document.querySelectorAll<HTMLElement>("[role=dialog] input");
        mobile?.focus();
        if (mobile) observer.disconnect();
      });
      observer.observe(document.body, { childList: true, subtree: true });
    });
    await press(page, "Create Lead");
    // Typed to wherever the focus is. If the dialog moved the focus to its first field on
    // settling, the digits would end up in the name.
    await page.keyboard.type("9840000002");
    await fill(dialog, { Name: "Bala" });
    // The field is empty at first, and may stay so, but not in place of what was typed.
    await type(dialog.getByLabel("Follow-up Date"), "31/02/27");
    // There is no 31 February, so this save must leave the dialog open; the next line types into
    // it again.
    await press(dialog, "Save");
    // A click on the day that the calendar marks confirms it.
    await type(dialog.getByLabel("Follow-up Date"), "28/02/2027");
    await press(page, "28 February 2027");
    // The cross is no stop on the way, where Enter would press it.
    await typeBlindly(page, "[Tab]new[Enter]");
    await expect(dialog).toBeHidden();
    // The list has to hold exactly this one lead, which also shows that the refused save stored
    // nothing.
    expect(await dataOf(api.getEnquiry({}))).toMatchObject([
      { name: "Bala", mobile: "9840000002", followup_date: "2027-02-28" },
    ]);
  });

  await test.step("a period, and then a later one", async () => {
    await openScreen(page, "/reports/salesSummary");
    await choose(page, "Period", "Custom");
    const [start, end] = [page.getByLabel("Start Date"), page.getByLabel("End Date")];
    for (const [first, last] of [
      ["01/11/2026", "30/11/2026"],
      ["01/12/2026", "16/12/2026"],
    ] as const) {
      // In the second round the new start, 1 December, lies after the end that is still on show,
      // 30 November. It must be kept until the end follows, and not be turned back.
      await type(start, first);
      await start.press("Tab");
      await type(end, last);
      await end.press("Tab");
    }
    await expect(start).toHaveValue("01 Dec 2026");
    await type(end, "31/12/2026");
    await end.press("Tab");
    await expect(end).toHaveValue("31 Dec 2026");

    const refusal = page.getByText("Please enter a valid date");
    // November has 30 days, so the date is refused on Enter.
    await end.fill("31/11/2026");
    await end.press("Enter");
    await expect(refusal).toHaveCount(1);
    await press(page, "Export");
    // The first message is still on show, and a second one proves that Export was held back as
    // well.
    await expect(refusal).toHaveCount(2);
  });
});

test("a payment and an invoice take what is typed or pasted into them", async ({ page, api }) => {
  await addCustomer(api, "Asha", "9840000001");

  await test.step("a payment", async () => {
    const date = page.getByLabel("Payment Date");
    await openScreen(page, "/voucher/payment_in/create");
    // The party is found by a phone number, even when it is pasted with the country code and a
    // space.
    await paste(partyField(page), "+91 98400 00001");
    await page.getByRole("option", { name: "Asha" }).click();
    const amount = page.getByLabel("Payment Amount");
    // The dot after "Rs" must not be read as a decimal point, or 1500 would become a fraction.
    await paste(amount, "Total: Rs.1500.00 only");
    await amount.press("Tab");
    await expect(amount).toHaveValue("1500");
    await type(amount, "Rs. 1,500");
    // An arrow key must not count the amount down, as it would in a browser's number field; 1500
    // is what gets stored.
    await amount.press("ArrowDown");
    // There is no month 13. The date is refused and left as typed, and not read with day and month
    // exchanged.
    await type(date, "10/13/26");
    await press(page, "Save");
    await expect(page.getByText("Please enter a valid date").first()).toBeVisible();
    await expect(date).toHaveValue("10/13/26");
    await type(date, "10/02/26");
    await date.press("Alt+Enter");
    await expect(page.getByText("Payment created successfully")).toBeVisible();
    expect(unpackRows(await dataOf(api.getPaymentRows({})))).toMatchObject([{ amount: 1500 }]);
  });

  await test.step("an invoice", async () => {
    const form = new VoucherForm(page);
    const [due, dueDate] = [page.getByLabel("DUE IN"), page.getByLabel("DUE DATE")];
    await form.open("sales_invoice");
    await form.chooseParty("Asha");
    const place = page.getByLabel("PLACE OF SUPPLY").first();
    // Kerala comes twice, because choosing what is chosen already must keep it and not clear it.
    for (const state of ["Karnataka", "Kerala", "Kerala"]) {
      await place.click();
      await page.keyboard.type(state);
      await page.keyboard.press("Enter");
      await expect(place).toHaveValue(state);
    }
    await type(place, "Ceylon");
    await place.press("Tab");
    await expect(page.getByText("Please enter a valid state")).toBeVisible();
    // Part of a name is enough, in small letters and with a non-breaking space, as text copied
    // from a web page may have.
    await type(place, "and\u00a0kashmir");
    await place.press("Tab");
    await expect(place).toHaveValue("Jammu And Kashmir");
    await form.addLine({ item: "Rice" });
    // The field had the focus since the item was chosen, and its figure is still selected.
    await page.getByRole("switch", { name: "HSN" }).click();
    await form.cell(0, "Qty").click();
    // A figure without a leading zero is left as it stands while the field is in use.
    await page.keyboard.type(".5");
    await expect(form.cell(0, "Qty")).toHaveValue(".5");
    await form.cell(0, "Qty").dblclick();
    // The sign and the unit are dropped, which leaves a quantity of 2.5.
    await page.keyboard.type("+2.5 pcs");
    await form.cell(0, "Price").click();
    await page.keyboard.type("Rs. 3,700/-");
    await page.keyboard.press("Tab");
    await expect(form.cell(0, "Price")).toHaveValue("3700.00");
    await paste(form.cell(0, "Price"), "₹ 1,500.4985 each");
    // The due date is set first and the voucher date after it, and both end at 15 December. The
    // days counted below start from there.
    for (const field of [dueDate, page.getByLabel("VOUCHER DATE")]) {
      // What is typed after a click takes the place of the date on show.
      for (const text of ["14/12/2026", "15/12/2026"]) {
        await field.click();
        await page.keyboard.type(text);
        await page.keyboard.press("Enter");
      }
    }
    await due.press("ControlOrMeta+a");
    // With 200 ms between the keys, the due date has time to follow the 1 before the 0 arrives,
    // and must not disturb the typing. Ten days after 15 December is the 25th.
    await due.pressSequentially("10", { delay: 200 });
    await expect(dueDate).toHaveValue("25 Dec 2026");
    await type(due, "7.5");
    await page.keyboard.press("Alt+Enter");
    await expect(page.getByText("Please enter a whole number").first()).toBeVisible();
    await type(due, "7");
    // Seven days after 15 December, so the refused 7.5 has left no trace.
    await expect(dueDate).toHaveValue("22 Dec 2026");
    // 1 December lies before the voucher date. The save is held back, and the text stays
    // unformatted in the field.
    await type(dueDate, "1/12/26");
    await page.keyboard.press("Alt+Enter");
    await expect(dueDate).toHaveValue("1/12/26");
    await type(dueDate, "20/12/26");
    await form.save();
    // 2.5 times 1,500.4985 is 3,751.24625, stored as 3751.25.
    expect((await dataOf(api.getSalesOrder({}))).data).toMatchObject([{ grand_total: 3751.25 }]);
  });
});

test("a correction changes neither a price nor what a payment settles", async ({ page, api }) => {
  // The price includes its tax: 118 is 100 and 18% of it.
  const soap = { ...productForm("Soap", 50), code: "S1", sale_price: 118, is_tax_included: 1, tax_code: "GST_18" };
  await dataOf(api.createProduct({ products: soap }));
  await addCustomer(api, "Asha", "9840000001");

  // Puts in a letter and takes it back, once on a field just entered and once at the end of its
  // text. The figure that was there must be on show again both times.
  async function slip(field: Locator, shown: string): Promise<void> {
    // The first letter takes the place of the marked figure, and the second stands behind it.
    for (const key of ["Tab", "End"]) {
      if (key === "End") await field.press(key);
      else await field.focus();
      await field.press("g");
      await field.press("Backspace");
      await expect(field).toHaveValue(shown);
    }
  }

  const form = new VoucherForm(page);
  await form.open("sales_invoice");
  await form.chooseParty("Asha");
  await form.addLine({ item: "Soap" });
  await slip(form.cell(0, "Price"), "118.00");
  await form.save();

  await openScreen(page, "/voucher/payment_in/create");
  await page.getByLabel(/^Party( \*)?$/).fill("Asha");
  await page.getByRole("option", { name: "Asha" }).click();
  await page.getByLabel("Payment Amount").fill("118");
  await page.getByLabel(/^SETTLE INVOICE/).check();
  // Typing the amount anew passes through an empty field, 1 and 11. The invoice must be settled
  // with the whole 118 again afterwards, as paid_amount shows below.
  await type(page.getByLabel("Payment Amount"), "118");
  await slip(page.getByLabel("Payment Amount"), "118");
  // The same letters choose the same, whatever is chosen already.
  for (const key of ["Tab", "c", "a", "Tab", "Shift+Tab", "c", "a"]) await page.keyboard.press(key);
  await press(page, "Save");
  await expect(page.getByText("Payment created successfully")).toBeVisible();
  const { data } = await dataOf(api.getSalesOrder({}));
  expect(data).toMatchObject([{ grand_total: 118, paid_amount: 118 }]);
  // The letters "ca" fit both card and cash and take the first. Typed a second time they must not
  // step on to cash.
  expect(unpackRows(await dataOf(api.getPaymentRows({})))).toMatchObject([{ mode: "card" }]);
});

test("a figure that may mean another is refused until it is corrected", async ({ page, api }) => {
  await dataOf(api.createProduct({ products: { ...productForm("Soap", 50), code: "S1", sale_price: 60 } }));
  const refusal = page.getByText("Please enter a valid no");

  // Checks the whole refusal. The focus matters to the callers, which type the correction straight
  // away without a click.
  async function expectRefused(field: Locator, text: string): Promise<void> {
    await expect(refusal.first()).toBeVisible();
    await expect(field).toHaveValue(text);
    await expect(field).toHaveAttribute("aria-invalid", "true");
    await expect(field).toBeFocused();
  }

  await test.step("in a dialog", async () => {
    const dialog = new PartyDialog(page);
    const balance = dialog.root.getByLabel("Opening Balance");
    await openScreen(page, "/parties/customer");
    await press(page, "Create Customer");
    await fill(dialog.root, { "Party Name": "Asha", "Mobile Number": "9840000001" });
    // This could be meant as a subtraction or as a slip of the keys, so it is not turned into any
    // number.
    await type(balance, "22302-150");
    await press(dialog.root, "Save");
    await expectRefused(balance, "22302-150");
    await type(balance, "22,152");
    await dialog.save();
  });

  await test.step("on the voucher form, also when its goods are scanned once more", async () => {
    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    await form.chooseParty("Asha");
    await form.addLine({ item: "Soap" });
    // A stray letter behind the quantity must not keep the scan from counting: the 1 becomes a 2.
    for (const key of ["End", "g"]) await form.cell(0, "Qty").press(key);
    await scan(page, "S1");
    for (const key of ["End", "Backspace"]) await form.cell(0, "Qty").press(key);
    await expect(form.cell(0, "Qty")).toHaveValue("2");
    // The scan that follows meets a quantity that cannot be read. The text has to stay as it is,
    // and the scanned piece must not get lost.
    await type(form.cell(0, "Qty"), "10+1");
    await scan(page, "S1");
    await press(page, "+ Add Charges", "+ Add Charges");
    // The first of two charges gets a figure that would be refused and is then removed. The one
    // that is left must be empty and not inherit the text.
    await page.getByLabel("Charge amount").first().fill("1/2");
    await button(page, "Remove charge").first().click();
    await expect(page.getByLabel("Charge amount")).toHaveValue("");
    // Another screen would leave a draft that holds 0 instead.
    for (const keys of ["Alt+Enter", "Alt+P"]) {
      await page.keyboard.press(keys);
      await expectRefused(form.cell(0, "Qty"), "10+1");
    }
    // Replaces the marked "10+1". Eleven pieces at 60 make 660; the 720 expected at the end is
    // twelve, as the piece scanned meanwhile counts too.
    await page.keyboard.type("11");
    await form.save();
  });

  await test.step("at a counter, where its field stays open", async () => {
    const counter = new CounterPage(page);
    await counter.open();
    await counter.scan("S1");
    await counter.press("Alt+e");
    await page.keyboard.type("1.5k");
    // The same keys that opened the price field would close it, but the unreadable price holds it
    // open.
    await counter.press("Alt+e");
    await expectRefused(counter.field("Soap", "Price"), "1.5k");
    await page.keyboard.type("55");
    // The corrected price is taken over first, and then F5 leads to the cash amount.
    await counter.press("Alt+e", "F5");
    await page.keyboard.type("50+5");
    await counter.press("Enter", "Control+s");
    await expectRefused(page.getByLabel("AMOUNT (CASH)"), "50+5");
    await page.keyboard.type("₹ 55");
    await counter.save();
  });

  const { data } = await dataOf(api.getSalesOrder({}));
  // The counter's bill comes first, paid in full at the corrected price of 55. The invoice for
  // Asha is unpaid.
  expect(data.map(({ grand_total, paid_amount }) => [grand_total, paid_amount])).toEqual([
    [55, 55],
    [720, 0],
  ]);
  const asha = unpackRows(await dataOf(api.getPartyRows())).find(({ name }) => name === "Asha");
  // The opening balance of 22,152 and the unpaid invoice of 720.
  expect(await dataOf(api.getPartyBalance(Number(asha?.id)))).toBe(22872);
});

test("a name that was typed but not picked is refused, and only lists take what the arrow keys have marked", async ({
  page,
  api,
}) => {
  for (const name of ["Soap", "Tea"]) {
    await dataOf(api.createProduct({ products: { ...productForm(name, 50), code: name, sale_price: 60 } }));
  }
  // The name that is typed in full counts, and not the longer one above it.
  await addCustomer(api, "Anil Kumar", "9840000003");
  await addCustomer(api, "Anil", "9840000001");
  const refusal = page.getByText("Please choose from the list");

  /** Types a name, and leaves it for `save`. */
  async function expectRefused(field: Locator, name: string, save: () => Promise<void>): Promise<void> {
    await type(field, name);
    await save();
    await expect(refusal.first()).toBeVisible();
    await expect(field).toHaveValue(name);
    await expect(field).toBeFocused();
    await page.keyboard.press("Escape");
  }

  await test.step("on an invoice", async () => {
    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    await form.chooseParty("Anil");
    await form.cell(0, "Item").focus();
    for (const keys of ["ArrowDown", "ArrowDown", "Enter"]) await page.keyboard.press(keys);
    // The field shows the name and then the code, which are the same word for these products.
    await expect(form.cell(0, "Item")).toHaveValue("Soap Soap");
    await form.cell(0, "Item").fill("");
    await page.keyboard.press("Tab");
    await form.addLine({ item: "Tea" });
    const save = () => press(page, "Preview & Send");
    await expectRefused(form.party, "Ravi", save);
    await expect(form.party).toHaveValue("Anil");
    // Even the exact name of a product is refused if it was typed and not picked.
    await expectRefused(form.cell(1, "Item"), "Soap", save);

    await form.cell(0, "Item").click();
    await page.keyboard.press("ArrowDown");
    // Clicking elsewhere does not take the entry that the arrow key has marked, so the row keeps
    // its Tea.
    await form.total.click();
    await expect(form.cell(0, "Item")).toHaveValue("Tea Tea");
    await type(form.cell(1, "Item"), "Soa");
    // Its refusal moves the box while the button is down.
    await form.markAsPaid.click({ delay: 70 });
    await expect(form.markAsPaid).toBeChecked();
    await form.cell(1, "Item").click();
    // The text is checked before each key. Two attempts to save change nothing, ArrowDown only
    // marks an entry, and the last Alt+Enter takes it while the form stays open.
    for (const keys of ["Alt+Enter", "Alt+Enter", "ArrowDown", "Alt+Enter"]) {
      await expect(form.cell(1, "Item")).toHaveValue("Soa");
      await page.keyboard.press(keys);
    }
    await expect(form.cell(1, "Item")).toHaveValue("Soap Soap");
    // Whoever is led back types anew, and Tab takes the best match or what the arrow keys have marked.
    await type(form.cell(2, "Item"), "Ghee");
    await save();
    // Typed without a click, so the refusal must have led back to the field with "Ghee" marked for
    // replacement.
    await page.keyboard.type("So");
    for (const keys of ["Escape", "ArrowDown", "Tab"]) await page.keyboard.press(keys);
    await expect(form.cell(2, "Qty")).toBeFocused();
    await type(form.cell(3, "Item"), "te");
    await page.keyboard.press("Tab");
    await expect(form.cell(3, "Item")).toHaveValue("Tea Tea");
    // An erased name takes no other: its row is emptied, and the save held back once.
    await form.cell(3, "Item").fill("");
    await page.keyboard.press("Alt+Enter");
    await expect(refusal.first()).toBeVisible();
    await expect(form.cell(3, "Item")).toHaveValue("");
    // This row holds no item any more, so a name that is typed and erased again leaves nothing to
    // refuse, and the next Alt+Enter saves at once.
    await type(form.cell(3, "Item"), "te");
    await form.cell(3, "Item").fill("");
    await page.keyboard.press("Alt+Enter");
    await expect(form.number).toBeHidden();
    // Three rows of 60 are left, since the fourth was emptied. All of it is paid, as the box was
    // ticked.
    expect((await dataOf(api.getSalesOrder({}))).data).toMatchObject([{ grand_total: 180, paid_amount: 180 }]);
  });

  await test.step("at a counter", async () => {
    const counter = new CounterPage(page);
    await counter.open();
    await counter.scan("Tea");
    await counter.press("F2");
    // The scanned goods are on the bill, but an unknown customer name still has to hold back the
    // save.
    await expectRefused(page.getByRole("combobox", { name: "Search customer" }), "Ravi", () =>
      counter.press("Control+s"),
    );
    await counter.press("F5");
    await counter.save();
  });

  await test.step("in lists", async () => {
    const dialog = new PartyDialog(page);
    await openScreen(page, "/parties/customer");
    await press(page, "Create Customer");
    await fill(dialog.root, { "Party Name": "Uma", "Mobile Number": "9840000002", "Opening Balance": "500" });
    await page.keyboard.press("Tab");
    // The arrow keys mark the other balance type, and the dialog is saved without an Enter to
    // confirm it. The stored -500 shows that in a plain list the marked entry counts.
    await page.keyboard.press("ArrowDown");
    await page.keyboard.press("ArrowDown");
    await dialog.save();
    const uma = unpackRows(await dataOf(api.getPartyRows())).find(({ name }) => name === "Uma");
    expect(await dataOf(api.getPartyBalance(Number(uma?.id)))).toBe(-500);
  });
});

test("letters and names choose what they name alone, and Enter opens the list of the others", async ({ page, api }) => {
  const { keyboard } = page;
  await addCustomer(api, "Ravi Kumar", "9840000001");
  // Two customers share one name, so that the steps below can tell them apart by number only. The
  // second is the one that is meant.
  const ravi = await addCustomer(api, "Ravi Kumar", "9840000002");
  const options = page.getByRole("option");

  await test.step("taxes", async () => {
    await openScreen(page, "/catalog/combos/create");
    const tax = page.getByRole("combobox", { name: "Tax Rate" });
    await tax.focus();
    // Text that names no rate chooses nothing: "gst 17" leaves the field empty, and "12.5" leaves
    // the 18% that was chosen before it.
    for (const [typed, shown] of [
      ["gst 17", ""],
      ["gst 18", "GST @ 18%"],
      ["12.5", "GST @ 18%"],
    ] as const) {
      await keyboard.type(typed);
      // Leaving and coming back settles the typed text and marks it, so that the next one replaces
      // it.
      for (const key of ["Tab", "Shift+Tab"]) await keyboard.press(key);
      await expect(tax).toHaveValue(shown);
    }
    await page.reload();

    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    await form.addLine({ item: "Gift", price: 100 });
    await form.cell(0, "Tax").focus();
    // The same rule in a cell of the voucher, which shows the tax by its code: 17 names no rate,
    // and GST_18 stays.
    for (const typed of ["gst 18", "17"]) {
      await keyboard.type(typed);
      for (const key of ["Tab", "Shift+Tab"]) await keyboard.press(key);
      await expect(form.cell(0, "Tax")).toHaveValue("GST_18");
    }
    await form.cell(0, "Item").fill("");
    await keyboard.press("Escape");
  });

  await test.step("a list where Enter would save", async () => {
    await openScreen(page, "/parties/customer");
    await press(page, "Create Customer");
    await fill(page, { "Party Name": "Asha", "Mobile Number": "9840000003" });
    await page.getByRole("combobox", { name: "Balance Type" }).focus();
    // The second Enter takes what is chosen already.
    await typeBlindly(page, "[Enter][Enter][Enter]");
    // These are the entries of the next list: the first Enter opened the balance types, the second
    // took one and moved on, and the third opened this list.
    await expect(options).toHaveText(["Customer", "Supplier"]);
    // Of the categories, none is chosen.
    await typeBlindly(page, "[ArrowDown][Enter][Enter][Enter]");
    await expect(page.getByRole("dialog")).toBeHidden();
    const stored = unpackRows(await dataOf(api.getPartyRows()));
    expect(stored.find(({ name }) => name === "Asha")).toMatchObject({ type: "supplier" });
  });

  await test.step("a list that may be left without a choice", async () => {
    await openScreen(page, "/setting/user");
    await press(page, "Invite New Staff");
    const superior = page.getByRole("combobox", { name: "Reports To" });
    await superior.click();
    await expect(options).toHaveText(["Meena Raman"]);
    // No one fits these letters, and since the field may stay empty they are cleared instead of
    // refused.
    await keyboard.type("mala");
    await expect(superior).toHaveValue("");
    await page.reload();
  });

  await test.step("a payment of one of two people", async () => {
    await openScreen(page, "/voucher/payment_in/create");
    await partyField(page).focus();
    // The name fits two customers, so Enter may choose neither. The save then has to be refused,
    // with both offered by their numbers.
    await typeBlindly(page, "/[Enter]ravi kumar[Enter]500");
    await press(page, "Save");
    await expect(page.getByText("Please choose from the list").first()).toBeVisible();
    await expect(options).toContainText(["9840000001", "9840000002"]);
    await keyboard.type("ravi 9840000002");
    const enter = { key: "Enter", code: "Enter", bubbles: true };
    // It ends a word of an input method.
    await partyField(page).dispatchEvent("keydown", { ...enter, isComposing: true });
    await expect(partyField(page)).toBeFocused();
    // The 800 takes the place of the 500 typed before. No payment mode is called "gpay", so
    // Alt+Enter opens the list of modes and does not save.
    await typeBlindly(page, "[Enter]800[Enter]gpay[Alt+Enter]");
    await expect(options).toHaveText(["UPI", "CARD", "CASH"]);
    await typeBlindly(page, "u[Alt+Enter]");
    await expect(page.getByText("Payment created successfully")).toBeVisible();
    expect(unpackRows(await dataOf(api.getPaymentRows({})))).toMatchObject([{ amount: 800, mode: "upi" }]);
    // The payment settles no bill, so the customer is 800 in credit.
    expect(await dataOf(api.getPartyBalance(ravi.id))).toBe(-800);
  });

  await test.step("a bill for one of them", async () => {
    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    // Fills in the whole bill without the mouse. "ravi" stays undecided between two customers, and
    // the goods at 90 and 10 are entered all the same; the last keys try to save and are led back
    // to the party.
    await typeBlindly(
      page,
      "ravi[Enter][Shift+Tab][Enter]Gift[Enter][Tab]90[Enter]Lamp[Enter][Tab]10[Enter][Alt+Enter]",
    );
    await expect(options).toContainText(["9840000001", "9840000002"]);
    // The goods are there, and Enter no longer leads to them.
    await typeBlindly(page, "[Enter][ArrowDown][ArrowDown][Enter]");
    await form.save();
    const { data } = await dataOf(api.getSalesOrder({}));
    // 90 and 10 make 100, billed to the second of the two, whom the arrow keys picked.
    expect(data).toMatchObject([{ grand_total: 100, party_id: ravi.id }]);
  });

  await test.step("the statement of one of them", async () => {
    await openScreen(page, "/reports/partyLedger");
    await page.getByRole("combobox", { name: "Select Party" }).focus();
    // Enter on the bare name leaves both on offer. The number typed behind it then narrows the
    // list to one.
    await typeBlindly(page, "ravi kumar[Enter]");
    await expect(options).toContainText(["9840000001", "9840000002"]);
    await typeBlindly(page, " 9840000002[Enter]");
    // The credit of 800 less the bill of 100 from the step before.
    await expect(page.getByRole("group", { name: "Closing Balance" })).toContainText("-₹ 700");
  });
});

test.describe("in the club", () => {
  test.use({ flavor: "vestramolin" });

  test("a day that the calendar greys out, and a fraction for a whole number, are refused", async ({ page, api }) => {
    await addGym(api, { sale_price: 500 });
    await openScreen(page, "/subscription/createSubscription");
    const start = page.getByLabel("Start Date", { exact: true });
    // A real date, but one that the calendar does not offer here, so it is refused with the same
    // message as an impossible one.
    await type(start, "01/12/2025");
    await start.press("Tab");
    await expect(page.getByText("Please enter a valid date")).toBeVisible();
    await press(page, "Today");
    // The app's day in this test is fixed, so the button has a known result.
    await expect(start).toHaveValue("16 Dec 2026");

    await openScreen(page, "/subscription/packages");
    await press(page, "Add Plan");
    // The price with its comma is fine, whereas "Bill Every" takes whole numbers and must stop the
    // save.
    await fill(page, { Name: "Yearly", Code: "YEAR", Price: "12,000", "Bill Every": "1.5" });
    await choose(page, "Tax Rate", "None");
    await choose(page, "Pricing Type", "Member Pricing");
    await press(page, "Save");
    await expect(page.getByText("Please enter a whole number").first()).toBeVisible();
    await page.getByLabel("Bill Every").fill("1");
    const discount = page.getByRole("textbox", { name: "Discount Rate" });
    await type(discount, "7.5");
    await press(page, "Save");
    // "Bill Every" is correct by now, so the focus shows that the discount of 7.5 is what held
    // back this save.
    await expect(discount).toBeFocused();
    await expect(discount).toHaveValue("7.5");
    await type(discount, "7");
    await press(page, "Save");
    const plan = page.getByRole("region", { name: "Yearly", exact: true });
    await expect(plan).toContainText("12,000");
  });
});

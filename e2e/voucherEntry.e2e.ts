/*
 * Enters vouchers the way a cashier does, by keys, scanner and mouse, and then compares what is
 * stored with sums worked out beforehand. A test seeds parties and goods, fills in the form
 * through VoucherForm, takes the voucher's number from it and looks the voucher up again by that
 * number. Some tests also stop the server, kill the terminal, move the clock or change a record
 * from another desk while a form is open. Totals follow from the seeded prices, which are without
 * tax, so a changed price or rate in the seed changes the expected figures throughout.
 */
import type { Page } from "@playwright/test";
import { unpackRows } from "#shared/bridge/packedRows.ts";
import { voucherTypes } from "#shared/documents/voucherTypes.ts";
import { stateName } from "#shared/gst/states.ts";
import { addDays, formatDate, localDay, today } from "#shared/time/dates.ts";
import { partyForm } from "#testing/books.ts";
import { pulled } from "#testing/server.ts";
import { convertPath, createPath, editPath, familyOf } from "#ui/vouchers/families.ts";
import { button, pickByKeys, press } from "./pages/controls.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { VoucherView } from "./pages/vouchers.ts";
import { allPushed, apiOf, dataOf, expect, holdCalls, openScreen, synchronised, test } from "./support/business.ts";
import { addCustomer, addGoods } from "./support/records.ts";
import { scan, typeBlindly } from "./support/scanner.ts";

/**
 * The customers differ in their place of supply, which decides the kind of tax: a sale to Anil
 * (33) splits it into CGST and SGST, one to Bela (29) bears IGST. Rice costs 100 with 5 % tax and
 * soap 50 with 18 %, so one of each comes to 105 and 59.
 */
async function seed(page: Page) {
  await addCustomer(apiOf(page), "Anil", "9000000001", { place_of_supply: 33 });
  await addCustomer(apiOf(page), "Bela", "9000000002", { place_of_supply: 29 });
  const [rice, soap] = await addGoods(page, [
    ["Rice", "R1", 100, "GST_5"],
    ["Soap", "S1", 50, "GST_18"],
  ]);
  return { riceId: rice?.id, soapId: soap?.id };
}

/**
 * Asks the terminal's own API from within the page, so it also answers while the server is
 * stopped. Vouchers of all types come back, quotes and purchases among them.
 */
const storedVouchers = async (page: Page) => (await dataOf(apiOf(page).getSalesOrder({}))).data;

/**
 * Takes the first voucher with that number, whatever its type, so a test must not rely on it where
 * two types share a number. It throws when there is none, which names the lost number instead of
 * failing later on an undefined value.
 */
async function storedVoucher(page: Page, number: string) {
  const voucher = (await storedVouchers(page)).find(({ voucher_number }) => voucher_number === number);
  if (!voucher) throw new Error(`${number} is not in the books`);
  return voucher;
}

test("a day's billing without the server arrives once when it is back", async ({
  page,
  server,
  terminal,
  business,
}) => {
  const form = new VoucherForm(page);
  const { keyboard } = page;
  await seed(page);
  // The seed has to be in the books before this. From here until the server is started again, the
  // terminal works from what it holds itself.
  await server.stop();

  const number = await test.step("a two-rate invoice from the keyboard alone, part paid", async () => {
    await expect(page.getByRole("main")).toBeVisible();
    await keyboard.press("Alt+S");
    await form.ready("Create Sales");
    // A save without a party is refused, and the keyboard must then be ready for the party's name,
    // since no click follows.
    await keyboard.press("Alt+Enter");
    await expect(page.getByText("Please select a party!")).toBeVisible();
    await pickByKeys(page, "Anil");
    for (const [code, quantity] of [
      ["R1", "2.5"],
      ["S1", "4"],
    ] as const) {
      await pickByKeys(page, code);
      await keyboard.type(quantity);
      await keyboard.press("Enter");
    }
    // Enter on the empty third row ends the list of items and leads to the received amount, where
    // the 200 is typed.
    await keyboard.press("Enter");
    await keyboard.type("200");
    // 2.5 x 100 with 5 % is 262.50 and 4 x 50 with 18 % is 236.00, together 498.50. The 200
    // received leaves 298.50. The tax of 12.50 + 36.00 is halved into 24.25 each for CGST and
    // SGST.
    await expect(form.total).toHaveText("₹ 498.50");
    await expect(form.balance).toHaveText("₹ 298.50");

    // A quick hand asks for the next bill while the saved one is still on the screen.
    const saved = await form.number.inputValue();
    // The number is read before the save, because the form moves on to another bill afterwards and
    // the caller needs this one to find the invoice.
    await form.pressSave();
    await page.getByText("Sales Created Successfully").waitFor({ state: "attached" });
    await keyboard.press("Alt+S");
    // Matches the number field only while it still holds the saved number. A count of zero
    // therefore means that the old bill has left the form.
    await expect(form.number.and(page.locator(`[value="${saved}"]`))).toHaveCount(0);
    return saved;
  });
  const invoice = await storedVoucher(page, number);
  expect(invoice).toMatchObject({ grand_total: 498.5, paid_amount: 200, cgst_total: 24.25, sgst_total: 24.25 });

  await test.step("edited after a reload, with a typed item, and paid off", async () => {
    await form.openEdit(invoice);
    // The reload makes the edit form build itself again from its address alone, without anything
    // kept from the screen before.
    await page.reload();
    await form.cell(0, "Qty").fill("0.1");
    await form.cell(1, "Qty").fill("1");
    // The lines are now worth 10.50 + 59.00 = 69.50, less than the 200 already received, so the
    // save must be refused until the payment is lowered.
    await keyboard.press("Alt+Enter");
    await expect(
      page.getByText("You cannot reduce the quantity. This sale is already partially paid (₹200)."),
    ).toBeVisible();

    await page.getByRole("button", { name: /RECEIVED \(1\)/ }).click();
    const payments = page.getByRole("dialog", { name: "Received Payments" });
    await payments.getByRole("button", { name: "Edit" }).click();
    // A sum is not worked out in this field, it is refused as a number. The dialog stays open with
    // the old payment until a plain amount is given.
    await payments.getByLabel("Amount").fill("200-50");
    await keyboard.press("Enter");
    await expect(page.getByText("Please enter a valid no")).toBeVisible();
    await payments.getByLabel("Amount").fill("150");
    await keyboard.press("Enter");
    await expect(payments).toBeHidden();

    // The gift wrap is a new item without tax, so the total becomes 69.50 + 330.50 = 400. With 150
    // already received, marking it as paid has to fill in the remaining 250.00.
    await form.addLine({ item: "Gift wrap", price: 330.5 });
    await form.markAsPaid.check();
    await expect(form.amount).toHaveValue("250.00");
    await form.save();
    const edited = await storedVoucher(page, number);
    // An invoice that is paid off has no due date any more, and the edit must not change when it
    // was created.
    expect(edited).toMatchObject({
      grand_total: 400,
      paid_amount: 400,
      due_date: null,
      created_at: invoice.created_at,
    });
    expect(edited.items.map(({ product }) => product?.name)).toEqual(["Rice", "Soap", "Gift wrap"]);
  });

  for (const type of voucherTypes.filter((other) => other !== "sales_invoice")) {
    const saved = await form.enter(type, { party: "Bela", lines: [{ item: "Soap", quantity: 2 }] });
    // Two soaps sell for 2 x 50 with 18 % tax, 118. The other side bills the purchase price, and
    // 59 is 2 x 25 with the same tax. No CGST may appear on any of them, since Bela is in another
    // state.
    const total = familyOf(type).side === "sales" ? 118 : 59;
    expect(await storedVoucher(page, saved)).toMatchObject({ type, grand_total: total, cgst_total: 0 });
  }

  await test.step("a conversion resumed after a kill still closes its quote", async () => {
    const quote = (await storedVouchers(page)).find(({ type }) => type === "quote");
    if (!quote) throw new Error("The quote is not in the books");
    await openScreen(page, convertPath(quote));
    await form.ready("Create Sales");
    // The quote's one line fills the first row, so the keyboard waits in the empty row after it.
    await expect(form.cell(1, "Item")).toBeFocused();
    await form.cell(0, "Qty").fill("3");
    await form.markAsPaid.check();
    await page.getByRole("button", { name: "+Add Reference Number" }).click();
    await keyboard.type("UPI-77");
    const [config] = await dataOf(apiOf(page).getSettingsConfig());
    const scope = { userId: Number(config?.user), terminalId: config?.terminal_id, voucherType: "sales_invoice" };
    // The draft is turned into text so that a word can be looked for without knowing where in the
    // draft it is kept.
    const draft = async () => JSON.stringify(await apiOf(page).getVoucherDraft(scope));
    // The draft is stored some time after the typing. A kill before the reference has arrived
    // there would lose the very thing the resumed form is checked for.
    await expect.poll(draft).toContain("UPI-77");
    await terminal.kill();
    await terminal.start();

    await openScreen(page, createPath("sales_invoice"));
    await page.getByRole("button", { name: "Resume" }).click();
    // Three soaps instead of the quoted two: 3 x 50 is 150, the tax on it 27, the total 177. The 3
    // was typed before the kill, so it comes from the draft and not from the quote.
    await expect(form.total).toHaveText("₹ 177.00");
    await expect(form.cell(1, "Item")).toBeFocused();
    const resumed = await form.number.inputValue();
    await form.pressSave();
    const question = page.getByRole("dialog", { name: "Has this payment been made?" });
    await expect(question).toContainText("UPI-77");
    // Escape leaves the question unanswered: nothing is saved and the paid mark stays. The answer
    // "No" does save the invoice, but without a payment, although the mark was set.
    await keyboard.press("Escape");
    await expect(question).toBeHidden();
    await expect(form.markAsPaid).toBeChecked();
    await keyboard.press("Alt+Enter");
    await press(question, "No");
    await expect(form.number).toBeHidden();
    const billed = { type: "sales_invoice", igst_total: 27, is_paid: 0, payments: [] };
    expect(await storedVoucher(page, resumed)).toMatchObject(billed);
    // The resumed form was opened as a plain new sale, so the link to the quote can only have come
    // from the draft. Without it the quote would stay open and could be billed twice.
    expect((await storedVoucher(page, quote.voucher_number)).is_closed).toBe(1);
    expect(await draft()).not.toContain("UPI-77");

    // Such a draft is left when the offer to resume it was closed, and the quote was then converted afresh.
    const conversion = { convertType: "quote", conversionSourceId: quote.id };
    await apiOf(page).saveVoucherDraft({ id: "left", ...scope, payload: { voucherOrder: { conversion } } });
    await openScreen(page, createPath("sales_invoice"));
    await form.ready("Create Sales");
    // The draft names a quote that is closed by now, so opening a new sale has to drop it.
    expect(await draft()).not.toContain("left");
  });

  await server.start();
  await terminal.restart();
  // Waits until the terminal has handed over what it stored. The comparison with the server would
  // otherwise run while vouchers are still on their way.
  await allPushed(page);
  const numbers = (vouchers: { voucher_number: string }[]) =>
    vouchers.map(({ voucher_number }) => voucher_number).sort();
  // Ten are the first invoice, the converted one and one for each of the eight other types. Both
  // lists are sorted, as the two sides may return them in a different order, and a voucher that
  // arrived twice would make the lists unequal.
  expect(numbers(await storedVouchers(page))).toHaveLength(10);
  expect(numbers(await pulled(business, "vouchers"))).toEqual(numbers(await storedVouchers(page)));
  // Both belong to the first invoice: the payment lowered to 150 and the 250 that paid it off. The
  // conversion answered with "No" has added none.
  expect(await pulled(business, "payments")).toHaveLength(2);
});

test.describe("with the server", () => {
  test.use({ settings: { rp_enabled: "1", rp_rate: "10", rp_exchange_rate: "1" } });

  test("combos move their parts, points are earned and spent, and leaving keeps the draft", async ({
    page,
    business,
    server,
    terminal,
  }) => {
    const form = new VoucherForm(page);
    const { riceId, soapId } = await seed(page);
    const combo_items = [
      { component_product_id: riceId, quantity: 2 },
      { component_product_id: soapId, quantity: 1 },
    ];
    const hamper = { name: "Hamper", code: "H1", sale_price: 200, is_tax_included: 1, tax_code: "GST_5", combo_items };
    const { data: combo } = await business.owner.call<{ data: { id: number } }>("POST catalog/combos", hamper);
    // Reads the server's stock, not the terminal's, and keys it by product name. Sales reach the
    // server with a delay, so the callers poll this instead of reading it once.
    const stock = async () => {
      const products: { name: string; inventories: { quantity: number }[] }[] = await pulled(business, "products");
      return Object.fromEntries(products.map(({ name, inventories }) => [name, inventories[0]?.quantity]));
    };

    const offered = page.getByRole("option", { name: /Hamper Combo/ });
    await form.open("sales_invoice");
    await form.cell(0, "Item").pressSequentially("Hamper");
    // The combo was created on the server. Seeing it offered proves that the terminal has fetched
    // it, which must happen before the server is stopped.
    await expect(offered).toBeVisible();
    await server.stop();
    await terminal.restart();
    await form.open("sales_invoice");
    await form.chooseParty("Anil");
    await page.keyboard.type("Hamper");
    await offered.click();
    await page.keyboard.type("3");
    const number = await form.save();
    await server.start();
    // Three hampers take 3 x 2 rice and 3 x 1 soap. The hamper has no stock of its own to lose and
    // stays at 0.
    await expect.poll(stock, synchronised).toEqual({ Rice: -6, Soap: -3, Hamper: 0 });

    // The combo is gone, but the stored invoice must still know its parts. A fourth hamper brings
    // rice to -8 and soap to -4, and the ten soaps sold next bring soap to -14.
    await business.owner.call(`DELETE catalog/combos/${combo.id}`);
    await form.openEdit(await storedVoucher(page, number));
    await form.cell(0, "Qty").fill("4");
    await form.save();
    await form.enter("sales_invoice", { party: "Anil", lines: [{ item: "Soap", quantity: 10 }], paid: "all" });
    await expect.poll(stock).toEqual({ Rice: -8, Soap: -14, Hamper: 0 });

    await form.open("sales_invoice");
    await form.chooseParty("Anil");
    await form.addLine({ item: "Rice" });
    await page.keyboard.press("Alt+P");
    // Leaving for a purchase asks first, and this answer keeps the sale as a draft, which is
    // resumed below.
    await page.getByRole("button", { name: "YES" }).click();
    await form.ready("Create Purchase");
    const festival = { name: "Festival", code: "F1", type: "product", discount_rate: 10, is_time_based: 0 };
    // The price list is made while the draft lies aside. The rice would have cost 105.00 then, and
    // the resumed draft has to come to (100 - 10) with 5 % tax, 94.50.
    await business.owner.call("POST products/price-list", { ...festival, items: [{ product_id: riceId }] });
    await page.keyboard.press("Alt+S");
    await page.getByRole("button", { name: "Resume" }).click();

    await expect(form.total).toHaveText("₹ 94.50");
    await form.party.focus();
    await page.keyboard.press("Escape");
    await expect(page.getByRole("dialog", { name: "Discard changes?" })).toBeVisible();
    // The second Escape answers the question with a no and must give the focus back to the field
    // it was taken from.
    await page.keyboard.press("Escape");
    await expect(page.getByRole("dialog")).toBeHidden();
    await expect(form.party).toBeFocused();

    // The paid bill of ten soaps was 590.00, which makes 59 points at a rate of 10. The hamper
    // bill is unpaid and has earned none.
    await expect(page.getByText("Redeem: 59.00RP")).toBeVisible();
    await form.amount.fill("20");
    const apply = page.getByRole("button", { name: "Apply" });
    await apply.click();
    // Giving up the redemption must not touch the 20.00 that was typed before it.
    await page.getByRole("button", { name: "Cancel" }).last().click();
    await expect(form.amount).toHaveValue("20.00");
    await apply.click();
    await form.markAsPaid.check();
    // The 59 points are worth 59.00, so 94.50 falls to 35.50. Marking the bill as paid replaces
    // the typed 20 by that whole amount.
    expect(await storedVoucher(page, await form.save())).toMatchObject({ grand_total: 35.5, paid_amount: 35.5 });
  });
});

test("a new customer, a number and terms of one's own, and a customer who moves", async ({
  page,
  api,
  workbench: { clock },
}) => {
  const form = new VoucherForm(page);
  // A locator is looked up anew at each use, so this one name stands for whichever dialog is open
  // at the time.
  const dialog = page.getByRole("dialog");
  await form.open("sales_invoice");
  // Nobody has this name yet, so picking it opens the dialog for a new party instead of choosing
  // one.
  await pickByKeys(page, "Chitra");
  await dialog
    .getByLabel(/Phone|Mobile/)
    .first()
    .fill("9000000003");
  await press(dialog, "Save");
  await expect(form.cell(0, "Item")).toBeFocused();
  await form.addLine({ item: "Lamp", price: 100.4, tax: "GST @ 18%" });
  await page.getByLabel("Same As Billing").uncheck();
  await page.getByLabel("Shipping address").focus();
  await pickByKeys(page, "Plot 9");

  await button(page, "Edit").first().click();
  await dialog.getByRole("button", { name: "Yes" }).click();
  await expect(form.number).toBeFocused();
  await page.keyboard.type("OWN/7");
  await page.getByLabel("VOUCHER DATE").fill("28022026");
  await page.getByLabel("DUE IN").fill("15");
  await page.getByRole("checkbox", { name: "Round Off" }).check();
  await press(page, "+ Add Charges");
  await typeBlindly(page, "Delivery[Enter]12.75[Enter]");
  await press(page, "+ Add Reference");
  await typeBlindly(page, "X12[Enter]");
  await expect(form.cell(1, "Item")).toBeFocused();
  // Typed key by key, so that the warning can come up during the typing. The save is refused as
  // well, and the amount stays as typed until it is cleared.
  await form.amount.pressSequentially("1000");
  await expect(page.getByText("warning- please enter the balance amount only")).toBeVisible();
  await page.keyboard.press("Alt+Enter");
  await expect(page.getByText("Received payment amount cannot be greater")).toBeVisible();
  await expect(form.amount).toHaveValue("1000");
  await form.amount.clear();
  const voucher = await storedVoucher(page, await form.save());
  // The lamp is 100.40 with 18 % tax, 118.47, and the delivery adds 12.75 without tax. That is
  // 131.22, which the round-off of -0.22 brings to 131.
  const terms = { voucher_number: "OWN/7", reference: "X12", roundoff: -0.22, grand_total: 131, paid_amount: 0 };
  expect(voucher).toMatchObject(terms);
  // The date was typed without separators, day first. Fifteen days after 28 February 2026 is 15
  // March.
  expect([voucher.voucher_date, voucher.due_date].map(localDay)).toEqual(["2026-02-28", "2026-03-15"]);
  expect(voucher.address).toMatchObject([{ type: "shipping", address: "Plot 9" }]);

  const bought = { party: "Chitra", lines: [{ item: "Lamp" }] };
  const entered = await form.enter("purchase_invoice", bought);
  await form.open("purchase_invoice");
  await form.chooseParty("Chitra");
  await form.addLine({ item: "Bulb", price: 20 });
  await button(page, "Edit").first().click();
  await press(dialog, "Yes");
  // The same supplier and the same number, but in small letters: the case must not hide that this
  // bill was entered before.
  await form.number.fill(entered.toLowerCase());
  const question = page.getByRole("dialog", { name: "Entered before?" });
  await page.keyboard.press("Alt+Enter");
  await expect(question).toBeVisible();
  // Back leaves the question and the form, but loses no bill.
  await page.goBack();
  await expect(form.number).toBeHidden();
  await openScreen(page, createPath("purchase_invoice"));
  await press(dialog, "Resume");
  // The draft brings back the number as it was typed, and the question comes again, because
  // leaving the form did not answer it.
  await expect(form.number).toHaveValue(entered.toLowerCase());
  await page.keyboard.press("Alt+Enter");
  await press(question, "Cancel");
  await button(page, "Edit").first().click();
  await press(dialog, "Yes");
  await form.number.fill("THEIRS/8");
  await form.save();
  await expect(page.getByText("New items are sold at their purchase price")).toBeVisible();

  const moved = { ...partyForm("Chitra"), phone_number: "9000000003", place_of_supply: 27 };
  // The customer now lives in another state than the stored invoice says. Opening that invoice has
  // to ask which of the two counts.
  await dataOf(api.editParty({ ...moved, id: Number(voucher.party_id) }));
  await openScreen(page, editPath("all_sales", voucher.id));
  await dialog.getByRole("button", { name: "Yes, Update" }).click();
  await page.getByRole("button", { name: "Summary" }).click();
  // The tax on 100.40 is 18.07 as a single IGST row. The rate as a whole is the same as before, so
  // the total stays at 131 and just the split changes.
  await expect(dialog.getByRole("row", { name: "IGST @ 18 % ₹ 18.07" })).toBeVisible();
  await page.keyboard.press("Escape");
  // Presses the key without waiting for the form to close, since a question comes first.
  await form.pressSave();
  await press(page.getByRole("dialog", { name: "GST return filed?" }), "Save anyway");
  await expect(form.number).toBeHidden();
  const corrected = await storedVoucher(page, "OWN/7");
  expect(corrected).toMatchObject({ place_of_supply: 27, cgst_total: 0, grand_total: 131 });
  // Whether the return of its month is filed has been said.
  await form.openEdit(corrected);
  await form.cell(0, "Qty").fill("2");
  // An ordinary save, which would not get through if the question about the return came up again.
  await form.save();

  // Kept before the clock moves, because today() would give the next day after midnight.
  const day = today();
  await clock.moveTo(`${day}T23:50`);
  await form.open("sales_invoice");
  // Round Off was ticked in an earlier invoice, and a new one starts with the same choice.
  await expect(page.getByRole("checkbox", { name: "Round Off" })).toBeChecked();
  await form.chooseParty("Chitra");
  await form.addLine({ item: "Lamp", price: 10 });
  // A day that is chosen counts, also if it is the one on show.
  await page.getByLabel("VOUCHER DATE").fill(formatDate(day, "DD/MM/YY"));
  // Four minutes past midnight a date that merely followed the clock would have moved on. The
  // chosen one must be stored as it is.
  await clock.moveTo(`${addDays(day, 1)}T00:04`);
  expect(localDay((await storedVoucher(page, await form.save())).voucher_date)).toBe(day);
});

test("a new item that is typed before the list has arrived is taken by Enter", async ({ page }) => {
  // The call is held back before the reload, so that the new page finds its list of products still
  // on the way. The returned function lets it through.
  const readCatalogue = await holdCalls(page, "get-product-changes");
  const form = new VoucherForm(page);
  await page.reload();
  await form.open("sales_invoice");
  await form.cell(0, "Item").pressSequentially("Gift wrap");
  await expect(page.getByText("Loading...")).toBeVisible();
  readCatalogue();
  const add = page.getByRole("option", { name: 'Add "Gift wrap"' });
  await expect(add).toBeVisible();
  // Escape closes the list but keeps the text, so a click in the field can offer the new item
  // again.
  await page.keyboard.press("Escape");
  await expect(add).toBeHidden();
  await form.cell(0, "Item").click();
  await expect(add).toBeVisible();
  await page.keyboard.press("Enter");
  await expect(form.cell(0, "Qty")).toBeFocused();
});

test("the item chosen with the arrow keys is billed, even if another desk sells one meanwhile", async ({
  page,
  business,
}) => {
  const [rice] = await addGoods(page, [
    ["Rice", "R1", 200],
    ["Rice flour", "R2", 100],
  ]);
  const form = new VoucherForm(page);
  await form.open("sales_invoice");
  await form.cell(0, "Item").pressSequentially("Rice");
  await expect(page.getByRole("option", { name: "Rice flour" })).toBeVisible();
  await page.keyboard.press("ArrowDown");
  const voucher_items = [{ id: 2, product_id: rice?.id, quantity: 3 }];
  await business.owner.call("POST voucher", { id: 1, type: "sales_invoice", voucher_items });
  // Waits for the other desk's sale to show in the open list. Only then does Enter test whether
  // the refreshed list still has the second entry chosen and has not jumped back to Rice.
  await expect(page.getByRole("option", { name: "Stock: -3" })).toBeVisible(synchronised);
  await page.keyboard.press("Enter");
  await expect(form.cell(0, "Item")).toHaveValue("Rice flour R2");
});

test("a listed price, a second address and a preview that is skipped for good", async ({ page, api, business }) => {
  const [form, view] = [new VoucherForm(page), new VoucherView(page)];
  const devi = { name: "Devi", phone_number: "9000000004", created_by: 1, updated_by: 1 };
  const addressAt = (address: string, status: boolean) => ({ ...devi, address, state: 33, status });
  // The address with the true status is the one billed to, although it comes second. The other is
  // there to be picked for shipping.
  const party_address = [addressAt("7 Godown Road", false), addressAt("12 Bazaar Street", true)];
  await addCustomer(api, devi.name, devi.phone_number, { party_address });
  const { riceId } = await seed(page);
  const festival = { name: "Festival", code: "F1", type: "product", discount_rate: 10, is_time_based: 0 };
  await business.owner.call("POST products/price-list", { ...festival, items: [{ product_id: riceId }] });

  await form.open("sales_invoice");
  await form.chooseParty("Devi");
  await page.getByLabel("Same As Billing").uncheck();
  await page.getByLabel("Shipping address").focus();
  await pickByKeys(page, "Godown");
  await form.addLine({ item: "Rice" });
  await expect(page.getByText("! Auto discount applied")).toBeVisible();
  await expect(form.total).toHaveText("₹ 94.50");
  // The listed tenth is ten rupees by now, however many are bought.
  await form.cell(0, "Discount Amount").fill("10");
  // The discount was changed from a rate into an amount: 3 x 100 - 10 is 290, with tax 304.50. A
  // tenth of the three would have given 283.50.
  await form.cell(0, "Qty").fill("3");
  await expect(form.total).toHaveText("₹ 304.50");
  await form.cell(0, "Qty").fill("1");

  // The second click of the pair must not save a second voucher, and the list compared below has
  // exactly one entry.
  await view.button("Preview & Send").dblclick();
  await expect(view.sheet).toContainText(/12 Bazaar Street.*7 Godown Road/s);
  await view.button("Skip").click();
  await expect.poll(() => storedVouchers(page)).toMatchObject([{ is_invoice_preview: 0 }]);

  await view.button("Edit").click();
  await expect(page.getByRole("group", { name: "SHIP TO" })).toContainText("7 Godown Road");
  await form.cell(0, "Qty").fill("2");
  // Asking for a new sale from a changed edit has to raise the question, and the form stays where
  // it is.
  await page.keyboard.press("Alt+S");
  await press(page, "Continue editing");
  await form.cell(0, "Qty").focus();
  // The first Escape just takes the focus out of the field, the second one leaves the form. The 2
  // was not saved, so the stored invoice still has one rice at 94.50.
  await page.keyboard.press("Escape");
  await expect(form.cell(0, "Qty")).not.toBeFocused();
  await page.keyboard.press("Escape");
  await expect(page.getByRole("heading", { name: "Sales", exact: true })).toBeVisible();
  expect(await storedVouchers(page)).toMatchObject([{ grand_total: 94.5 }]);
});

test("a scanned basket for a buyer who is registered in another state", async ({ page, api }) => {
  const form = new VoucherForm(page);
  const buyer = { ...partyForm("Deccan"), phone_number: "9000000005", gstin: "27AAPFU0939F1ZV" };
  await dataOf(api.saveParty(buyer));
  await seed(page);
  await form.open("sales_invoice");
  await form.chooseParty("Deccan");
  // The state follows from the GSTIN, whose first two digits, 27, are the code of Maharashtra.
  await expect(page.getByLabel("PLACE OF SUPPLY").first()).toHaveValue("Maharashtra");

  await form.cell(0, "Item").focus();
  // Repeated codes add up in one row even when others come between: three rice and two soap. The
  // last code belongs to no product and must not disturb the rows.
  await scan(page, "R1", "R1", "S1", "R1", "S1", "8901000000011");
  await expect(page.getByText("Product not found")).toBeVisible();
  await form.cell(0, "Price").focus();
  // A scan while the price has the focus counts as a scan, not as typing: the rice goes to 4 and
  // keeps its price of 100.
  await scan(page, "R1");
  await expect(form.cell(0, "Qty")).toHaveValue("4");
  await form.addLine({ item: "Gift wrap", price: 10 });
  // The names differ in their case alone, so both rows belong to one new product but keep their
  // own price. The HSN typed in the fourth row therefore has to reach the product of the third as
  // well.
  await form.addLine({ item: "gift wrap", price: 20 });
  await page.getByRole("switch", { name: "HSN" }).check();
  await form.cell(3, "HSN").fill("4819");

  await page.getByRole("switch", { name: "Discount" }).check();
  await form.cell(1, "Discount Rate").pressSequentially("150");
  await page.keyboard.press("Alt+Enter");
  await expect(page.getByText("A discount cannot be more")).toBeVisible();
  await form.cell(1, "Discount Rate").clear();

  const { items, ...voucher } = await storedVoucher(page, await form.save());
  // 400 with 5 % tax is 420, 100 with 18 % is 118, and the wraps add 30 without tax: 568. The tax
  // is 20 + 18 = 38, all of it IGST.
  expect(voucher).toMatchObject({ place_of_supply: 27, supply_type: "INTRB2B", igst_total: 38, grand_total: 568 });
  expect(items.map(({ quantity, item_price }) => `${quantity} x ${item_price}`)).toEqual([
    "4 x 100",
    "2 x 50",
    "1 x 10",
    "1 x 20",
  ]);
  expect(items[3]?.product).toMatchObject({ id: items[2]?.product_id, hsn: 4819 });

  // The buyer's next GSTIN reaches the stored invoice only when that is asked for.
  const newGstin = "27AAPFU0939F2ZU";
  await dataOf(api.editParty({ ...buyer, id: Number(voucher.party_id), gstin: newGstin }));
  // The order matters: once the update is accepted, the invoice and the party agree and there is
  // nothing left to ask about. The state is 27 in both numbers, so the total does not change.
  for (const [answer, gstin] of [
    ["No, Keep Original", buyer.gstin],
    ["Yes, Update", newGstin],
  ]) {
    await openScreen(page, editPath("sales_invoice", voucher.id));
    await page.getByRole("dialog", { name: "GSTIN Changed" }).getByRole("button", { name: answer }).click();
    await expect(page.getByText(`GSTIN : ${gstin}`)).toBeVisible();
    expect(await storedVoucher(page, await form.save())).toMatchObject({ gstin, grand_total: 568 });
  }

  await test.step("a quote for a consumer who has moved is billed to the address whose tax it bears", async () => {
    // The type is taken off because these fields are spread into the address too, where the
    // party's type does not belong. livesIn puts it back on the party itself.
    const { type, ...asha } = { ...partyForm("Asha"), phone_number: "9000000006" };
    const livesIn = (state: number) => ({ type, party_address: [{ ...asha, address: `${state} Fort`, state }] });
    const { id } = await dataOf(api.saveParty({ ...asha, ...livesIn(33) }));
    const lines = [{ item: "Rice" }];
    const quote = await storedVoucher(page, await form.enter("quote", { party: "Asha", lines }));
    await dataOf(api.editParty({ ...asha, id, ...livesIn(27) }));
    for (const [answer, state] of [
      ["No, Keep Original", 33],
      ["Yes, Update", 27],
    ] as const) {
      await openScreen(page, convertPath(quote));
      await press(page, answer);
      await form.ready("Create Sales");
      await expect(page.getByRole("group", { name: "BILL TO" })).toContainText(`${state} Fort`);
      await expect(page.getByLabel("PLACE OF SUPPLY").first()).toHaveValue(stateName(state));
      // The next round converts the same quote by the same path, so the form is left unsaved in
      // between and has to start over.
      await openScreen(page, "/dashboard/sales");
    }
  });
});

/** What is typed without a look at the screen, and what is billed. `<Qty Soap>` is a click in the row of the soap. */
const unseen = [
  ["Soap[Enter]Rice[Enter]<Qty Soap>12[Enter]Lamp[Enter]", "12 Soap, 1 Rice, 1 Lamp"],
  ["(S1)(R1)(S1)[Enter]Lamp[Enter]<Qty Lamp>2", "2 Soap, 1 Rice, 2 Lamp"],
  ["(S1)Rice[Tab]2[Enter]La(L1)", "1 Soap, 2 Rice, 1 Lamp"],
  ["(S1)6[Enter](R1)(S1)2[Enter]", "6 Soap, 1 Rice, 2 Soap"],
  ["Soap[Enter]2[Enter][Shift+Tab]1[Enter]Rice[Enter]", "1 Soap, 1 Rice"],
  ["Soap[Enter]2[Tab]55[Enter][Shift+Tab]45[Enter]Rice[Enter]", "2 Soap, 1 Rice"],
  ["Soap[Enter]2[Enter]Rice[Enter][Enter][Enter][Shift+Tab][Shift+Tab]3[Enter]Lamp[Enter]", "2 Soap, 3 Rice, 1 Lamp"],
  ["Soap[Enter]Rice[Enter]<Delete Line Item Soap>Lamp[Enter]4", "1 Rice, 4 Lamp"],
  ["Soap[Enter]Rice[Enter]2[Enter]<Clear Soap>Lamp[Enter]4[Enter][Shift+Tab][Shift+Tab][Shift+Tab]3", "4 Lamp, 3 Rice"],
  ["Rice[Enter]40[Enter][Shift+Tab][Shift+Tab]Lamp[Enter][Enter]Soap[Enter]", "40 Lamp, 1 Soap"],
  ["Soap[Enter][Shift+Tab][Shift+Tab][Enter]Rice[Enter]", "1 Soap, 1 Rice"],
  ["Soap[Enter]Rice[Enter]<Qty Soap>4[ArrowDown]5", "4 Soap, 5 Rice"],
  ["Soap[Enter]<Tax Soap>[ArrowDown][Enter]501[Enter]2", "1 Soap, 2 501 Bar"],
  ["Soap 1[Enter]2[Tab]30[Enter]Soap[Enter]", "2 Soap 1, 1 Soap"],
  ["4 inch hinge[Enter]hinge 6[Enter]12[Tab]35[Enter]Lamp[Enter]", "1 Hinge 4 inch, 12 hinge 6, 1 Lamp"],
  ["Rice[Enter]40[Enter]Soap[Enter]<Item Rice>lam<Qty Soap><Item lam>Lamp[Enter]", "40 Lamp, 1 Soap"],
  ["Rice[Enter]4[Enter]Soap[Enter]<Item Rice>lam(L1)<Item lam>[Escape]", "4 Rice, 1 Soap, 1 Lamp"],
  ["Lamp[Enter]Soap 5[Enter][Shift+Tab][Shift+Tab]6<Item Soap>Soap[Enter]", "6 Lamp, 1 Soap"],
  ["Rice[Enter]4[Enter][Shift+Tab][Shift+Tab]2 soap[Enter]3[Tab]45[Shift+Tab][Shift+Tab][Escape]", "4 Rice"],
  ["Rice[Enter][Enter][Enter]50[Enter]card[Enter]Lamp[Enter]", "1 Rice, 1 Lamp"],
  ["Rice[Enter][Enter][Enter]50[Enter]Carpet[Enter]2[Enter](S1)", "1 Rice, 2 Carpet, 1 Soap"],
  ["Rice[Enter][Enter][Enter]50[Enter](S1)", "1 Rice, 1 Soap"],
] as const;

test("what is typed without a look at the screen is what is billed", async ({ page }) => {
  const form = new VoucherForm(page);
  await seed(page);
  await addGoods(page, [
    ["Lamp", "L1", 100],
    ["501 Bar", "B1", 30],
    ["Hinge 4 inch", "H1", 30],
    ["Carpet", "C1", 30],
    ["Unpriced", "U1", 0],
  ]);

  // Plays a row of the table: bare text is typed, [..] is a key, (..) a scan and <..> a click.
  // "(S1)Rice[Tab]2" scans S1, types Rice, presses Tab and types 2. In <..> the last word names
  // the row and the words before it the control, so "Delete Line Item Soap" splits after Item.
  async function enterUnseen(keys: string) {
    for (const [, text, key, code, label = "", item = ""] of keys.matchAll(
      /([^[(<]+)|\[(.+?)\]|\((.+?)\)|<(.+?) (\w+)>/g,
    )) {
      if (text) await page.keyboard.type(text);
      else if (key) await page.keyboard.press(key);
      else if (code) await scan(page, code);
      else {
        // Finds the row by the start of a field's value, so a half-typed name such as "lam" can be
        // pointed at too.
        const row = form.rows.filter({ has: page.locator(`[value^="${item}"]`) });
        await row.hover();
        // The control is known by its label or by its title. The exact match keeps "Item" from
        // also meaning "Delete Line Item".
        await row
          .getByLabel(label, { exact: true })
          .or(row.getByTitle(label, { exact: true }))
          .click();
      }
    }
  }

  // Writes the stored lines in their order as "quantity name", the form the table uses. A swapped
  // row fails as surely as a wrong quantity.
  const stored = async (number: string) =>
    (await storedVoucher(page, number)).items.map(({ quantity, product }) => `${quantity} ${product?.name}`).join(", ");
  for (const [keys, billed] of unseen) {
    // The cases share one set of books, so an item that one of them creates, such as "Soap 1", is
    // on offer in those after it. Moving a row of the table can change what another one finds.
    await test.step(keys, async () => {
      await form.open("sales_invoice");
      await form.chooseParty("Anil");
      await enterUnseen(keys);
      expect(await stored(await form.save())).toBe(billed);
    });
  }

  // The number of a machine is no part of its name, and neither is a quantity. What is typed behind it goes on, and the save
  // leads back to it. The goods then get the quantity and the price that were typed beside it.
  await form.open("sales_invoice");
  await form.chooseParty("Anil");
  // Leaves three names that match no product in the first three rows, while the lamp and the rice
  // behind them are entered as usual. The unknown code between them adds no row.
  await enterUnseen(
    "Soap SN 4502411[Enter][Enter]2 soap[Tab]3[Tab]45[Enter]soap 5[Enter](8901000000011)(L1)Rice[Enter]2[Enter]",
  );
  for (const row of [0, 1, 2]) {
    // A refused save leads to the first row that is still open. Choosing Soap there settles it,
    // and the next save stops one row further down.
    await page.keyboard.press("Alt+Enter");
    await expect(form.cell(row, "Item")).toBeFocused();
    if (row === 1) await expect(page.getByRole("option", { name: /^Soap ?S1|^Add "2 soap"$/ })).toHaveCount(2);
    await enterUnseen("Soap[Enter]");
  }
  // The typed 45 has to outlast the choice of the soap, which would bring its own price of 50.
  await expect(form.cell(1, "Price")).toHaveValue("45.00");
  expect(await stored(await form.save())).toBe("1 Soap, 3 Soap, 1 Soap, 1 Lamp, 2 Rice");

  const payments = unpackRows(await dataOf(apiOf(page).getPaymentRows({})));
  // These come from the three table rows with a 50, the latest first. "card" after the amount is a
  // way to pay, but "Carpet" is an item, although it starts almost alike, and leaves the payment
  // at cash.
  expect(payments.map(({ amount, mode }) => `${amount} ${mode}`)).toEqual(["50 cash", "50 cash", "50 card"]);

  // Somebody who walks in pays at once, and Enter leads on past the amount, or a typed one takes its place.
  for (const [keys, paid_amount] of [
    ["Rice[Enter][Enter][Enter][Enter]upi", 105],
    ["Rice[Enter][Enter][Enter]60[Enter]upi", 60],
  ] as const) {
    await form.open("sales_invoice");
    await form.chooseParty("Walk-in");
    await enterUnseen(keys);
    const sale = await storedVoucher(page, await form.save());
    // One rice with its tax is 105, which is taken as paid when Enter passes the amount by. A
    // typed 60 is kept instead.
    expect(sale).toMatchObject({ paid_amount, payments: [{ payment: { mode: "upi" } }] });
  }

  // What would be given away is asked about, on an edit too.
  const question = page.getByRole("dialog", { name: "No price?" });
  await form.open("quote");
  await form.chooseParty("Anil");
  await enterUnseen("Rice[Enter]Sopa[Tab]2[Enter]Unpriced[Enter]");
  await page.keyboard.press("Alt+Enter");
  await expect(question).toContainText("Sopa");
  // Enter at the question chooses to go back, not to save, and lands on the price that is wanting.
  await page.keyboard.press("Enter");
  await expect(form.cell(1, "Price")).toBeFocused();
  await page.keyboard.type("30");
  const number = await form.number.inputValue();
  await page.keyboard.press("Alt+Enter");
  // Sopa has its price of 30 now, so the list must begin with Unpriced right after the colon.
  await expect(question).toContainText("The customer would get this for nothing:Unpriced");
  await press(question, "Save anyway");
  await expect(form.number).toBeHidden();
  await form.openEdit(await storedVoucher(page, number));
  // The opened edit has the keyboard in its empty row, so the new name can be typed without a
  // click.
  await enterUnseen("Lapm");
  await page.keyboard.press("Enter");
  await page.keyboard.press("Alt+Enter");
  await press(question, "Save anyway");
  await expect(form.number).toBeHidden();
  expect(await stored(number)).toBe("1 Rice, 2 Sopa, 1 Unpriced, 1 Lapm");

  // A name in the amount, with its quantity, is no money, and a figure alone no goods.
  await form.open("sales_invoice");
  await form.chooseParty("Anil");
  await enterUnseen("Rice[Enter][Enter][Enter]Soap[Enter]12[Enter]");
  await page.keyboard.press("Alt+Enter");
  // The save is refused twice in turn. First the keyboard is led to the item of the second row,
  // and once Lamp is chosen there, the message about the number comes up.
  await expect(form.cell(1, "Item")).toBeFocused();
  await enterUnseen("Lamp[Enter]");
  await page.keyboard.press("Alt+Enter");
  await expect(page.getByText("Please enter a valid no")).toBeVisible();
});

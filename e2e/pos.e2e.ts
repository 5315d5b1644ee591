/*
 * Rings up sales in the browser by scanner, keyboard and touch, and checks what is stored against
 * what the hands did. The tests share a small stock, and the totals come from its prices and
 * taxes, so a change there shifts figures throughout. Where a test stops the server, goods and
 * customers are stored first, and the terminal then has to sell by itself. Bills follow one
 * another on the same counter, so a step often needs what the one before it left, such as an open
 * receipt, a second bill or a word not yet rung up.
 */
import { productForm } from "#testing/books.ts";
import { createPath } from "#ui/vouchers/families.ts";
import { button, doubleTap, fill, press } from "./pages/controls.ts";
import { CounterPage, TouchCounterPage } from "./pages/counter.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { type Api, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";
import { scanAcross, typeBlindly } from "./support/scanner.ts";

const TEA = "8901000000011";
const SOAP = "8901000000028";
/**
 * 33 is the GST code of Tamil Nadu. The customer at 29 in the first test is charged IGST instead.
 */
const inTamilNadu = { place_of_supply: 33 };

/**
 * The basis of the totals below: tea costs 200 and 5% on top, so 210; soap costs 59 with its 18%
 * inside; a bag adds 5. Because the last item is named like the code of the tea, a scan that went
 * by names would ring up the wrong goods.
 */
async function stockTheShop(api: Api): Promise<void> {
  const goods = [
    { ...productForm("Assam tea", 50), code: TEA, sale_price: 200, tax_code: "GST_5", is_tax_included: 0 },
    { ...productForm("Neem soap", 50), code: SOAP, sale_price: 59, tax_code: "GST_18", is_tax_included: 1 },
    { ...productForm("Carry bag", 50), code: "101", sale_price: 5 },
    // Its name is the code of the tea.
    { ...productForm(TEA, 50), code: "DECOY" },
  ];
  for (const products of goods) await dataOf(api.createProduct({ products }));
}

/** Waits until the unfinished bill is kept with this one line. */
async function draftHolds(api: Api, line: { product_name: string; quantity: number }): Promise<void> {
  const [config] = await dataOf(api.getSettingsConfig());
  const scope = { userId: Number(config?.user), terminalId: config?.terminal_id, voucherType: "sales_invoice" };
  // toMatchObject wants arrays of equal length, so the draft must hold this line and no other.
  const data = { payload: { voucherOrder: { lines: [line] } } };
  // Asks again until it matches, for the draft need not be stored yet when the screen already
  // shows the line.
  await expect.poll(() => api.getVoucherDraft(scope)).toMatchObject({ data });
}

const salesOf = async (api: Api) => (await dataOf(api.getSalesOrder())).data;

/** What is typed without a look at the screen, and what is then stored. */
const atKeyboardCounter: [hands: string, stored: string][] = [
  ["neem[Enter]assam[Enter]carry[Enter][F5]", "Neem soap 1, Assam tea 1, Carry bag 1: paid"],
  [`<${SOAP}><101><${SOAP}>[Tab]12[Enter][F5]`, "Neem soap 12, Carry bag 1: paid"],
  [`<${SOAP}><${TEA}>[Tab]2[Enter][Tab]3[Enter][F6]`, "Neem soap 1, Assam tea 3: paid"],
  // One of the goods lies at two places of the basket.
  [`<${SOAP}>[Tab]6[Enter]assam[Enter]<${SOAP}>[Tab]2[Enter][F5]`, "Neem soap 6, Assam tea 1, Neem soap 2: paid"],
  [
    "carry[Tab]1[Enter]neem[Enter]carry[Tab]2[Enter]carry[Enter][F5]",
    "Carry bag 1, Neem soap 1, Carry bag 2, Carry bag 1: paid",
  ],
  ["neem[Enter][Tab]2[Enter]assam[Tab]3[Enter][Shift+Tab]4[Enter][F5]", "Neem soap 2, Assam tea 4: paid"],
  ["neem[Enter][Alt+e]25[Enter]carry[Enter][F5]", "Neem soap 1, Carry bag 1: paid"],
  // The last receipt is still on show.
  [`[F5]<${SOAP}><101>carry[Enter]`, "Neem soap 1, Carry bag 2: paid"],
  [`<${SOAP}><101>[F7]<${TEA}>[Delete]`, "Neem soap 1, Carry bag 1: paid"],
  [`<${SOAP}><101><${TEA}>[Delete][Delete][F5]`, "Neem soap 1: paid"],
  [`<${SOAP}>[F5]assam[Enter][Tab]2`, "Neem soap 1, Assam tea 2: paid"],
  ["rice[Tab]0.35[Enter]rice[Tab]0.5[Enter][F5]neem[Enter]", "Rice 0.35, Rice 0.5, Neem soap 1: paid"],
  ["neem[Enter][F5]5 star[Enter]", "Neem soap 1, 5 Star 1: paid"],
  ["neem[Enter][F5][Escape][Delete]carry[Enter]", "Carry bag 1: paid"],
  ["neem[Enter][F5][Escape][Delete][F2]Asha[Enter]assam[Enter]", "Assam tea 1: Asha owes"],
  ["[F5]assam[Enter][F2]Asha[Enter]", "Assam tea 1: Asha owes"],
  ["[F2]Asha[Enter][F5]assam[Enter]", "Assam tea 1: paid"],
  ["neem[Enter]te[F3][Delete][Delete][F5]", "Neem soap 1: paid"],
  ["[F2]Asha[Enter]assam[Enter]neem[Enter]", "Assam tea 1, Neem soap 1: Asha owes"],
  ["[F7]neem[Enter][F5]50[Enter]", "Neem soap 1: Walk-in owes"],
  [`<${SOAP}>[Tab]2[Tab]carry[Enter][F6]`, "Neem soap 2, Carry bag 1: paid"],
  ["neem[Tab]2[Enter][Alt+e]25[Enter]assam[Tab]4[Enter][Delete][F5]", "Neem soap 2: paid"],
  ["carry[Tab]3[Escape]101[Enter][F5]", "Carry bag 3, Carry bag 1: paid"],
  [`<${SOAP}>[Control+n]<101>[F5]`, "Carry bag 1: paid"],
  ["[Control+ArrowLeft]assam[Enter][F5]", "Neem soap 1, Assam tea 1: paid"],
];

test("without the server, a sale needs nothing but the scanner and the keyboard", async ({ page, api, server }) => {
  await stockTheShop(api);
  await addCustomer(api, "Meera Traders", "9000000001", { place_of_supply: 29 });
  await server.stop();
  const counter = new CounterPage(page);
  await counter.open();

  await counter.scan(TEA, SOAP);
  // Control+s is pressed twice, and the list of one sale below shows that the second press stored
  // nothing.
  await counter.press("F5", "Control+s", "Control+s");
  // 210 for the tea and 59 for the soap.
  await expect(counter.printDialog).toContainText(/GRAND TOTAL\s+269\.00\s*PAID\s+269\.00/);
  expect(await salesOf(api)).toMatchObject([
    {
      grand_total: 269,
      is_paid: 1,
      supply_type: "INTRAB2C",
      items: [{ product_name: "Assam tea" }, { product_name: "Neem soap" }],
      payments: [{ payment: { mode: "cash", amount: 269 } }],
    },
  ]);

  await test.step("the next scan puts the receipt away, and the cart is edited by keys", async () => {
    await counter.scan(SOAP);
    await expect(counter.printDialog).toBeHidden();
    await counter.press("F3");
    await page.keyboard.type("assam");
    // A quantity of 0 is not accepted: after Enter the focus is still in the field, and the 3
    // typed next takes its place.
    await counter.press("Enter", "Tab", "0", "Enter");
    await expect(counter.field("Assam tea", "Quantity")).toBeFocused();
    // 3 at a price of 100 make 300, less 10% 270, with 5% tax 283.50. ArrowUp and Delete then
    // remove the soap and leave the tea.
    await counter.press("3", "Alt+e", "1", "0", "0", "Alt+d", "Enter", "1", "0", "ArrowUp", "Delete");
    await expect(counter.lines).toHaveCount(1);
    await expect(counter.figure("TOTAL")).toContainText("283.50");

    // A scan into the quantity, or into the amount received, is an item and no figure.
    await counter.scan(SOAP);
    await counter.press("F5");
    await counter.scan(SOAP);
    // Two soaps add 118 to the 283.50. Had the code been read as an amount, the change would not
    // be 0.
    await expect(counter.figure("TOTAL")).toContainText("401.50");
    await expect(counter.figure("CHANGE")).toContainText("₹ 0.00");
    await counter.field("Neem soap", "Quantity").press("Delete");
    await counter.field("Assam tea", "Quantity").focus();
    await counter.scan("101");
    await expect(counter.figure("TOTAL")).toContainText("288.50");
    await counter.field("Carry bag", "Quantity").press("Delete");
    await page.getByRole("switch", { name: "Enable order discount" }).click();
    // The tea still has its own 10%, and a bill takes line discounts or an order discount, not
    // both.
    await expect(counter.toast("please remove the discounts applied to individual items.")).toBeVisible();
  });

  await test.step("more than the total shows the change, and is refused", async () => {
    await counter.chooseCustomer("Meera Traders");
    // 500 less 283.50 would be 216.50 to give back. The bill stays unsaved until F7 pays it.
    await counter.press("F5", "5", "0", "0", "Control+s");
    await expect(counter.figure("CHANGE")).toContainText("216.50");
    await expect(counter.toast("Received payment amount cannot be greater")).toBeVisible();
    await counter.press("F7");
    // The place of this customer is 29, so the tax is a single IGST, 5% of 270.
    expect(await counter.save()).toMatch(/IGST @ 5%\s+13\.50/);
    await expect(counter.search).toBeFocused();
    await counter.press("Control+p");
    await expect(counter.toast("Save invoice first to preview/print.")).toBeVisible();
  });

  expect(await salesOf(api)).toHaveLength(2);
  expect(await salesOf(api)).toContainEqual(expect.objectContaining({ supply_type: "INTRB2C", paid_amount: 283.5 }));
});

test("whoever types without a look at the screen bills what was meant", async ({ page, api, server }) => {
  await stockTheShop(api);
  // Rice is sold by weight, so fractions such as 0.35 can be billed; 5 Star begins with a figure;
  // Lamp has no price. Rows of the table and steps below turn on these.
  await dataOf(api.createProduct({ products: { ...productForm("Rice", 50), unit: "KGS", sale_price: 60 } }));
  await dataOf(api.createProduct({ products: { ...productForm("5 Star", 50), sale_price: 10 } }));
  await dataOf(api.createProduct({ products: { ...productForm("Lamp", 50), sale_price: 0 } }));
  await addCustomer(api, "Asha", "9000000002", inTamilNadu);
  await server.stop();
  const counter = new CounterPage(page);
  await counter.open();

  async function storedNow(): Promise<string> {
    // Takes the first entry for the latest sale, so it counts on the list being newest first.
    const [sale] = await salesOf(api);
    const lines = sale?.items?.map(({ product_name, quantity }) => `${product_name} ${quantity}`);
    return `${lines?.join(", ")}: ${sale?.is_paid ? "paid" : `${sale?.party?.name} owes`}`;
  }

  const stored: string[] = [];
  // The rows run on one counter and in order. The last one goes left to the bill with the soap
  // that the row before it left open, so rows cannot be moved or taken out freely.
  for (const [hands] of atKeyboardCounter) {
    await test.step(hands, async () => {
      await typeBlindly(page, `${hands}[Control+Enter]`);
      // The receipt stays open: the next customer's goods put it away.
      await expect(counter.printDialog).toBeVisible();
      stored.push(await storedNow());
    });
  }
  // Compared after the loop, so that a difference shows together with the other rows.
  expect(stored).toEqual(atKeyboardCounter.map(([, meant]) => meant));

  await test.step("an order discount, and a name where the amount received belongs", async () => {
    await counter.scan(SOAP);
    await counter.giveOrderDiscount(10, "₹");
    // The word rice is typed while the amount received has the focus, and it still has to become
    // an item.
    await typeBlindly(page, "[Enter]carry[Enter]assam[Tab]2[F5]rice[Enter][Control+Enter]");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Neem soap 1, Carry bag 1, Assam tea 2, Rice 1: paid");
    await counter.scan(SOAP);
    await page.getByRole("switch", { name: "Enable order discount" }).check();
    await counter.orderDiscount.fill("10");
    // 59 less ₹ 10 is 49; 10% would give 53.10.
    await expect(counter.figure("TOTAL"), "the next discount is in ₹ too").toContainText("49.00");
    await counter.field("Neem soap", "Quantity").press("Delete");
  });

  await test.step("a customer whom nobody knows", async () => {
    await typeBlindly(page, "[F2]9000011111[Enter]neem[Enter][F5][Control+Enter]");
    // A number that belongs to no customer stops the save, and the soap already rung up stays on
    // the bill.
    await expect(counter.toast("Please choose from the list")).toBeVisible();
    await typeBlindly(page, "[Enter][ArrowDown][Enter]Asha[Enter]carry[Enter][Control+Enter]");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Neem soap 1, Carry bag 1: paid");

    await typeBlindly(page, "[F2]9000011111[Enter]neem[Enter][F5][Control+Enter]");
    await expect(page.getByRole("combobox", { name: "Search customer" })).toBeFocused();
    // The name ash is left unfinished on the first bill when Control+n opens another. It must not
    // hold up the sale made there, and is asked about when the first bill is saved.
    await typeBlindly(page, "[Delete][Enter]carry[Enter][F2]ash[Control+n]assam[Enter][F5][Control+Enter]");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Assam tea 1: paid");
    await typeBlindly(page, "[Control+ArrowLeft][Control+Enter]");
    await expect(page.getByRole("dialog")).toContainText(/Not on the bill\s*ash\s*Cancel/);
    await press(page, "Save anyway");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Neem soap 1, Carry bag 1: paid");
  });

  await test.step("a payment that was forgotten", async () => {
    await typeBlindly(page, "neem[Enter]<404404404>[Control+Enter]");
    await press(page, "Save anyway");
    await expect(page.getByRole("dialog", { name: "Not paid?" })).toBeVisible();
    // Enter goes back to the bill. 49 of 59 is too little, so the question returns, now with a
    // hint about Payments.
    await typeBlindly(page, "[Enter][F5]49[Enter][Control+Enter]");
    await expect(page.getByRole("dialog", { name: "Not paid?" })).toContainText("add it under Payments");
    // The next customer's goods must not land on this bill.
    await typeBlindly(page, "assam[Enter]carry[Enter][Escape][F7][Control+Enter]");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Neem soap 1: paid");
  });

  await test.step("names and codes that no goods have, a price that was looked up, and one that is missing", async () => {
    await typeBlindly(
      page,
      "haircut[Enter]2 soap[Enter]neeem[Enter]neem[Enter]<404>[Tab]6[Enter][Delete]assm[Tab]101[Enter]<404404404>as<101>lamp[Enter][F5]",
    );
    // The word neeem is not in the list, as neem was rung up right after it. The word as is what
    // stood in the search when the scan cut in.
    await counter.press("Control+Enter");
    await expect(page.getByRole("dialog")).toContainText(
      /Not on the bill\s*haircut, 2 soap, 404, assm, 404404404, as\s*Cancel/,
    );
    await press(page, "Save anyway");
    await expect(page.getByRole("dialog")).toContainText(
      /No price\?\s*The customer would get this for nothing:\s*Lamp/,
    );
    await press(page, "Save anyway");
    await expect(counter.printDialog).toBeVisible();
    expect(await storedNow()).toBe("Neem soap 1, Carry bag 1, Lamp 1: paid");
  });

  await test.step("the quick bill", async () => {
    await openScreen(page, "/pos");
    // The scan cuts in on the unfinished ass, which must neither spoil the code nor become an
    // item. The soap is deleted afterwards, and 0.4 overwrites the 0.5 of the rice.
    await typeBlindly(page, `neem[Enter]ass<101>[Tab]3[Enter]assam[Tab]2[Tab][Enter]`);
    await button(page, "Delete").first().click();
    await typeBlindly(page, "rice[Enter][Tab]0.5[Enter][Tab]0.4[Enter][F4]500[Tab]u[Enter][F7]");
    await expect(counter.toast("Order Placed!")).toBeVisible();
    expect(await storedNow()).toBe("Carry bag 3, Assam tea 2, Rice 0.4: paid");
  });
});

test("nine bills keep apart, and the active one outlives a power cut", async ({ page, api, server, terminal }) => {
  await stockTheShop(api);
  await addCustomer(api, "Asha", "9000000002", inTamilNadu);
  await server.stop();
  const counter = new CounterPage(page);
  await counter.open();

  await counter.scan(TEA);
  await counter.chooseCustomer("Asha");
  await counter.giveOrderDiscount(50, "₹");
  for (let bill = 2; bill <= 9; bill += 1) {
    await counter.press("Control+n");
    // Bill number n holds n soaps, so a tab can be told by its total.
    await counter.scan(...Array<string>(bill).fill(SOAP));
  }
  await counter.giveOrderDiscount(10, "%");
  await counter.press("Control+n");
  await expect(counter.toast("Maximum 9 bills can be opened at once.")).toBeVisible();
  const between = [2, 3, 4, 5, 6, 7, 8].map((soaps) => `Walk-in ${soaps * 59}.00`);
  // Asha pays 210 less 50. The ninth bill is 9 × 59 = 531, less 10% 477.90.
  await expect(counter.tabs).toHaveText(["Asha 160.00", ...between, "Walk-in 477.90"]);

  await press(page, "Back");
  await page.getByRole("button", { name: "Continue editing" }).click();
  await expect(page.getByRole("dialog")).toBeHidden();

  // The next bill's button takes the place of the first one.
  await button(page, "Close Walk-in").first().dblclick();
  // So it does for a hand that double-clicks slowly.
  await button(page, "Close Walk-in").first().click({ clickCount: 2, delay: 300 });
  // Nine bills less three: a double click closes one bill and not also the one that moves under
  // the pointer, and Control+w closes another. The arrow then leads to the bill of Asha, known by
  // its discount of 50.
  await counter.press("Control+w", "Control+ArrowRight");
  await expect(counter.tabs).toHaveCount(6);
  await expect(counter.orderDiscount).toHaveValue("50");
  await counter.scan(TEA);
  // Two teas at 210 are 420, less 50.
  await expect(counter.figure("TOTAL")).toContainText("370.00");

  // A reload would drop all bills but the active one, so it asks first.
  const question = page.waitForEvent("dialog").then((dialog) => dialog.dismiss());
  await Promise.all([question, page.evaluate(() => location.reload())]);
  await expect(counter.tabs).toHaveCount(6);

  // The draft has to be stored before the terminal is killed, or there would be nothing to resume.
  await draftHolds(api, { product_name: "Assam tea", quantity: 2 });
  await terminal.kill();
  await terminal.start();
  await counter.open({ draft: "Resume" });
  // The other five bills are gone, for a draft was kept of the active one alone.
  await expect(counter.tabs).toHaveText(["Asha 370.00"]);
  await counter.press("F6");
  await counter.save();

  // Were its draft left behind, the question would cover the fresh bill.
  await page.reload();
  await counter.open();
  await expect(counter.tabs).toHaveText(["Walk-in 0.00"]);
  expect(await salesOf(api)).toMatchObject([{ grand_total: 370, is_paid: 1, party: { name: "Asha" } }]);
});

test("what was given up stays away, and neither a typed word nor a lone figure bills what nobody asked for", async ({
  page,
  api,
}) => {
  await stockTheShop(api);
  const counter = new CounterPage(page);
  await counter.open();
  await page.keyboard.type("assam");
  await counter.press("Enter", "Enter");
  await page.keyboard.type("2\n");
  // The second Enter and the lone 2 have changed nothing: one tea is still one tea.
  await draftHolds(api, { product_name: "Assam tea", quantity: 1 });
  // The 2 brings an item once a match is chosen from the list. It is the soap, and 210 becomes
  // 269.
  await counter.press("ArrowDown", "Enter");
  await expect(counter.tabs).toHaveText(["Walk-in 269.00"]);

  const question = page.getByRole("dialog", { name: "Unfinished sale" });
  await page.reload();
  await expect(question).toBeVisible();
  // Keys typed without a look must not answer the question, though Enter is among them.
  await typeBlindly(page, "neem[Enter]assam[Tab]2[Enter][Tab][Enter]");
  await expect(question).toBeVisible();
  await counter.press("Escape");
  // Escape puts the draft aside without deleting it, for it can be resumed after the next reload.
  // Leaving with "Discard changes" is what removes it.
  await expect(counter.tabs).toHaveText(["Walk-in 0.00"]);

  await page.reload();
  await counter.open({ draft: "Resume" });
  await counter.leave("Discard changes");
  // It has no number before a draft has been offered.
  const form = new VoucherForm(page);
  await form.open("sales_invoice");

  await form.addLine({ item: "Neem soap", quantity: 3 });
  // Alt+P leads to the purchase form and YES agrees to leave the invoice, whose line can still be
  // resumed further down.
  await page.keyboard.press("Alt+P");
  await press(page, "YES");
  await form.ready("Create Purchase");
  // The counter leaves the invoice to its form. It would not have its number while it asks.
  await counter.open();
  await openScreen(page, createPath("sales_invoice"));
  await press(question, "Resume");
  // Three soaps at 59. Opening the counter in between has not used up the draft of the form.
  await expect(form.total).toHaveText("₹ 177.00");
});

test("a touch sale and a quick bill", async ({ page, api, server }) => {
  await stockTheShop(api);
  await server.stop();

  await test.step("touch", async () => {
    const touch = new TouchCounterPage(page);
    await touch.open();
    await typeBlindly(page, "[F2]nobody[Enter]te[Escape]");
    await expect(page.getByRole("combobox", { name: "Search customer" })).toHaveValue("nobody");
    await touch.press("Escape");
    await page.keyboard.type("soap n");
    await press(page, "Neem soap");
    await page.getByLabel("Search products").click();
    // Only the code of the soap holds a 2, and the "a" fits the carry bag as well.
    await page.keyboard.type("haircut\nsoap 2\na\ntea assam\n");
    await touch.scan(TEA);
    // One soap less removes its line. The tea stays with a quantity of 2, one typed and one
    // scanned.
    await press(page, "Decrease Neem soap", "Items (1)");
    await expect(page.getByText("GST is paid on the full price")).toBeHidden();
    await page.getByLabel("Order discount value").fill("10");
    await press(page, "Item");
    await expect(touch.toast("please remove the order discount first.")).toBeVisible();
    // 10% of two teas at 210 is 42.
    await expect(page.getByRole("dialog")).toContainText(/GST is paid on the full price.*You saved ₹ 42\.00/s);
    await press(page, "Close selected items", "7");
    // The double click selects what the field holds, so 3 and 00 make 300, which leaves 78 of 378.
    await page.getByRole("textbox", { name: "AMOUNT (CASH)" }).dblclick();
    await press(page, "3", "00");
    await expect(touch.figure("BALANCE")).toContainText("78.00");
    await press(page, "Exact");
    await page.keyboard.type("carry");
    await press(page, "Create Bill");
    await expect(page.getByRole("dialog")).toContainText(/Not on the bill\s*haircut, soap 2, carry\s*Cancel/);
    await press(page, "Save anyway");
    // There is no printer.
    await expect(touch.toast("Sales Created Successfully. Please select an available printer")).toBeVisible();
    await expect(button(page, "Items (0)")).toBeVisible();
    expect(await salesOf(api)).toMatchObject([{ grand_total: 378, is_paid: 1, items: [{ quantity: 2 }] }]);
  });

  await test.step("quick bill", async () => {
    const counter = new CounterPage(page);
    await openScreen(page, "/pos");
    // Waits until the item search is no longer busy, so that the scans below meet a search that is
    // ready.
    await expect(page.getByRole("combobox", { name: /^Search by Item/ })).toHaveAttribute("aria-busy", "false");
    // Opens a dialog by its key, fills it in, and waits for it to close, so that the next key
    // reaches the bill.
    async function answer(key: string, fields: Record<string, string>) {
      await counter.press(key);
      await fill(page, fields);
      await counter.press("Enter");
      await expect(page.getByRole("dialog")).toBeHidden();
    }

    await counter.scan(SOAP);
    await answer("F3", { "Additional charges": "30" });
    // The 20 replaces the 30 and is not added to it, as the stored charge shows.
    await answer("F3", { "Additional charges": "20" });
    await counter.press("Control+n");
    await counter.scan(TEA);
    await counter.press("Control+1");
    await counter.field("Neem soap", "Quantity").focus();
    await counter.scan(SOAP);
    await counter.press("F7");
    await expect(counter.toast("Please receive payment first")).toBeVisible();
    // The keys do not wait for the dialog.
    await Promise.all(["F4", "5", "0", "0"].map((key) => page.keyboard.press(key)));
    await counter.press("Enter");
    await expect(page.getByRole("dialog")).toBeHidden();
    await answer("F5", { Name: "Ravi", "Phone Number": "9000000003" });
    // Two soaps and the charge make 138, so 500 leave 362.
    await expect(page.getByRole("region", { name: "Received Amount" })).toContainText("362.00");
    // Pressed twice, stored once. The payment is stored as the 138 due and not as the 500 handed
    // over.
    await counter.press("F7", "F7");
    await expect(counter.toast("Order Placed!")).toBeVisible();

    expect((await salesOf(api)).filter(({ party }) => party?.name === "Ravi")).toMatchObject([
      { grand_total: 138, is_paid: 1, charges: [{ charge_value: 20 }], payments: [{ payment: { amount: 138 } }] },
    ]);
    // With the first bill sold, the one with the tea is now found under its number.
    await page.getByRole("button", { name: "Bill #1" }).click();
    await expect(counter.lines).toHaveText([/Assam tea/]);
  });
});

test.describe("by taps alone", () => {
  test.use({ hasTouch: true });

  test("an unsure finger does nothing twice, and reaches what a mouse does", async ({ page, api }) => {
    await stockTheShop(api);
    const touch = new TouchCounterPage(page);
    await touch.open();
    await doubleTap(button(page, "Change"));
    await expect(page.getByRole("combobox", { name: "Search customer" })).toBeVisible();
    // Tapping goods twice means two pieces, unlike a button that opens, closes or saves, where the
    // second tap must have no effect.
    await doubleTap(button(page, "Assam tea"));
    await doubleTap(button(page, "Items (1)"));
    await expect(page.getByRole("dialog")).toContainText("2 items");
    await doubleTap(button(page, "Close selected items"));
    await doubleTap(button(page, "Create Bill"));
    await button(page.getByRole("dialog", { name: "Not paid?" }), "Cancel").tap();
    await doubleTap(button(page, "Cash F5"));
    await doubleTap(button(page, "Create Bill"));
    await expect(touch.toast("Sales Created Successfully").first()).toBeVisible();
    // This would appear if the second tap tried to save the emptied bill.
    await expect(touch.toast("Please select at least one product!")).toHaveCount(0);

    const counter = new CounterPage(page);
    await counter.open();
    await counter.scan(TEA);
    await button(page, "Open new bill tab").tap();
    await counter.tabs.first().tap();
    await expect(button(page, "Close Walk-in")).toHaveCount(1);
    await button(page, "UPI F7").tap();
    await doubleTap(button(page, "Create Bill (Ctrl+S)"));
    await expect(counter.printDialog).toBeVisible();
    await button(counter.printDialog, "Close").tap();

    await openScreen(page, "/pos");
    await counter.scan(TEA);
    await doubleTap(button(page, "+ Hold Bill & Create New [Ctrl + N]"));
    await expect(button(page, "Bill #1 [Ctrl + 1]")).toBeVisible();
    await expect(counter.lines).toHaveCount(0);

    // An on-screen keyboard leaves no more than this.
    await page.setViewportSize({ width: 1280, height: 360 });
    await openScreen(page, "/expenses");
    const mode = page.getByRole("textbox", { name: "Filter: Payment mode" });
    // Opened twice, since the list must fit into the low window the second time too.
    for (const _ of ["first", "second"]) {
      await doubleTap(mode);
      await expect(page.getByRole("option", { name: "Other" })).toBeInViewport({ ratio: 1 });
      await page.keyboard.press("Escape");
    }
    const form = new VoucherForm(page);
    await form.open("sales_invoice");
    await form.cell(0, "Item").tap();
    await page.keyboard.type("a");
    await expect(page.getByRole("option", { name: 'Add "a"' })).toBeInViewport({ ratio: 1 });
    await page.keyboard.press("Escape");
    // A mouse opens this panel by hovering; a finger has to get it by a tap.
    await button(page, "QUICK GLANCE").tap();
    await expect(page.getByRole("group", { name: "QUICK GLANCE" })).toBeVisible();
  });
});

test("what is scanned while the catalogue is read or a bill saved is rung up later, on the next bill", async ({
  page,
  api,
}) => {
  await stockTheShop(api);
  const counter = new CounterPage(page);
  // Two gates that hold back messages to the host. The handler reads the variables at each
  // message, so putting a new promise into one closes that gate again.
  let [catalogue, save] = [Promise.withResolvers<void>(), Promise.withResolvers<void>()];
  // A route catches sockets that are opened after it is set, so the page is reloaded below to make
  // it connect anew.
  await page.routeWebSocket(/./, (socket) => {
    const host = socket.connectToServer();
    socket.onMessage(async (message) => {
      if (message.includes("get-product-changes")) await catalogue.promise;
      if (/save-(sales|pos)-order/.test(String(message))) await save.promise;
      host.send(message);
    });
  });

  for (const path of ["/touch-pos", "/voucher/sales_invoice/pos"]) {
    [catalogue, save] = [Promise.withResolvers(), Promise.withResolvers()];
    await openScreen(page, path);
    await page.reload();
    await expect(counter.figure("TOTAL")).toBeVisible();
    // Scanned while the request for the goods is held back, so the codes have to wait and be rung
    // up afterwards.
    await counter.scan(SOAP, "404404404", TEA, SOAP);
    catalogue.resolve();
    await expect(counter.toast("Product not found")).toBeVisible();
    // Two soaps and one tea, 118 and 210. The unknown code adds nothing.
    await expect(counter.figure("TOTAL")).toContainText("328.00");
    await counter.press("F5", "Control+s");
    await expect(page.getByRole("dialog")).toContainText("404404404");
    await press(page, "Save anyway");
    // The save is held at its gate, so this soap belongs to the next bill, which cannot be paid
    // yet.
    await counter.scan(SOAP);
    await counter.press("F5");
    await expect(counter.toast("Please wait…")).toBeVisible();
    // The save ends in the middle of a scan. The soap that waited shows as 59, and the one whose
    // code was cut in two still counts, which makes 118.
    await scanAcross(page, SOAP, async () => {
      save.resolve();
      await expect(counter.figure("TOTAL")).toContainText("₹ 59.00");
    });
    await expect(counter.figure("TOTAL")).toContainText("₹ 118.00");
    // The F5 that was refused above has not paid the new bill.
    await expect(counter.figure("BALANCE")).toContainText("₹ 118.00");
    await counter.press("Control+w");
  }

  await test.step("no receipt opens over a scan or a name that has begun", async () => {
    save = Promise.withResolvers();
    await counter.scan(TEA);
    await counter.press("F5", "Control+s", "F3");
    await scanAcross(page, SOAP, async () => {
      save.resolve();
      await expect(counter.figure("TOTAL")).toContainText("₹ 0.00");
    });
    await expect(counter.figure("TOTAL")).toContainText("₹ 59.00");
    await expect(counter.search).toHaveValue("");

    save = Promise.withResolvers();
    await counter.press("F5", "Control+s");
    await page.keyboard.type("neeem\nassam te");
    // The save ends between "te" and "a". No receipt may take the rest of the word, which still
    // finds the tea at 210.
    save.resolve();
    await expect(counter.figure("TOTAL")).toContainText("₹ 0.00");
    await page.keyboard.type("a\n");
    await expect(counter.figure("TOTAL")).toContainText("₹ 210.00");
    await counter.press("F5", "Control+s");
    await expect(page.getByRole("dialog")).toContainText("neeem");
    await press(page, "Save anyway");
    await expect(counter.printDialog).toBeVisible();
  });

  save = Promise.withResolvers();
  await openScreen(page, "/pos");
  await counter.scan(SOAP);
  await counter.press("F4");
  await fill(page, { Received: "59" });
  await counter.press("Enter", "F7");
  // A quantity that is typed now would be on show, but not on the bill if its save fails.
  await counter.field("Neem soap", "Quantity").press("5");
  await expect(counter.field("Neem soap", "Quantity")).toHaveValue("1");
  await counter.scan(TEA);
  // The earlier warning has to be gone, or the check after the next key would pass on it.
  await expect(counter.toast("Please wait…")).toHaveCount(0);
  await counter.field("Neem soap", "Quantity").press("5");
  await expect(counter.toast("Please wait…")).toBeVisible();
  save.resolve();
  await expect(counter.toast("Order Placed!")).toBeVisible();
  await expect(counter.lines).toHaveText([/Assam tea/]);
});

test.describe("with reward points, and without GST", () => {
  // Without GST the tea is 200 flat. A bill of 200 earns 20 points, and a point is worth ₹ 1.
  test.use({ settings: { gst_enable: "0", rp_enabled: "1", rp_rate: 10, rp_exchange_rate: 1 } });

  test("points are spent once, by their owner alone, on a bill that is paid in full", async ({
    page,
    api,
    server,
    openTerminal,
  }) => {
    await stockTheShop(api);
    await addCustomer(api, "Asha", "9000000002", inTamilNadu);
    await addCustomer(api, "Ravi", "9000000003", inTamilNadu);
    const counter = new CounterPage(page);
    await counter.open();
    await counter.chooseCustomer("Asha");
    expect(await counter.sell([TEA])).toMatch(/GRAND TOTAL\s+200\.00/);

    const apply = page.getByRole("button", { name: "Apply" });
    await counter.scan(SOAP);
    await counter.chooseCustomer("Asha");
    await apply.click();
    // Points can be used on a bill that is paid in full, and this one has no payment yet.
    await counter.press("Control+s");
    await expect(counter.toast("Redeem applied, complete full payment.")).toBeVisible();
    await counter.chooseCustomer("Ravi");
    // Changing the customer takes the points of Asha off again, and Ravi has none to apply.
    await expect(counter.figure("TOTAL")).toContainText("59.00");
    await expect(apply).toBeHidden();

    await counter.chooseCustomer("Asha");
    await apply.click();
    await expect(counter.figure("TOTAL")).toContainText("39.00");

    const { page: desk } = await openTerminal();
    await enterBusiness(desk, server);
    const otherCounter = new CounterPage(desk);
    await otherCounter.open();
    await otherCounter.scan(TEA);
    await otherCounter.chooseCustomer("Asha");
    await desk.getByRole("button", { name: "Apply" }).click();
    await otherCounter.press("F5");
    // The same 20 points are spent at a second terminal, 200 less 20. The 180 paid there earn 18
    // new ones.
    expect(await otherCounter.save()).toMatch(/GRAND TOTAL\s+180\.00/);

    // The first counter follows without a key being pressed: 18 points are left where 20 were
    // applied, so 59 falls to 41 and not to 39.
    await expect(counter.figure("TOTAL")).toContainText("41.00");
    await counter.press("F5");
    expect(await counter.save()).toMatch(/GRAND TOTAL\s+41\.00\s+PAID\s+41\.00/);
  });
});

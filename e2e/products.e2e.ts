/*
 * Takes a product through its life on the screens: creation, stock changes, histories, a price
 * list, a combo and deletion. The first test is one long chain in which each step works on the
 * same Masala Tea as the steps before left it, so stock, prices and attributes carry over and the
 * order cannot change. Attributes and other preparations go through the server's API, while what
 * is being tested goes through the forms. Shorter tests cover tax defaults with GST off and what
 * staff may see.
 */
import { createCanvas } from "@napi-rs/canvas";
import { acceptCrop, choose, fill, press, rowsOf } from "./pages/controls.ts";
import { ProductForm, RecordDetails } from "./pages/products.ts";
import { createBusiness, dataOf, enterBusiness, expect, openScreen, test } from "./support/business.ts";
import { test as signedOutTest } from "./support/fixtures.ts";
import { addGoods } from "./support/records.ts";
import { scan, typeBlindly } from "./support/scanner.ts";
import { addStaff, STAFF_PHONE } from "./support/staff.ts";

/**
 * Draws a 300 pixel square in the middle of a 900 by 600 canvas (x 300 to 600, y 150 to 450) and
 * leaves the rest transparent. The picture is wider than high, so it cannot become square without
 * being cropped.
 */
function widePicture(): Buffer {
  const canvas = createCanvas(900, 600);
  const context = canvas.getContext("2d");
  context.fillStyle = "#b5651d";
  context.fillRect(300, 150, 300, 300);
  return canvas.toBuffer("image/png");
}

test("a product is created, adjusted, traced in its histories, and put into a price list and a combo", async ({
  page,
  api,
  business,
}) => {
  for (const [name, type] of [
    ["Serial", "number"],
    ["Expiry", "date"],
    ["Baked at", "time"],
  ])
    await business.owner.call("POST custom-attribute/create", { name, type, resource: "catalog", is_active: 1 });
  const packing = { name: "Packing", type: "checkbox", options: "Tin,Jute", resource: "catalog", is_active: 1 };
  // The id is kept because a later step updates this attribute and withdraws one of its two
  // options.
  const { attribute } = await business.owner.call<{ attribute: { id: number } }>(
    "POST custom-attribute/create",
    packing,
  );
  await openScreen(page, "/catalog/products");
  await page.reload();
  const form = new ProductForm(page);
  const tea = new RecordDetails(page, "Masala Tea");

  await test.step("Enter leads through the tabs that must be filled in", async () => {
    await expect(page.getByText("No Products found. Please create a new Product.")).toBeVisible();
    await page.keyboard.press("Alt+M");
    await form.createCategory("Drinks");
    await form.field("Product Name").fill("Masala Tea");
    await form.field("Product Category").focus();
    // Nothing is clicked between the fields: the first Enter takes the category and leads to the
    // product code, the second leads on to the sale price. The check below would fail if focus had
    // stopped anywhere else.
    await typeBlindly(page, "drinks[Enter]TEA-1[Enter]120");
    await expect(form.field("Sale Price")).toHaveValue("120");
    // This price is entered with tax included, which matters for the stock value checked at the
    // end.
    await form.field("Purchase Price").fill("10.1");
    await expect(form.field("GST Tax Rate(%)")).toHaveValue("GST @ 5%");
  });

  await test.step("with stock, a cropped picture, a description and an attribute", async () => {
    await form.adjustStock(10, "Opening stock");
    // One byte above 20 MB (20,971,520 bytes), the smallest file that has to be refused for its
    // size.
    await form.choosePicture(Buffer.alloc(20 * 1024 * 1024 + 1));
    await expect(page.getByText("Image size should be less than 20MB")).toBeVisible();
    await form.choosePicture(widePicture());
    await acceptCrop(page);
    await expect(form.dialog.locator("img")).toHaveJSProperty("naturalWidth", 500);
    await form.openTab("Description");
    await form.field("Product Description").pressSequentially("Strong\nSweet");
    await form.openTab("Attributes");
    await form.field("Serial").fill("0042-B");
    // April has 30 days, so this date does not exist. Trying to leave for another tab must bring
    // the focus back to the field.
    await form.field("Expiry").fill("31/04/2027");
    await form.openTab("Price Details");
    await expect(form.field("Expiry")).toBeFocused();
    // Another way of writing a date, which the details later show as 2027-04-30.
    await form.field("Expiry").fill("30-Apr-27");
    const bakedAt = form.dialog.getByLabel("Baked at");
    // These four digits alone do not complete the time, so changing the tab returns the focus here
    // just as the wrong date did.
    await bakedAt.pressSequentially("0630");
    await form.openTab("Price Details");
    await expect(bakedAt).toBeFocused();
    await bakedAt.fill("06:30");
    await form.dialog.getByLabel("Tin").check();
    await form.save();

    await expect(rowsOf(page, "Products")).toHaveText([/Masala Tea.*TEA-1.*120\.00.*Drinks.*10 PCS/]);
    await tea.open();
    const attributes = tea.dialog.getByRole("region", { name: "Custom Attributes" });
    // Names and values run together because the text is read without the gaps between elements:
    // "Serial" is followed directly by "0042-B".
    await expect(attributes).toContainText("Serial0042-BExpiry2027-04-30Baked at06:30PackingTin");
    // The details show a picture 100 pixels wide, not the 500 pixel one the form holds after
    // cropping.
    await expect(tea.dialog.getByRole("img", { name: "Masala Tea" })).toHaveJSProperty("naturalWidth", 100);
  });

  await test.step("an edit shows in the stock log and the histories", async () => {
    await expect(await tea.rowsIn("Stock Report")).toHaveCount(1);
    await press(tea.dialog, "Edit");
    // The adjustment is a difference, not a new total: 10 less 7 leaves the 3 expected in the
    // Stock field, and the log keeps -7 as its own row.
    await form.adjustStock(-7, "Damaged goods");
    await expect(form.field("Stock")).toHaveValue("3");
    await form.openTab("Price Details");
    await form.field("Sale Price").fill("125");
    await form.save();
    await expect(await tea.rowsIn("Stock Report")).toHaveText([/10Opening stock/, /-7Damaged goods/]);
    // The pattern starts at the end of the time of day, so the test does not depend on when it
    // runs, and it closes with the editor's name.
    await expect(await tea.rowsIn("Edit History")).toHaveText([
      /[AP]MStock changed from 10 to 3 edited by Meena Raman$/,
      /[AP]MSale Price changed from 120 to 125 edited by Meena Raman$/,
    ]);
    await expect(await tea.rowsIn("Price History")).toHaveText([/120\.00/, /125\.00/]);
    await press(tea.dialog, "Close");
  });

  await test.step("a choice that is no longer offered can be seen and taken back", async () => {
    // Only Jute is offered from here on, while the product still has Tin stored. The form must go
    // on showing Tin, or the user could not remove it.
    await business.owner.call(`PUT custom-attribute/update/${attribute.id}`, { ...packing, options: "Jute" });
    await tea.open();
    await press(tea.dialog, "Edit");
    await form.openTab("Attributes");
    await expect(form.dialog.getByLabel("Tin")).toBeChecked();
    // A plain click makes no demand on the box afterwards, whereas uncheck would go on to verify
    // that it is unticked.
    await form.dialog.getByLabel("Tin").click();
    await form.save();
    await expect(tea.dialog.getByRole("region", { name: "Custom Attributes" })).not.toContainText("Tin");
    await press(tea.dialog, "Close");
  });

  await test.step("a service cannot take the code of goods", async () => {
    await page.getByRole("tab", { name: "Service" }).click();
    await page.getByRole("button", { name: "Create Product" }).click();
    await form.field("Product Name").fill("Delivery");
    await form.openTab("Stock Details");
    // The scan goes to whatever has the focus, so the code field must have it first.
    await form.field("Product Code").focus();
    // "tea-1", as a keyboard that is set to Hindi writes it.
    await scan(page, "\u0942\u093e\u094b-१");
    await expect(form.dialog.getByText("Code already exists")).toBeVisible();
    await expect(form.dialog.getByRole("button", { name: "Save" })).toBeEnabled();
    // The form has unsaved entries, so Escape leads to a question, and the service is dropped only
    // once that is answered.
    await page.keyboard.press("Escape");
    await page.getByRole("button", { name: "Discard changes" }).click();
  });

  await test.step("it joins a price list", async () => {
    await openScreen(page, "/catalog/priceList/create");
    await page.getByRole("checkbox", { name: "Masala Tea" }).check();
    await fill(page, { Name: "Monsoon", Code: "MON", "Discount Rate": "10" });
    await page.getByRole("button", { name: "Save" }).click();
    await rowsOf(page, "Price Lists").click();
    await expect(rowsOf(page, "Applied Products")).toHaveText([/Masala Tea/]);
    await page.keyboard.press("Escape");
  });

  await test.step("a combo is made, and edited after a reload", async () => {
    await openScreen(page, "/catalog/combos");
    await page.getByRole("button", { name: "New Combo" }).click();
    await page.getByLabel("Name").fill("Tea Box");
    await page.getByLabel("Code").fill("BOX-1");
    await page.getByLabel("Sale Price").fill("230");
    // Saving without items is tried first to see the refusal; the entered name, code and price
    // stay in the form for the second attempt.
    await page.getByRole("button", { name: "Save" }).click();
    await expect(page.getByText("Add at least one item")).toBeVisible();
    await page.getByRole("button", { name: "+ Add Item" }).click();
    // Typed into whatever has the focus after the item is added. The letters are the start of the
    // code TEA-1 in lower case, so the search must look at codes and ignore case.
    await page.keyboard.type("tea-");
    await page.getByRole("option", { name: "Masala Tea" }).click();
    await expect(page.getByRole("combobox", { name: "Tax Rate" })).toHaveValue("GST @ 5%");
    await page.getByRole("button", { name: "Save" }).click();

    await rowsOf(page, "Combos").getByRole("button", { name: "Edit" }).click();
    // Without this wait the reload could still hit the list instead of the edit page, whose
    // loading from its address is the point here.
    await page.waitForURL(/combos\/edit/);
    await page.reload();
    await page.getByLabel("Qty").fill("2");
    // Enter in the quantity field is enough to save; no button is pressed.
    await page.keyboard.press("Enter");
    await expect(rowsOf(page, "Combos")).toHaveText([/Tea Box.*230\.00Masala Tea \[TEA-1\] x2$/]);
    const box = new RecordDetails(page, "Tea Box");
    await box.open();
    // The item row shows two teas at the edited price of 125, that is 250, while the combo itself
    // sells for 230.
    await expect(await box.rowsIn("Items")).toHaveText([/Masala Tea.*250\.00/]);
    await box.delete();
  });

  await test.step("its own page values the stock and deletes it", async () => {
    const [product] = (await dataOf(api.getProducts())).data;
    await openScreen(page, `/catalog/products/view/${product?.id}`);
    // The value 28.86 and the stock "3 PCS" are adjoining texts. The value excludes tax: 10.1
    // divided by 1.05 is about 9.62, and three of these make 28.86.
    await expect(page.getByRole("link", { name: "Masala Tea" })).toContainText("Stock Value: ₹ 28.863 PCS");
    await page.getByRole("button", { name: "Delete" }).click();
    await expect(page.getByText("This goes with it: 3 PCS")).toBeVisible();
    await page.getByRole("button", { name: "Yes, Delete" }).click();
    await expect(page.getByText("No Products found. Please create a new Product.")).toBeVisible();
  });
});

test.describe("with GST switched off", () => {
  test.use({ settings: { gst_enable: "0" } });

  test("a product that turns into a service gets the rate of its type, and back its own", async ({ page }) => {
    await addGoods(page, [["Repair", "R1", 600, "GST_12"]]);
    await openScreen(page, "/catalog/products");
    const [form, repair] = [new ProductForm(page), new RecordDetails(page, "Repair")];
    await repair.open();
    await press(repair.dialog, "Edit");
    // The order matters: Service replaces the product's 12% with 18%, and going back to Goods must
    // restore the 12% it was created with.
    for (const [type, rate] of [
      ["Service", "GST @ 18%"],
      ["Goods", "GST @ 12%"],
    ] as const) {
      await form.openTab("General Details");
      await form.dialog.getByRole("radio", { name: type }).check();
      await form.openTab("Price Details");
      await expect(form.field("GST Tax Rate(%)")).toHaveValue(rate);
    }
  });

  test("new goods have their tax for later, and both prices as on the last ones", async ({ page }) => {
    await openScreen(page, "/catalog/products");
    const form = new ProductForm(page);
    // The first product finds "With Tax" and is changed to "Without Tax" for both prices; the
    // second must then open with "Without Tax" already chosen.
    for (const [code, mode] of [
      ["R1", "With Tax"],
      ["R2", "Without Tax"],
    ]) {
      await press(page, "Create Product");
      await form.field("Product Name").fill(`Rice ${code}`);
      await form.openTab("Stock Details");
      await form.field("Product Code").fill(String(code));
      await form.openTab("Price Details");
      for (const price of ["Sale Price", "Purchase Price"]) {
        await expect(form.field(`Tax: ${price}`)).toHaveValue(String(mode));
        await choose(form.dialog, `Tax: ${price}`, "Without Tax");
        await form.field(price).fill("40");
      }
      // The rate is filled in although GST is switched off, so the product has one if GST is
      // turned on later.
      await expect(form.field("GST Tax Rate(%)")).toHaveValue("GST @ 5%");
      await form.save();
    }
  });
});

signedOutTest("staff see neither profit, reports nor Delete on a product's page", async ({ page, server, flavor }) => {
  const business = await createBusiness(server, { flavor });
  // The id is fixed so that the product's page can be opened by address, without a search for it.
  await business.owner.call("POST catalog/products", { id: 77, type: "goods", name: "Salt", sale_price: 20 });
  await addStaff(server, business, ["catalog"]);
  await enterBusiness(page, server, STAFF_PHONE);
  await openScreen(page, "/catalog/products/view/77");
  // Naming the exact tabs also waits until the page is drawn; otherwise the check for absent
  // elements below could pass on an empty page.
  await expect(page.getByRole("tab")).toHaveText(["Details", "Edit History", "Price History"]);
  await expect(page.getByRole("button", { name: "Delete" }).or(page.getByText("Total Profit"))).toHaveCount(0);
});

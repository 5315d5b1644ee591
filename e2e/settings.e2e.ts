/*
 * Changes settings on their screens, then bills a customer and reads the downloaded PDF to see
 * whether the changes arrived there. `settings.save` answers with what was sent, so a test can
 * compare both ends: the request and the printed invoice. Text is read from the PDF's first page,
 * colours from a picture drawn of it.
 */
import { createCanvas, loadImage } from "@napi-rs/canvas";
import type { Page } from "@playwright/test";
import type { PDFPageProxy } from "pdfjs-dist/legacy/build/pdf.mjs";
import { serverAwayMessage } from "#shared/errors.ts";
import { pagePng, pageText, pdfPages } from "#testing/pdfPages.ts";
import { saveSettings } from "#testing/server.ts";
import { choose, downloadedBy, fill, press } from "./pages/controls.ts";
import { SettingsPage } from "./pages/settings.ts";
import { VoucherForm } from "./pages/voucherForm.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import { expect, test } from "./support/business.ts";
import { addCustomer } from "./support/records.ts";

/**
 * Written in lower case, as `colorsOn` gives its colours that way and they are compared as text.
 */
const LOGO_COLOR = "#ff00ff";
const MODERN_GREEN = "#1b5e20";

/** A square picture in the logo's colour, whose top and bottom edges are of another. */
function logoWithEdges(): Buffer {
  const canvas = createCanvas(700, 700);
  const context = canvas.getContext("2d");
  context.fillStyle = "#00ffff";
  context.fillRect(0, 0, 700, 700);
  // Covers rows 100 to 599 of 700, which leaves a band of 100 pixels in the other colour at the
  // top and at the bottom.
  context.fillStyle = LOGO_COLOR;
  context.fillRect(0, 100, 700, 500);
  return canvas.toBuffer("image/png");
}

async function colorsOn(sheet: PDFPageProxy): Promise<string[]> {
  const picture = await loadImage(await pagePng(sheet, 600));
  const context = createCanvas(picture.width, picture.height).getContext("2d");
  context.drawImage(picture, 0, 0);
  // Each pixel is four bytes, thus eight hex digits: `ff00ffff` becomes `#ff00ff` once the opacity
  // is cut off. The set drops repeated pixels before they are mapped. Only exact colours match,
  // since blended edges count as colours of their own.
  const pixels = Buffer.from(context.getImageData(0, 0, picture.width, picture.height).data);
  return [...new Set(pixels.toString("hex").match(/.{8}/g))].map((pixel) => `#${pixel.slice(0, 6)}`);
}

/** Bills Anil 1,000 at the given tax, and reads the downloaded invoice. */
async function nextInvoice(page: Page, tax: string) {
  const lines = [{ item: "Rice", price: 1000, tax }];
  const number = await new VoucherForm(page).enter("sales_invoice", { party: "Anil", lines });
  const list = new VoucherList(page);
  await list.open("sales_invoice");
  await list.row(number).click();
  const [sheet] = await pdfPages(await downloadedBy(new VoucherView(page).button("Download PDF")));
  if (!sheet) throw new Error("The invoice has no page");
  return { text: await pageText(sheet), colors: await colorsOn(sheet) };
}

test.beforeEach(async ({ api }) => {
  await addCustomer(api, "Anil", "9000000001", { place_of_supply: 33 });
});

test("only changed settings are sent, and all are on the next invoice after a restart without the server", async ({
  page,
  business,
  server,
  terminal,
}) => {
  const settings = new SettingsPage(page);
  const gstin = "29AAGCB1286Q1Z3";
  // Starts without GST and GSTIN, so that entering a number brings up the question whether to
  // enable GST.
  await saveSettings(business, { gst_enable: "0", gstin: "" });

  await settings.open("Business Settings");
  await fill(page, { GSTIN: "29AAG" });
  await expect(page.getByText("Invalid GSTIN")).toBeVisible();
  await fill(page, { GSTIN: gstin });
  await choose(page, "PLACE OF SUPPLY", "Karnataka");
  await settings.choosePicture("Business Logo", logoWithEdges());
  // Not awaited yet: the saving goes on only after the dialog below is answered, so waiting for it
  // here would block the test.
  const saved = settings.save("Company Details Updated Successfully");
  await press(page.getByRole("dialog", { name: "Enable GST" }), "Continue");
  await expect(page.getByText("Check the tax of everything you sell")).toBeVisible();
  // `toEqual` also fails on additional fields, which is how a setting sent without having been
  // changed would show.
  expect(await saved).toEqual({
    gstin,
    gst_enable: "1",
    place_of_supply: 29,
    logo: expect.stringMatching(/^data:image\/png/),
  });
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByText("No changes made")).toBeVisible();
  // The GSTIN begins with 29, the code of Karnataka, so Kerala contradicts it and the form offers
  // to put the state right.
  await choose(page, "PLACE OF SUPPLY", "Kerala");
  await press(page, "Save", "Take the state of the GSTIN");
  await expect(page.getByRole("combobox", { name: "PLACE OF SUPPLY" })).toHaveValue("Karnataka");

  const bank = { account_number: "50100234567891", ifsc_code: "KVBL0001234", bank: "Cauvery Bank" };
  const terms_and_conditions = "Goods once sold are not taken back.";
  await settings.open("Invoice Settings");
  await fill(page, { "Account Number": bank.account_number, "IFSC Code": bank.ifsc_code, Bank: bank.bank });
  await fill(page, { "Terms and Conditions": terms_and_conditions });
  expect(await settings.save("Bank Details Updated Successfully")).toEqual({ ...bank, terms_and_conditions });

  // With the server stopped before the restart, the settings can come only from what the terminal
  // has stored itself.
  await server.stop();
  await terminal.restart();
  await settings.open("Invoice Settings");
  // This must be refused; the invoice below still has to name Cauvery Bank.
  await fill(page, { Bank: "Never saved" });
  await page.getByRole("button", { name: "Save" }).click();
  await expect(page.getByText(serverAwayMessage)).toBeVisible();

  const { text, colors } = await nextInvoice(page, "GST @ 18%");
  for (const expected of [gstin, ...Object.values(bank), terms_and_conditions]) expect(text).toContain(expected);
  // Anil stayed in Tamil Nadu, so the sale now crosses a border.
  expect(text).toContain("IGST");
  expect(text).not.toContain("CGST");
  expect(colors).toContain(LOGO_COLOR);
  // The bands at the edges of the logo must not be printed, only its middle.
  expect(colors).not.toContain("#00ffff");
});

test("a new tax code, theme and colour are on the very next invoice", async ({ page }) => {
  const settings = new SettingsPage(page);
  await page.reload();

  await settings.open("Tax");
  await press(page, "Add");
  await fill(page, { Code: "GST_7_5", Label: "Special 7.5%", "Rate (%)": "7.5", "CESS Rate": "1" });
  await page.keyboard.press("Enter");
  await page.getByRole("checkbox", { name: "Special 7.5%" }).check();
  // The other codes in use are sent along, so the list only has to contain the new one.
  expect(await settings.save("Tax Updated Successfully")).toEqual({ tax: expect.arrayContaining(["GST_7_5"]) });

  await settings.open("Invoice Themes");
  await page.getByRole("radio", { name: "Modern" }).click();
  await page.getByRole("radio", { name: "green" }).click();
  expect(await settings.save("Settings Saved Successfully")).toEqual({
    invoice_theme: 6,
    invoice_color: "modern_green",
  });

  const { text, colors } = await nextInvoice(page, "Special 7.5%");
  // 7.5% of 1,000 is 75, split into two halves of 37.50 for a sale within the state. The CESS of
  // 1% adds 10, which makes 1,085 in all.
  expect(text).toMatch(/CGST ₹ 37\.50 SGST ₹ 37\.50 CESS ₹ 10\.00 TOTAL ₹ 1,?085\.00/);
  expect(colors).toContain(MODERN_GREEN);
});

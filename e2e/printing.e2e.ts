/*
 * Prints barcode labels and thermal receipts from the running app and reads the output back, so a
 * label passes only when scanning it gives the expected code. Goods are created first; labels then
 * leave as PDF pages or as pictures caught during printing, and helpers turn these into
 * millimetres and strings such as "Code128 TEA-250". The steps of the first test share one
 * generator screen, and several rely on choices an earlier step left there. The receipt test hands
 * its own markup straight to the page's print function.
 */
import type { Page } from "@playwright/test";
import { pageText, pdfPages } from "#testing/pdfPages.ts";
import { button, downloadedBy, press } from "./pages/controls.ts";
import { expect, openScreen, test } from "./support/business.ts";
import { emptyBoxesOn, picturesPrintedBy, printedBy, scan, scanPicture, sizeOf } from "./support/paper.ts";
import { addGoods } from "./support/records.ts";

/**
 * Kept in ascending order, because scan results are compared with lists built from this one, and
 * the roll's scans are sorted before that.
 */
const eanCodes = ["4006381333931", "8901030865275"];

/** The dialog that prints one product's label over a sheet. */
async function openOwnSheet(page: Page, code: string): Promise<void> {
  await openScreen(page, "/catalog/products");
  // The match has to be exact: the last test has both SHIRT-BLUE-XL-SLIM-FITS and the same code
  // without its last two letters, and a loose match on the shorter would find two cells.
  await page.getByRole("table", { name: "Products" }).getByRole("cell", { name: code, exact: true }).click();
  await page.getByRole("dialog").getByRole("button", { name: "BarCode" }).click();
}

test("labels scan back as their codes, from the A4 sheet and from the roll", async ({ page }) => {
  await addGoods(page, [
    ["बासमती चावल किशमिश", "8901030865275", 120.5],
    ["பொன்னி அரிசி ஐந்து கிலோ", "4006381333931", 1450],
    ['Green Tea, "Nilgiri" long leaf 250 g', "TEA-250", 99, "GST_5"],
  ]);
  const select = (label: string, option: string) =>
    page.getByLabel(label, { exact: true }).selectOption({ label: option });
  const chooseOutput = (name: string) => page.getByRole("radiogroup", { name: "Output" }).getByText(name).click();
  const printRoll = () => press(page, "Print using system dialog");
  const exportSheets = async () => pdfPages(await downloadedBy(button(page, "Export PDF")));

  await test.step("Code 128, with more labels than the preview shows", async () => {
    await openScreen(page, "/catalog/products/barcode-generator");
    await select("Select Products", "All Products");
    // Nine copies of three products make 27 labels, two more than the 25 the preview is expected
    // to draw, so the print has to come from the full list.
    await page.getByRole("textbox", { name: "Copies" }).fill("9");
    await expect(page.getByRole("region", { name: "Preview" }).locator(".bulk-barcode-item")).toHaveCount(25);
    const codes = [...eanCodes, "TEA-250"].map((code) => `Code128 ${code}`);

    // A run of 27 labels asks for confirmation, so the action handed to printedBy covers both
    // presses. The run of two labels further down prints after the first press alone.
    const roll = await printedBy(page, () => printRoll().then(() => press(page, "Print 27 labels")));
    expect(roll.map(sizeOf)).toEqual(Array(27).fill([50, 25]));
    // With nine copies each, pages 0, 9 and 26 belong to three different products only if the
    // copies of a product follow one another. Sorting leaves the order of the products open.
    expect((await Promise.all([roll[0], roll[9], roll[26]].map(scan))).flat().sort()).toEqual(codes);

    await chooseOutput("PDF(A4)");
    const sheets = await exportSheets();
    expect(sheets.map(sizeOf)).toEqual([
      [210, 297],
      [210, 297],
    ]);
    // The first sheet holds many copies of each label, yet three strings are expected, so repeated
    // codes count once here.
    expect(await scan(sheets[0])).toEqual(codes);
    const printed = await picturesPrintedBy(page, () => press(page, "Print A4"));
    expect(printed).toHaveLength(2);
    expect(await scanPicture(printed[0])).toEqual(codes);
  });

  await test.step("what cannot be printed as asked is refused", async () => {
    await select("Code format", "EAN-13");
    await press(page, "Export PDF");
    await expect(page.getByText("One or more product codes are invalid for EAN13")).toBeVisible();
    await select("Label size", "Custom size");
    // A4 is 297 mm high, so 300 cannot fit. TEA-250 is still among the products and still no
    // EAN-13 code, so this message also shows that the size is reported ahead of the codes.
    await page.getByLabel("Height (mm)").fill("300");
    await press(page, "Export PDF");
    await expect(page.getByText("Selected label size does not fit A4. Use Direct Print.")).toBeVisible();
    // This height stays set, and the EAN-13 step relies on it when it expects labels of 50 by 30
    // mm.
    await page.getByLabel("Height (mm)").fill("30");
    await page.getByRole("textbox", { name: "Copies" }).fill("10+1");
    await press(page, "Export PDF");
    await expect(page.getByText("Please enter a valid no").first()).toBeVisible();
  });

  await test.step("EAN-13 for picked products", async () => {
    await select("Select Products", "Multiple Products");
    for (const code of eanCodes) await page.getByRole("button", { name: code }).click();
    await press(page, "Save");
    // Replaces the refused "10+1"; with one copy of each picked product the roll has exactly two
    // pages.
    await page.getByRole("textbox", { name: "Copies" }).fill("1");
    const codes = eanCodes.map((code) => `EAN13 ${code}`);
    expect(await scan((await exportSheets())[0])).toEqual(codes);
    await chooseOutput("Direct Print");
    const roll = await printedBy(page, printRoll);
    expect(roll.map(sizeOf)).toEqual([
      [50, 30],
      [50, 30],
    ]);
    expect((await Promise.all(roll.map(scan))).flat()).toEqual(codes);
  });

  await test.step("the export for label software", async () => {
    await select("Select Products", "All Products");
    await chooseOutput("OpenLabel(Export)");
    // The button says Excel, but the file is read as comma-separated text. Three rows after the
    // header also means that no line break follows the last row, since that would add an empty
    // fourth.
    const [header, ...rows] = String(await downloadedBy(button(page, "Export Excel"))).split("\r\n");
    expect([header, rows.length]).toEqual(["Name,Barcode,MRP", 3]);
    // The name contains a comma and quotes, so it must arrive quoted with its inner quotes
    // doubled. The MRP includes tax: 99 plus 5% is 103.95.
    expect(rows).toContain('"Green Tea, ""Nilgiri"" long leaf 250 g",TEA-250,103.95');
  });

  await test.step("one product's own sheet", async () => {
    await openOwnSheet(page, "TEA-250");
    const [sheet] = await pdfPages(await downloadedBy(button(page, "Download BarCode")));
    expect(await scan(sheet)).toEqual(["Code128 TEA-250"]);
    const [printed] = await picturesPrintedBy(page, () => press(page, "Print BarCode"));
    expect(await scanPicture(printed)).toEqual(["Code128 TEA-250"]);
  });
});

test("a receipt's full lines fit on one page of either paper, in any script", async ({ page }) => {
  for (const [width, characters] of [
    [58, 32],
    [80, 48],
  ] as const) {
    // The amount takes six characters, so padding the title to 26 of 32, or 42 of 48, makes the
    // line exactly as long as the dashed ones.
    const lines = [`<b>${"GRAND TOTAL".padEnd(characters - 6)}120.00</b>`, ...Array(40).fill("-".repeat(characters))];
    lines.unshift("கடல", "জল जल");
    const receipt = `<div id="receipt-${width}" style="font: 12px/1.25 monospace">${lines.map((line) => `<div>${line}</div>`).join("")}</div>`;
    // Both receipts stay in the document as the loop goes on, which is why the width is part of
    // each id.
    await page.evaluate((markup) => document.body.insertAdjacentHTML("beforeend", markup), receipt);
    const request = { rootId: `receipt-${width}`, width: `${width}mm`, mode: "page" };
    const print = () => page.evaluate((value) => Reflect.get(globalThis, "ele").printThermalReceipt(value), request);

    const [paper, ...more] = await printedBy(page, print);
    if (!paper) throw new Error("Nothing was printed");
    expect([sizeOf(paper)[0], more.length]).toEqual([width, 0]);
    expect(await emptyBoxesOn(paper)).toBe(0);
    expect(await pageText(paper)).toContain("GRAND TOTAL 120.00");
    // The amount ends where the rules do, just inside the paper's edge.
    const { items } = await paper.getTextContent();
    // In pdf.js the fifth number of an item's transform is its horizontal start, so adding the
    // width gives its right end. Only texts ending in 0 or a dash count, which leaves out the
    // short Tamil and Hindi lines.
    const ends = items.flatMap((item) =>
      "str" in item && /0$|-$/.test(item.str) ? item.transform[4] + item.width : [],
    );
    // A share of the page width lets one pair of limits serve both papers: on 58 mm, 0.95 to 0.99
    // means an end between 55.1 and 57.4 mm.
    const shares = ends.map((end) => end / paper.getViewport({ scale: 1 }).width);
    expect(Math.min(...shares)).toBeGreaterThan(0.95);
    expect(Math.max(...shares)).toBeLessThan(0.99);
  }
});

test("a long code uses the room of its label, and one that cannot fit is refused by name", async ({ page }) => {
  const code = "SHIRT-BLUE-XL-SLIM-FITS";
  await addGoods(page, [["Shirt", code, 899]]);
  await openScreen(page, "/catalog/products/barcode-generator");
  await page.getByLabel("Select Products", { exact: true }).selectOption({ label: "All Products" });
  await page.getByRole("radiogroup", { name: "Output" }).getByText("PDF(A4)").click();
  const exportPdf = page.getByRole("button", { name: "Export PDF" });
  expect(await scan((await pdfPages(await downloadedBy(exportPdf)))[0])).toEqual([`Code128 ${code}`]);

  await page.getByLabel("Label size", { exact: true }).selectOption({ index: 3 });
  await exportPdf.click();
  const refusal = page.getByText("Barcode is too long for the selected label size: Shirt");
  await expect(refusal).toBeVisible();

  // The first message must be gone before printing is tried, or the next check could pass on what
  // the export left behind.
  await expect(refusal).toBeHidden();
  await page.getByRole("radiogroup", { name: "Output" }).getByText("Direct Print").click();
  await press(page, "Print using system dialog");
  await expect(refusal).toBeVisible();

  // Two characters decide it on a product's own sheet: 21 fit and scan back, while the full 23 are
  // refused.
  const shorter = code.slice(0, -2);
  await addGoods(page, [["Shirt again", shorter, 899]]);
  await openOwnSheet(page, shorter);
  const [sheet] = await pdfPages(await downloadedBy(button(page, "Download BarCode")));
  expect(await scan(sheet)).toEqual([`Code128 ${shorter}`]);
  await page.reload();
  await openOwnSheet(page, code);
  await press(page, "Download BarCode");
  await expect(page.getByText("Barcode is too long for the selected label size")).toBeVisible();
});

/*
 * Walks one page through the older voucher layouts after storing four vouchers: a long invoice,
 * two invoices that earn a customer reward points, and a quotation. The steps share the page and
 * run in order, several of them going on from the voucher or search text that the last one left.
 * Downloads and printouts are checked by page count, size, scanned code or picture. The server is
 * stopped in the fifth step and stays so, which means the last one runs without it too.
 */
import type { SaleOrderPayload } from "#shared/records/index.ts";
import { pagePng, pdfPages } from "#testing/pdfPages.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { layoutViewPath } from "#ui/vouchers/families.ts";
import { choose, chooseFromMenu, downloadedBy } from "./pages/controls.ts";
import { VoucherList, VoucherView } from "./pages/vouchers.ts";
import { allPushed, dataOf, expect, openScreen, test } from "./support/business.ts";
import { picturesPrintedBy, scan, sizeOf } from "./support/paper.ts";
import { addCustomer } from "./support/records.ts";

test.use({ settings: { upi_payment: "kaveri@townbank", rp_enabled: "1", rp_rate: 5 } });

test("a voucher is shown, saved and printed in the older layouts, beside the others of its list", async ({
  page,
  api,
  server,
}) => {
  const [list, view, main] = [new VoucherList(page), new VoucherView(page), page.getByRole("main")];
  const [sheet, entries] = [main.getByRole("article"), main.getByRole("navigation").getByRole("link")];
  const search = main.getByRole("searchbox", { name: "Search by Name" });
  const chooseLayout = (name: string) => choose(main, "Layout", name);

  const { id, name } = await addCustomer(api, "Anil Kumar", "9000000011", { place_of_supply: 33 });
  const party = { id, name };
  const store = (changes: Partial<SaleOrderPayload>, rewardPoints?: number) =>
    dataOf(api.saveSalesOrder({ saleOrder: saleOrder(changes), rewardPoints }));
  // The count starts at 3 after the two Indian names, so the last of the 60 lines is Article 60.
  const names = ["பால்", "চাল", ...Array.from({ length: 58 }, (_, index) => `Article ${index + 3}`)];
  const items = names.map((product_name) => orderLine({ product_name }));
  await store({ voucher_number: "INV/LONG", items });
  // Saved before INV/PAID, which then earns 50 on top of these 30 and shows a balance of 80.
  await store({ voucher_number: "INV/OLD", party, paid_amount: 1000 }, 30);
  const paid = await store({ voucher_number: "INV/PAID", party, paid_amount: 1000 }, 50);
  await store({ voucher_number: "QT/1", type: "quote" });
  await allPushed(page);

  await test.step("the voucher's view leads here, and the layout is changed", async () => {
    await list.open("all_sales");
    await choose(page, "Period", "All Time");
    await list.row("INV/PAID").click();
    await chooseFromMenu(main, "More", "Other Layouts");
    await expect(view.header).toContainText("Manage All Sales#INV/PAID");
    await expect(view.sheet).toContainText("Anil Kumar");
    await chooseLayout("Theme2");
    await expect(view.sheet).toContainText("Earned (This sale): 50 Points Balance: 80 POINTS");
    await chooseLayout("Theme1");
    await expect(sheet).toContainText("Recieved₹ 1,000");
  });

  await test.step("a paid invoice is neither edited nor deleted", async () => {
    // Both buttons can be pressed and answer with a message, so the refusal comes after the click.
    await view.button("Edit").click();
    await expect(page.getByText("You cannot edit a paid/closed order")).toBeVisible();
    await view.button("Delete").click();
    await expect(page.getByText("This invoice can't be deleted because it is already paid")).toBeVisible();
    await expect(view.button("Convert to Sales")).toBeHidden();
  });

  await test.step("the side list finds names and numbers, and a long invoice takes several pages", async () => {
    await search.fill("kumar");
    // The customer's name finds both of their invoices, the later one first; the long one has no
    // such name on it.
    await expect(entries).toHaveText([/INV\/PAID/, /INV\/OLD/]);
    await search.fill("long");
    await expect(entries).toHaveText([/#INV\/LONG60 item.*₹ 60,000/]);
    await entries.click();
    await expect(sheet).toContainText("Article 60");
    await expect(search).toHaveValue("long");

    // The sheet's shape gives the expected page count: scaled to a width of 210 mm, its height is
    // divided by 297 and rounded up. A sheet 800 wide and 2,400 high would be 630 mm long and need
    // three pages. The fallbacks come to zero pages, which cannot match.
    const { width = 1, height = 0 } = (await sheet.locator("../..").boundingBox()) ?? {};
    const pages = await pdfPages(await downloadedBy(view.button("Download PDF")));
    expect(pages.length).toBeGreaterThan(1);
    expect(pages.map(sizeOf)).toEqual(Array(Math.ceil((height * 210) / width / 297)).fill([210, 297]));
    expect(await scan(pages.at(-1))).toEqual(["QRCode upi://pay?pa=kaveri@townbank"]);

    // The first picture is the one that has to wait for the fonts of the Indian names.
    const again = await pdfPages(await downloadedBy(view.button("Download PDF")));
    // A slice of an empty document gives nothing to draw, so the comparison below fails with its
    // message instead of an exception.
    const [first, second] = await Promise.all(
      [...pages.slice(0, 1), ...again.slice(0, 1)].map((each) => pagePng(each, 300)),
    );
    expect(second && first?.equals(second), "the first download is as complete as the next").toBe(true);
  });

  await test.step("a quotation is printed, offered for conversion, and deleted", async () => {
    await search.clear();
    await entries.filter({ hasText: "QT/1" }).click();
    await expect(view.button("Convert to Sales")).toBeVisible();
    await chooseLayout("Theme3");
    await expect(sheet).toContainText("QUOTATION");
    expect(await picturesPrintedBy(page, () => view.button("Print PDF").click())).toHaveLength(1);
    await view.button("Delete").click();
    await page.getByRole("button", { name: "Yes, Delete" }).click();
    await expect(page).toHaveURL(/voucher\/all_sales$/);
  });

  await test.step("without the server the points are left out", async () => {
    // The invoice itself is still found on the terminal, while its points are not.
    await server.stop();
    await openScreen(page, layoutViewPath("sales_invoice", paid.id));
    await chooseLayout("Theme2");
    // The total is waited for first, since a sheet not yet drawn would also be without points.
    await expect(view.sheet).toContainText("Grand Total 1000");
    await expect(view.sheet).not.toContainText("Reward Points");
  });

  await test.step("an unknown id fails, and the picker starts a credit note", async () => {
    await openScreen(page, layoutViewPath("all_sales", 404));
    await expect(main.getByRole("alert")).toContainText("Invoice not found");
    await view.button("Create").click();
    const picker = page.getByRole("dialog", { name: "Please Select a Sale type" });
    await picker.getByRole("link", { name: "Credit Note" }).click();
    await expect(view.header).toContainText("Create Credit Note");
    await expect(picker).toBeHidden();
  });
});

/*
 * Tests the invoice settings screen against a running server: what the gallery previews, which
 * choice is stored and what comes back after a reload. The first test moves one page through
 * several themes in order, so each save is the starting point of the next check. The second blocks
 * the script whose address holds pdfThread and expects the preview all the same.
 */
import type { Page } from "@playwright/test";
import { serverAwayMessage } from "#shared/errors.ts";
import { expect, openScreen, test } from "./support/business.ts";

const choice = (page: Page, name: string) => page.getByRole("radio", { name, exact: true });

test("the gallery shows each theme on the sample invoice, and keeps the one that is saved", async ({
  page,
  business,
  server,
}) => {
  const sheet = page.getByLabel("Page 1", { exact: true });
  const save = page.getByRole("button", { name: /^Save/ });
  // Asked of the server itself, so a choice that merely looks saved on the page does not pass.
  const stored = async () => (await business.owner.call<{ data: object[] }>("GET setting")).data;

  await openScreen(page, "/setting/invoice");
  await expect(choice(page, "Stylish")).toBeChecked();
  expect(await stored()).toContainEqual({ key: "invoice_theme", value: 1 });
  await expect(sheet).toContainText(/TAX INVOICE.*Kaveri Stores.*INV-1042.*SUBTOTAL/);
  await expect(page.getByText("Select Theme Color")).toBeHidden();

  await choice(page, "Elegant").click();
  await expect(choice(page, "green")).toBeChecked();
  await expect(sheet).toContainText("GRAND TOTAL");
  await choice(page, "red").click();
  await save.click();
  await expect(page.getByText("Settings Saved Successfully")).toBeVisible();
  expect(await stored()).toContainEqual({ key: "invoice_color", value: "elegant_red" });

  await page.reload();
  await expect(choice(page, "Elegant")).toBeChecked();
  await expect(choice(page, "red")).toBeChecked();

  // Another server may store none, and then the one on show can be saved as it is.
  await business.owner.call("PUT update-business-setting", { businessData: [{ key: "invoice_theme", value: "" }] });
  await page.reload();
  await expect(choice(page, "Advance GST")).toBeChecked();
  await save.click();
  await expect(page.getByText("Settings Saved Successfully")).toBeVisible();
  expect(await stored()).toContainEqual({ key: "invoice_theme", value: 2 });

  // With the server gone the preview still changes to Tally, while the save has to report the
  // failure.
  await server.stop();
  await choice(page, "Tally").click();
  await expect(sheet).toContainText("Amount Chargeable (in words)");
  await save.click();
  await expect(page.getByText(serverAwayMessage)).toBeVisible();
});

test("an invoice is drawn also where its thread cannot start", async ({ page }) => {
  // Listening starts before the route and the reload, so the failed request cannot slip by.
  // Awaiting it later proves that the drawing was checked with the script blocked.
  const isBlocked = page.waitForEvent("requestfailed", (request) => request.url().includes("pdfThread"));
  await page.route(/pdfThread/, (route) => route.abort());
  // The dashboard may have started one already.
  await page.reload();
  await openScreen(page, "/setting/invoice");
  await isBlocked;
  await expect(page.getByLabel("Page 1", { exact: true })).toContainText(/TAX INVOICE.*Kaveri Stores/);
});

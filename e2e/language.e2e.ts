/*
 * Switches the program to Hindi in the settings and checks the menu at once, again after a restart
 * with the server stopped, and then the calendar of a voucher's date field.
 */
import { choose } from "./pages/controls.ts";
import { expect, openScreen, test } from "./support/business.ts";

test("a chosen language shows at once, and still after a restart without the server", async ({
  page,
  server,
  terminal,
}) => {
  const menuEntry = (name: string) => page.getByRole("navigation").getByText(name, { exact: true });

  await openScreen(page, "/setting/currency");
  await choose(page, "Language", "Hindi");
  await page.getByRole("button", { name: "Save" }).click();
  await expect(menuEntry("रिपोर्ट")).toBeVisible();

  await server.stop();
  await terminal.restart();
  await expect(menuEntry("रिपोर्ट")).toBeVisible();
  await expect(menuEntry("Reports")).toHaveCount(0);

  await test.step("a calendar speaks it too, and its field's text stays as it is typed", async () => {
    await openScreen(page, "/voucher/sales_invoice/create");
    const field = page.locator("[data-dates-input]").first();
    // Read day first, this is 5 March, so one month back is February; the day picked there fills
    // the field in English.
    await field.fill("5/3/2025");
    await expect(page.getByRole("columnheader", { name: "सोम" })).toBeVisible();
    await page.getByRole("button", { name: "पिछला महीना" }).click();
    await page.getByRole("button", { name: "14 फ़रवरी 2025" }).click();
    await expect(field).toHaveValue("14 Feb 2025");
  });
});

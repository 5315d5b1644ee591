import { expect, openScreen, test } from "./support/business.ts";

test("a chosen language shows at once, and still after a restart without the server", async ({
  page,
  server,
  terminal,
}) => {
  const menuEntry = (name: string) => page.getByRole("navigation").getByText(name, { exact: true });

  await openScreen(page, "/setting/currency");
  await page.getByRole("combobox", { name: "Language" }).click();
  await page.getByRole("option", { name: "Hindi" }).click();
  await page.getByRole("button", { name: "Save" }).click();
  await expect(menuEntry("रिपोर्ट")).toBeVisible();

  await server.stop();
  await terminal.restart();
  await expect(menuEntry("रिपोर्ट")).toBeVisible();
  await expect(menuEntry("Reports")).toHaveCount(0);
});

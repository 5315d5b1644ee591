import { cpSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { productForm } from "#testing/books.ts";
import { OWNER_PHONE } from "#testing/server.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { AccountMenu, SignInPage } from "./pages/signIn.ts";
import { allPushed, apiOf, dataOf, enterBusiness, firstSyncEnded } from "./support/business.ts";
import { expect, test } from "./support/fixtures.ts";

const readme = readFileSync(join(import.meta.dirname, "..", "README.md"), "utf8");

/** The README's two `.env` files, with an address that is free here. */
function settingFiles(port: string): string[] {
  return [...readme.matchAll(/```ini\n([^`]*)```/g)].map(([, lines = ""]) =>
    lines.replaceAll("8470", port).replaceAll("192.168.1.10", "127.0.0.1"),
  );
}

test("by the README, a shop goes from one machine to two, and outlives the loss of its server", async ({
  openTerminal,
  workbench,
}) => {
  const first = await openTerminal({ embeddedServer: true });
  const host = first.page.locator("host-layer");
  const firstMachine = {
    async oneTimePassword() {
      const notice = await host.getByRole("button", { name: /is the code for/ }).innerText();
      await host.getByRole("button", { name: "Dismiss notice" }).click();
      return String(/\d{6}/.exec(notice));
    },
  };
  const signIn = new SignInPage(first.page, firstMachine);
  await signIn.skipTour();
  await signIn.signIn(OWNER_PHONE);
  await first.page.getByLabel("Name", { exact: true }).fill("Meena Raman");
  await signIn.createBusiness("Kaveri Stores");
  await first.page.getByRole("button", { name: /^No/ }).click();
  await expect(new AccountMenu(first.page).toggle).toContainText("Kaveri Stores");
  await firstSyncEnded(first.page);

  const tea = await dataOf(apiOf(first.page).createProduct({ products: productForm("Tea", 20) }));
  async function sell(page: Page, bills: number) {
    const order = saleOrder({ items: [orderLine({ product_id: tea.id, quantity: 1 })] });
    for (let bill = 0; bill < bills; bill++) await dataOf(apiOf(page).saveSalesOrder({ saleOrder: order }));
  }
  async function expectBills(page: Page, bills: number) {
    const figures = async () => [
      (await dataOf(apiOf(page).getSalesOrder({ type: "sales_invoice" }))).data.length,
      (await dataOf(apiOf(page).getProductById(tea.id))).inventories[0]?.quantity,
    ];
    await expect.poll(figures, { timeout: 30_000 }).toEqual([bills, 20 - bills]);
  }
  await sell(first.page, 3);
  await allPushed(first.page);

  const port = readFileSync(join(first.dataDir, "host", "server.port"), "utf8");
  const [forServer = "", forTerminal = ""] = settingFiles(port);
  await first.stop();
  rmSync(join(first.dataDir, "host", "server.port"));
  writeFileSync(join(first.dataDir, ".env"), forServer);
  await first.start();
  const joinShop = async () => {
    const terminal = await openTerminal({ settingsFile: forTerminal });
    await enterBusiness(terminal.page, firstMachine);
    return terminal;
  };
  const second = await joinShop();
  await expectBills(second.page, 3);

  const backup = workbench.newFolder();
  await first.stop();
  cpSync(first.dataDir, backup, { recursive: true });
  await first.start();
  await sell(first.page, 2);
  await sell(second.page, 3);
  for (const { page } of [first, second]) await expectBills(page, 8);

  await first.stop();
  rmSync(join(first.dataDir, "server"), { recursive: true });
  cpSync(join(backup, "server"), join(first.dataDir, "server"), { recursive: true });
  await sell(second.page, 1);
  await first.start();
  for (const { page } of [first, second]) {
    const box = page.locator("host-layer").getByRole("dialog", { name: "Server" });
    await expect(box).toContainText("The server has gone back", { timeout: 30_000 });
    await box.getByRole("button", { name: "OK" }).click();
  }
  for (const { page } of [first, second, await joinShop()]) await expectBills(page, 9);
});

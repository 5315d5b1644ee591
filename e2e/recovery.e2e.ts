/*
 * Follows the written guide from a single machine with a built-in server to a second terminal on
 * another port, and then loses or damages one part after another. Each loss is staged by stopping
 * a terminal, copying, replacing or damaging its files and starting it again. The number of bills
 * and the remaining stock tell whether anything was lost, so the bills sold so far must be counted
 * along from step to step. One backup, taken when there were three bills, serves two of the later
 * losses.
 */
import { once } from "node:events";
import { cpSync, globSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { type AddressInfo, createServer } from "node:net";
import { join } from "node:path";
import { createCanvas } from "@napi-rs/canvas";
import type { Page } from "@playwright/test";
import { productForm } from "#testing/books.ts";
import { OWNER_PHONE } from "#testing/server.ts";
import { orderLine, saleOrder } from "#testing/vouchers.ts";
import { press } from "./pages/controls.ts";
import { AccountMenu, SignInPage } from "./pages/signIn.ts";
import { allPushed, apiOf, dataOf, enterBusiness, firstSyncEnded, openScreen } from "./support/business.ts";
import { damage } from "./support/damage.ts";
import { expect, test } from "./support/fixtures.ts";
import type { Terminal } from "./support/terminal.ts";

/**
 * The settings under test are the ones printed in the guide, so a change to its `.env` blocks
 * changes what this test runs with.
 */
const guide = readFileSync(join(import.meta.dirname, "..", "docs", "guide", "terminals.md"), "utf8");
const picture = createCanvas(60, 20).toBuffer("image/png");

/** The guide's two `.env` files, with an address that is free here. */
function settingFiles(port: number): string[] {
  // Takes each ini block in the order of the guide, which the caller relies on: the server's
  // settings come first, the terminal's second. A block ends at the first backtick.
  return [...guide.matchAll(/```ini\n([^`]*)```/g)].map(([, lines = ""]) =>
    lines.replaceAll("8470", String(port)).replaceAll("192.168.1.10", "127.0.0.1"),
  );
}

async function freePort(): Promise<number> {
  // Port 0 lets the system pick a free one. The probe gives it up again, as the server has to
  // listen there itself.
  const probe = createServer().listen(0, "127.0.0.1");
  await once(probe, "listening");
  const { port } = probe.address() as AddressInfo;
  probe.close();
  return port;
}

/** Puts a folder back as it was copied. */
function putBack(copy: string, folder: string): void {
  // Copying over the folder would leave files that were created after the backup, so it is removed
  // first. The copy itself is untouched and can be used again.
  rmSync(folder, { recursive: true });
  cpSync(copy, folder, { recursive: true });
}

async function dismissWarning({ page }: Terminal, message: string): Promise<void> {
  const box = page.locator("host-layer").getByRole("dialog").filter({ hasText: message });
  // Warnings can depend on a terminal's next contact with the server, hence the long wait.
  await expect(box).toBeVisible({ timeout: 30_000 });
  await box.getByRole("button", { name: "OK" }).click();
}

/** Follows both links that lead to the server, from wherever the terminal knows it today. */
async function expectLinksToOpen({ page }: Terminal, port: number): Promise<void> {
  await openScreen(page, "/subscription/trainingPlans");
  await page.getByRole("link", { name: "Lean diet" }).click();
  // Waiting for the new page starts before the press, so that a page which opens at once is not
  // missed.
  const [plan] = await Promise.all([page.context().waitForEvent("page"), press(page, "Open")]);
  await plan.waitForURL(/\/files\//);
  // Compares the bytes the server delivers with the picture that was uploaded, which a page that
  // merely opens would not prove.
  expect(Buffer.from(await (await fetch(plan.url())).arrayBuffer())).toEqual(picture);
  await plan.close();

  await openScreen(page, "/setting/enquiry-url");
  await expect(page.getByLabel("Enquiry URL")).toHaveValue(/^https:\/\/club\.example\/lead-form\/./);
  // The link carries the public host from the server's settings. Only its path is used, against
  // the local port, to show that this server answers it.
  const { pathname } = new URL(await page.getByLabel("Enquiry URL").inputValue());
  expect(await (await fetch(`http://127.0.0.1:${port}${pathname}`)).text()).toContain("Kaveri Fitness");
}

test.use({ flavor: "vestramolin" });

test("by the guide, a club goes from one machine to two on another port, and outlives every loss", async ({
  openTerminal,
  workbench,
}) => {
  const first = await openTerminal({ embeddedServer: true });
  const host = first.page.locator("host-layer");
  // Reads the six-digit code from a notice on the first terminal's own screen and dismisses it, so
  // the next sign-in meets a fresh one. The other terminals sign in with this object too, since
  // the code appears on the machine that runs the server.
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
  await signIn.createBusiness("Kaveri Fitness");
  await first.page.getByRole("button", { name: /^No/ }).click();
  await expect(new AccountMenu(first.page).toggle).toContainText("Kaveri Fitness");
  await firstSyncEnded(first.page);

  const tea = await dataOf(apiOf(first.page).createProduct({ products: productForm("Tea", 20) }));
  async function sell({ page }: Terminal, bills: number) {
    const order = saleOrder({ items: [orderLine({ product_id: tea.id, quantity: 1 })] });
    for (let bill = 0; bill < bills; bill++) await dataOf(apiOf(page).saveSalesOrder({ saleOrder: order }));
  }
  // Checks invoices and stock together: after three bills of one tea each, the result must be 3
  // and 17. It polls because bills from another terminal arrive with some delay.
  async function expectBills({ page }: { page: Page }, bills: number) {
    const figures = async () => [
      (await dataOf(apiOf(page).getSalesOrder({ type: "sales_invoice" }))).data.length,
      (await dataOf(apiOf(page).getProductById(tea.id))).inventories[0]?.quantity,
    ];
    await expect.poll(figures, { timeout: 30_000 }).toEqual([bills, 20 - bills]);
  }
  const copyOf = (folder: string) => {
    const copy = workbench.newFolder();
    cpSync(folder, copy, { recursive: true });
    return copy;
  };

  await sell(first, 3);
  const plan = { title: "Lean diet", type: "diet", trainer_id: 1, file_content: picture.toString("base64") } as const;
  await dataOf(apiOf(first.page).createTrainingPlan({ ...plan, is_dynamic: 0 }));
  await openScreen(first.page, "/setting/enquiry-url");
  await press(first.page, "Generate Enquiry URL");
  // No public address has been set yet, so the link is limited to this machine. The settings
  // written later change that.
  await expect(first.page.getByText("This link opens only on this computer.")).toBeVisible();
  // The backup that follows must find everything on the server already.
  await allPushed(first.page);

  await test.step("the only machine is lost", async () => {
    await first.stop();
    // Copied while the terminal is stopped, so no file changes halfway. The fourth bill is sold
    // after this copy, which is why three are expected once it is put back.
    const backup = copyOf(first.dataDir);
    await first.start();
    await sell(first, 1);
    await first.stop();
    putBack(backup, first.dataDir);
    await first.start();
    await expectBills(first, 3);
  });

  const port = await freePort();
  const [forServer = "", forTerminal = ""] = settingFiles(port);
  const joinClub = async () => {
    const terminal = await openTerminal({ settingsFile: forTerminal });
    await enterBusiness(terminal.page, firstMachine);
    return terminal;
  };
  await first.stop();
  // The captured block ends with a line break, so the added setting starts on a line of its own.
  // It is written before the start that has to read it.
  writeFileSync(join(first.dataDir, ".env"), `${forServer}PUBLIC_URL=https://club.example\n`);
  await first.start();
  const second = await joinClub();
  await expectBills(second, 3);
  for (const terminal of [first, second]) await expectLinksToOpen(terminal, port);

  await first.stop();
  // Holds three bills. Two more on the first machine and three on the second make the eight
  // expected next.
  const backup = copyOf(first.dataDir);
  await first.start();
  await sell(first, 2);
  await sell(second, 3);
  for (const terminal of [first, second]) await expectBills(terminal, 8);

  await test.step("a file of the server's is damaged", async () => {
    await first.stop();
    globSync(join(first.dataDir, "server", "businesses", "*.db")).forEach(damage);
    await first.start();
    await dismissWarning(second, "is damaged in the server's folder");
    await first.stop();
    // Only the server's part goes back to three bills; the first terminal's own data stays. The
    // second sells a ninth bill while the server is down, and all nine must return from what the
    // terminals hold.
    putBack(join(backup, "server"), join(first.dataDir, "server"));
    await sell(second, 1);
    await first.start();
    // Refused by the damaged server, it would ask again only in some minutes.
    await second.restart();
    for (const terminal of [first, second]) await dismissWarning(terminal, "The server has gone back");
    for (const terminal of [first, second]) await expectBills(terminal, 9);
  });

  await test.step("the server's machine is lost", async () => {
    await first.stop();
    // This time the first terminal's own data goes back as well, so the bills made since the
    // backup can come only from the second, which is also the one that gets the warning.
    putBack(backup, first.dataDir);
    await first.start();
    await dismissWarning(second, "The server has gone back");
    for (const terminal of [first, second]) await expectBills(terminal, 9);
  });

  await test.step("a terminal's file is damaged", async () => {
    await second.stop();
    globSync(join(second.dataDir, "vorn", "data", "u*", "*.vrn")).forEach(damage);
    await second.start();
    await dismissWarning(second, "fetched from the server again");
    await firstSyncEnded(second.page);
    await expectBills(second, 9);
  });

  await test.step("another terminal is lost", async () => {
    await second.stop();
    // The newcomer starts with a folder of its own and has to get all nine bills from the server.
    await expectBills(await joinClub(), 9);
  });

  await test.step("the server cannot start, and its machine bills meanwhile", async () => {
    await first.stop();
    // Occupies the server's port and drops every connection. Once it closes, the bill made
    // meanwhile must reach the server without a restart of the terminal.
    const otherProgram = createServer((socket) => socket.destroy()).listen(port);
    await first.start();
    await dismissWarning(first, `Port ${port} is in use by another program.`);
    await sell(first, 1);
    otherProgram.close();
    await allPushed(first.page);

    await first.stop();
    const accounts = join(first.dataDir, "server", "accounts.db");
    // The returned content is the undamaged file. Writing it back while the terminal runs must be
    // enough for the waiting bill to be pushed.
    const whole = damage(accounts);
    await first.start();
    await dismissWarning(first, "The file accounts.db is damaged");
    await sell(first, 1);
    writeFileSync(accounts, whole);
    await allPushed(first.page);
  });
});

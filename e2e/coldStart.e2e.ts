/*
 * Starts terminals under bad conditions and checks that they still get to work: slow or failing
 * browser storage, a locked or damaged database, a port taken by another program. The trouble is
 * set up before the start it is meant for, mostly while the terminal is stopped, and the tests
 * then look for the message shown or for work going on. The first test keeps the server stopped
 * after adding its goods, so its bills come from the terminal alone.
 */
import { globSync } from "node:fs";
import { createServer } from "node:net";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import Database from "better-sqlite3";
import { CounterPage } from "./pages/counter.ts";
import { AccountMenu } from "./pages/signIn.ts";
import { dataOf, enterBusiness, expect, firstSyncEnded, test } from "./support/business.ts";
import { damage } from "./support/damage.ts";
import { addGoods } from "./support/records.ts";
import type { Terminal } from "./support/terminal.ts";

/** Makes the page's storage answer late, or fail once, at the next start. */
async function disturbStorage(page: Page, trouble: "late" | "failing"): Promise<void> {
  await page.evaluate((value) => localStorage.setItem("storageTrouble", value), trouble);
}

/**
 * Runs inside the page before the page's own scripts, as a copy made from its source, so it can
 * use nothing declared outside itself. The flag is removed once read, which leaves later loads
 * undisturbed. An about: page is passed over because reading localStorage there can throw.
 */
const disturbance = () => {
  if (location.protocol === "about:") return;
  const trouble = localStorage.getItem("storageTrouble");
  localStorage.removeItem("storageTrouble");
  const read = IDBObjectStore.prototype.get;
  if (trouble === "failing") {
    IDBObjectStore.prototype.get = () => {
      // Puts the real method back before throwing, so only the first read fails and a second try
      // works.
      IDBObjectStore.prototype.get = read;
      throw new DOMException("Internal error", "UnknownError");
    };
  }
  if (trouble === "late") {
    IDBObjectStore.prototype.get = function (key) {
      const request = read.call(this, key);
      const set = (listener: () => void) => request.addEventListener("success", () => setTimeout(listener, 7000));
      // Replaces onsuccess on this one request, so a handler assigned to it is called seven
      // seconds after the answer. Handlers added with addEventListener are not delayed.
      return Object.defineProperty(request, "onsuccess", { set });
    };
  }
};

const portOf = ({ address }: Terminal) => Number(new URL(address).port);

const databaseOf = ({ dataDir }: Terminal) => String(globSync(join(dataDir, "vorn", "data", "u*", "*.vrn"))[0]);

/** Keeps everyone else out of the business's database, as a backup program may. */
function lockDatabase(terminal: Terminal): () => void {
  const lock = new Database(databaseOf(terminal));
  lock.exec("PRAGMA locking_mode = EXCLUSIVE; BEGIN EXCLUSIVE");
  // Closing the connection ends the open transaction, and the lock goes with it.
  return () => lock.close();
}

test("a terminal that starts badly, and without its server, bills", async ({ page, server, terminal }) => {
  await addGoods(page, [["Tea", "101", 20]]);
  await page.addInitScript(disturbance);
  await server.stop();
  const counter = new CounterPage(page);
  const expectToBill = async () => {
    await counter.open();
    expect(await counter.sell(["101"])).toMatch(/GRAND TOTAL\s+20\.00/);
  };

  for (const trouble of ["late", "failing"] as const) {
    await test.step(`the page's storage is ${trouble}`, async () => {
      await disturbStorage(page, trouble);
      await terminal.restart();
      await expectToBill();
    });
  }

  await test.step("another program holds the database", async () => {
    await terminal.stop();
    const release = lockDatabase(terminal);
    await terminal.start();
    await expect(page.getByText("Another program is using your books")).toBeVisible();
    release();
    // There is no restart in between: the terminal has to notice by itself that the database is
    // free.
    await expect(page.getByText("Another program is using your books")).toBeHidden({ timeout: 30_000 });
    await expectToBill();
  });

  await test.step("another program has taken the page's port", async () => {
    await terminal.stop();
    const other = createServer().listen(portOf(terminal), "127.0.0.1");
    await terminal.start();
    await expect(page.locator("host-layer").getByRole("dialog")).toContainText("sign-in can be found only there");
    await terminal.stop();
    other.close();
    await terminal.start();
    await expectToBill();
  });
});

test("a damaged database is filled again by the server, without a new sign-in", async ({ page, api, terminal }) => {
  await addGoods(page, [["Tea", "101", 20]]);
  await terminal.stop();
  damage(databaseOf(terminal));
  await terminal.start();
  const box = page.locator("host-layer").getByRole("dialog", { name: "Damaged" });
  await expect(box).toContainText("fetched from the server again");
  await box.getByRole("button", { name: "OK" }).click();
  // The products are read only after the first sync, as Tea has to come back from the server.
  await firstSyncEnded(page);
  expect(await dataOf(api.getProducts())).toMatchObject({ data: [{ name: "Tea" }] });
});

test("a sign-in on another port has the program stay there", async ({ openTerminal, server, business: _exists }) => {
  const terminal = await openTerminal();
  const { page } = terminal;
  const usual = portOf(terminal);
  await terminal.stop();
  const other = createServer().listen(usual, "127.0.0.1");
  await terminal.start();
  await page.locator("host-layer").getByRole("button", { name: "OK" }).click();
  await enterBusiness(page, server);
  const moved = portOf(terminal);
  // The usual port is free again before the restart, so finding the terminal on the other one
  // shows that it stayed by choice.
  other.close();
  await terminal.restart();
  expect([portOf(terminal), moved === usual]).toEqual([moved, false]);
  await expect(new AccountMenu(page).toggle).toBeVisible();
});

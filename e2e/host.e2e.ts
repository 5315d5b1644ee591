/*
 * Tests the program around the page: the bridge through which the page calls operations, a second
 * start, a restart after a crash, the notices with sign-in codes, and the menu. Code passed to
 * page.evaluate runs in the page and uses the bridge's globals there, while the tests look at
 * files and exit codes from outside. Terminals opened with embeddedServer are asked for their
 * server's address through envVars.
 */
import { existsSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { Page } from "@playwright/test";
import { createClient } from "#testing/server.ts";
import type { bridge } from "#ui/core/bridge.ts";
import { expect, test } from "./support/fixtures.ts";
import { Program } from "./support/program.ts";

// The page's globals, for the functions that are evaluated there.
declare const { api, ele, envVars, log }: typeof bridge;

/**
 * Looks inside host-layer alone, so a dialog of the page itself with the same title is not taken
 * for it.
 */
const hostDialog = (page: Page, title: string) => page.locator("host-layer").getByRole("dialog", { name: title });

test("the page calls operations through the bridge, also after a reload", async ({ page, server }) => {
  expect(page.url()).not.toContain("key=");
  expect(await page.evaluate(() => envVars)).toMatchObject({ apiUrl: server.url, flavor: "zentrova" });
  expect(await page.evaluate(() => api.createTenant({ businessId: "ZT7", userId: "3" }))).toBe(true);

  // With sessionStorage emptied, the calls after the reload cannot lean on anything the page had
  // put there.
  await page.evaluate(() => sessionStorage.clear());
  await page.reload();
  // The refusal comes back as a value; a rejected promise would make evaluate throw instead.
  expect(await page.evaluate(() => ele.openExternalLink("file:///etc/passwd"))).toMatchObject({
    message: "Invalid URL",
  });
  const errors = await page.evaluate(async () => {
    // The two spaces have to survive the way into the log and back.
    await log.logToFile({ level: "error", message: "Seen  by the page" });
    const days = await log.errorFileList();
    return days.success && log.readLogFile(String(days.data[0]));
  });
  expect(errors).toMatchObject({
    data: expect.arrayContaining([expect.objectContaining({ message: "Seen  by the page" })]),
  });
});

test("a second start leaves the first running; addresses and storage outlast a crash", async ({ openTerminal }) => {
  const terminal = await openTerminal({ embeddedServer: true });
  const { page } = terminal;
  // Sharing the data folder of the running program is what makes this a second start of it.
  const second = new Program("browser", terminal.dataDir);
  await second.start({ BROWSER: "none" }, /(is already running)/);
  expect(await second.exited).toBe(0);

  const before = await page.evaluate(() => {
    localStorage.setItem("mark", "kept");
    return envVars;
  });
  expect(before.myAccAppUrl).toBe(`${before.apiUrl}account/`);
  const firstAddress = terminal.address;

  await terminal.kill();
  await terminal.start();
  // The terminal gets a new address, yet the mark in localStorage and the whole of envVars, apiUrl
  // included, have to come back unchanged.
  expect(terminal.address).not.toBe(firstAddress);
  expect(await page.evaluate(() => [localStorage.getItem("mark"), envVars])).toEqual(["kept", before]);
});

test("the code for another machine is seen only after a click, and its requests take no other code away", async ({
  openTerminal,
}) => {
  const { page } = await openTerminal({ embeddedServer: true });
  const { apiUrl } = await page.evaluate(() => envVars);
  const phone = "9876543210";
  // The X-Forwarded-For header makes a request count as coming from the given machine.
  const call = (address: string, machine: string, body = {}) =>
    createClient(String(apiUrl), { "X-Forwarded-For": machine }).call(address, { phone, ...body });
  const notice = (text: string | RegExp) => page.locator("host-layer .notice").filter({ hasText: text });

  await call("POST auth/login", "127.0.0.1");
  // The repeated request adds no second notice but moves its machine to the end, so .7 now stands
  // before .66. Neither shows a code yet; the one on view is for 127.0.0.1.
  for (const machine of ["192.168.1.66", "192.168.1.7", "192.168.1.66"]) await call("POST auth/login", machine);
  const asked = notice("asks for the code of 9876543210.");
  await expect(asked).toHaveText([/192\.168\.1\.7 /, /192\.168\.1\.66 /]);
  const shown = notice(/\d{6} is the code for 9876543210/);
  await expect(shown).toHaveCount(1);

  // The first notice is that of .7. The double click must bring up one code, not two, which makes
  // two with the one already shown.
  await asked.first().getByRole("button").first().dblclick();
  await expect(shown).toHaveCount(2);
  const otp = /\d{6}/.exec(await shown.last().innerText())?.[0];
  // Using the code from the same machine takes one notice away and leaves the other.
  await call("POST auth/verify-otp", "192.168.1.7", { otp });
  await expect(shown).toHaveCount(1);
});

test("the menu clears the local data and quits, each only after a yes", async ({ page, terminal }) => {
  // The file that createTenant makes below: user 3 gives the folder u3, and the business gives the
  // file name.
  const database = join(terminal.dataDir, "vorn", "data", "u3", "ZT7.vrn");
  await page.evaluate(async () => {
    localStorage.setItem("mark", "kept");
    // The connection is left open on purpose: IndexedDB does not finish deleting a database while
    // a connection to it is open, so clearing has to cope with that.
    await new Promise((opened) => indexedDB.open("held-open").addEventListener("success", opened));
    await api.createTenant({ businessId: "ZT7", userId: "3" });
  });
  const answer = async (title: string, name: string) => hostDialog(page, title).getByRole("button", { name }).click();

  await terminal.chooseMenu("Settings", "Clear Local Data");
  await answer("Confirmation", "No");
  await terminal.chooseMenu("File", process.platform === "darwin" ? "Close Window" : "Quit");
  await answer("Confirm", "No");
  expect(existsSync(database)).toBe(true);

  await terminal.chooseMenu("Settings", "Clear Local Data");
  // The wait for the load starts together with the click, or a quick reload could be missed.
  await Promise.all([page.waitForEvent("load"), answer("Confirmation", "Yes")]);
  expect(existsSync(database)).toBe(false);
  expect(await page.evaluate(() => localStorage.getItem("mark"))).toBeNull();
  await expect
    .poll(() => page.evaluate(async () => (await indexedDB.databases()).map(({ name }) => name)))
    .not.toContain("held-open");

  const data = join(terminal.dataDir, "vorn", "data");
  // A plain file takes the place of the data folder, which brings about the case where clearing
  // ends in a request to restart.
  rmSync(data, { recursive: true });
  writeFileSync(data, "In the way");
  await terminal.chooseMenu("Settings", "Clear Local Data");
  // Listening starts before the click. The native dialog blocks the page until it is dismissed, so
  // that is done at once and its text is read afterwards.
  const notice = page.waitForEvent("dialog").then((dialog) => dialog.dismiss().then(() => dialog.message()));
  await answer("Confirmation", "Yes");
  expect(await notice).toContain("Please restart the app");

  await terminal.chooseMenu("File", process.platform === "darwin" ? "Close Window" : "Quit");
  await answer("Confirm", "Yes");
  expect(await terminal.program.exited).toBe(0);
  // The page outlives the program in the browser and has to say by itself that it has closed.
  await expect(hostDialog(page, "Zentrova has closed")).toBeVisible();
});

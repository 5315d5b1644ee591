/*
 * Brings CSV files into a club through the import screens, first the sample of each kind and then
 * files with faults. ImportPanel chooses, checks and sends the files, and the lists, the notices
 * and the banner show what became of them. The later steps need the earlier ones: the leads from
 * the samples meet the party import, and its failed row raises the banner that the last step
 * clears.
 */
import { csvOf } from "#testing/imports.ts";
import { button, choose, press, rowOf } from "./pages/controls.ts";
import { ImportPanel } from "./pages/imports.ts";
import { allPushed, expect, openScreen, test } from "./support/business.ts";
import { addGym } from "./support/records.ts";

test.use({ flavor: "vestramolin" });

test("a club moves in with the sample file of each kind", async ({ page, api, terminal }) => {
  const panel = new ImportPanel(terminal);
  await addGym(api, { code: "GYM1", sale_price: 500 });
  await allPushed(page);

  // Each entry holds the link's name, the word used in the notice, which is Voucher for Sales, and
  // two records to look for in the list.
  for (const [entry, label, records] of [
    ["Product", "Product", ["Product A", "Product B"]],
    ["Party", "Party", ["Arun", "Divya"]],
    ["Lead", "Lead", ["Naveen", "Shalini"]],
    ["Sales", "Voucher", ["Lotus Traders", "Neem Agencies"]],
    ["Membership", "Membership", ["Kiran", "Latha"]],
  ] as const) {
    await test.step(entry, async () => {
      await openScreen(page, "/setting/import_export");
      const link = page.getByRole("navigation", { name: "Import" }).getByRole("link", { name: entry });
      await link.click();
      await expect(link).toHaveAttribute("aria-current", "page");
      // The sample goes back with its headings in capitals and with CRLF line ends, neither of
      // which may matter.
      const [headings = "", ...rows] = (await panel.download("Download Sample CSV")).split("\n");
      await panel.check([headings.toUpperCase(), ...rows].join("\r\n"));
      await panel.proceed();
      await panel.notice(`${label} import success`).click();
      // The widest period is chosen so that the dates in the sample do not decide whether its
      // vouchers show.
      if (entry === "Sales") await choose(page, "Period", "All Time");
      for (const record of records) await expect(page.locator("main").getByText(record).first()).toBeVisible();
    });
  }

  await test.step("a file that cannot be read, or has bad rows, is not sent", async () => {
    await openScreen(page, "/parties/supplier");
    await press(page, "Import");
    // The quote before Open is never closed, so the file cannot be split into rows.
    await panel.choose('name,phone number\n"Open,9000000001');
    await expect(page.getByRole("alert")).toHaveText("Unable to parse CSV file");
    await panel.choose("PK\x03\x04\0", "list.xlsx");
    await expect(page.getByRole("alert")).toContainText('Save a copy of it as "CSV UTF-8"');
    // One bad row holds back the whole file. Rows are counted without the headings: Mill is 1 and
    // Short is 2, as in the error file below.
    await panel.check(csvOf("party", ["Mill,9000000001", "Short,12345"]));
    await expect(button(page, "Proceed to Import")).toBeDisabled();
    await press(page, "View");
    expect(await panel.download("Download Errors")).toBe(
      "Row,Field,Message\n2,phone number,Phone Number should be a valid 10-digit number!",
    );
  });

  await test.step("a row that only the server refuses shows in the banner and in Past Imports", async () => {
    // In turn: a quoted comma in a Tamil name, a GSTIN that passes the page but not the server, a
    // party with a lead's number, and an empty row. The empty one is not counted, hence 2 imported
    // and 1 failed.
    const rows = ['"கடை, Madurai",9000000001,,,', "Wrong,9000000002,,Ghosts,33ABC", "Naveen,9000040001,,,", ",,,,"];
    // Sent as UTF-16 with a byte order mark, so the Tamil name in the list also proves that the
    // encoding was recognised.
    await panel.choose(Buffer.from(`\uFEFF${csvOf("party", rows)}`, "utf16le"));
    await expect(page.getByText("Validation Results")).toBeHidden();
    await press(page, "Import");
    await press(page, "OK");
    await panel.proceed();
    await expect(page.getByRole("dialog")).toContainText("convert those leads");
    await press(page, "OK");
    await expect(panel.notice("Party import success")).toContainText(
      "2 party records were successfully imported. 1 failed.",
    );

    await press(page, "Dismiss notice");
    await press(page, "Back");
    await expect(rowOf(page, "கடை, Madurai")).toBeVisible();
    await expect(rowOf(page, "Naveen")).toBeVisible();
    await page.getByRole("button", { name: "Import Warning: Party import has 1 failed record." }).click();
    await rowOf(page, "partial").click();
    await expect(page.getByRole("table", { name: "Import Details" })).toContainText(
      "gstin: 33ABC is not a valid GSTIN.",
    );
  });

  await test.step("a lead that has become a party stays in its list", async () => {
    await openScreen(page, "/setting/import_export");
    await page.getByRole("navigation", { name: "Import" }).getByRole("link", { name: "Lead" }).click();
    // The two sample leads and Vimal make 3, so Naveen is accepted again although he has become a
    // party.
    await panel.check(`${await panel.download("Download Sample CSV")}\nVimal,9000040009`);
    await panel.proceed();
    await expect(panel.notice("Lead import success")).toContainText("3 lead records were successfully imported.");
    await press(page, "Dismiss notice");
  });

  await test.step("the banner goes once the same file has come in whole", async () => {
    await openScreen(page, "/parties/supplier");
    const warning = page.getByText("Import Warning");
    // The lead import in between succeeded in full and still left the banner up; it takes a party
    // import to clear it.
    await expect(warning).toBeVisible();
    await press(page, "Import");
    await panel.check(csvOf("party", ["Right,9000000002"]));
    await panel.proceed();
    await panel.notice("Party import success").click();
    // The list is awaited first, so that the banner is not found missing merely because the screen
    // is still loading.
    await expect(rowOf(page, "Arun")).toBeVisible();
    await expect(warning).toBeHidden();
  });
});

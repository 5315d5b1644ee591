import { readFile } from "node:fs/promises";
import { expect, type Locator, type Page } from "@playwright/test";
import { trueNow } from "../support/clock.ts";

/** The whole page, or a part of it such as a dialog. */
type Scope = Page | Locator;

// Lists and menus open outside the part that they belong to.
const pageOf = (scope: Scope) => ("page" in scope ? scope.page() : scope);

export const button = (scope: Scope, name: string) => scope.getByRole("button", { name, exact: true });

export async function press(scope: Scope, ...names: string[]): Promise<void> {
  for (const name of names) await button(scope, name).click();
}

let nextTap = 0;

/**
 * Taps twice as an unsure finger does. The times go with the taps, as a busy machine passes them on late, and an idle one
 * would make four taps of the next two.
 */
export async function doubleTap(control: Locator): Promise<void> {
  await control.scrollIntoViewIfNeeded();
  const place = await control.boundingBox();
  if (!place) throw new Error("Nothing to tap");
  const touchPoints = [{ x: place.x + place.width / 2, y: place.y + place.height / 2 }];
  const session = await control.page().context().newCDPSession(control.page());
  const start = Math.max(trueNow() / 1000, nextTap);
  nextTap = start + 1;
  for (const timestamp of [start, start + 0.1]) {
    await session.send("Input.dispatchTouchEvent", { type: "touchStart", touchPoints, timestamp });
    await session.send("Input.dispatchTouchEvent", { type: "touchEnd", touchPoints: [], timestamp });
  }
}

/** Types each text into the field of its label. */
export async function fill(scope: Scope, texts: Record<string, string>): Promise<void> {
  for (const [name, text] of Object.entries(texts)) await scope.getByRole("textbox", { name, exact: true }).fill(text);
}

export async function choose(scope: Scope, label: string, option: string): Promise<void> {
  await scope.getByRole("combobox", { name: label, exact: true }).click();
  await pageOf(scope).getByRole("option", { name: option, exact: true }).click();
}

export async function chooseFromMenu(scope: Scope, menu: string, item: string): Promise<void> {
  await press(scope, menu);
  await pageOf(scope).getByRole("menuitem", { name: item }).click();
}

/** Searches in a field, and clicks the first record that bears the text. */
export async function pickIn(field: Locator, text: string): Promise<void> {
  await field.fill(text);
  await field.page().getByRole("option", { name: text }).first().click();
}

/** Types into the search that has the focus, and takes its best match with Enter. */
export async function pickByKeys(page: Page, text: string): Promise<void> {
  await page.keyboard.type(text);
  await expect(page.getByRole("listbox").getByRole("option").first()).toContainText(text);
  await page.keyboard.press("Enter");
}

/** A card or line that shows one labelled figure. */
export const figure = (scope: Scope, label: string) => scope.getByRole("group", { name: label, exact: true });

/** The rows below the headings of a table. */
export const rowsOf = (scope: Scope, table: string) => scope.getByRole("table", { name: table }).locator("tbody tr");

/** The row of any table that holds a text. */
export const rowOf = (scope: Scope, text: string) => scope.locator("tbody tr").filter({ hasText: text });

/** The file that the page saves because of `act`. */
export async function download(page: Page, act: () => Promise<unknown>): Promise<{ name: string; bytes: Buffer }> {
  const [file] = await Promise.all([page.waitForEvent("download"), act()]);
  return { name: file.suggestedFilename(), bytes: await readFile(await file.path()) };
}

export const downloadedBy = async (control: Locator) => (await download(control.page(), () => control.click())).bytes;

/** Answers the file chooser that a button opens. */
export async function choosePicture(control: Locator, png: Buffer): Promise<void> {
  const [chooser] = await Promise.all([control.page().waitForEvent("filechooser"), control.click()]);
  await chooser.setFiles({ name: "picture.png", mimeType: "image/png", buffer: png });
}

/** Takes the part of a chosen picture that the dialog offers. */
export async function acceptCrop(page: Page): Promise<void> {
  const dialog = page.getByRole("dialog", { name: "Crop Image" });
  await press(dialog, "Save");
  await expect(dialog).toBeHidden();
}
